// The till shows itself on the shop's network, and looks who is there before it takes its role.
#pragma once

void OtherTills_Announce(); // as one that is starting
void OtherTills_Join();     // warns of a till in the same place; from now on this one is announced by its settings
void OtherTills_Leave();
