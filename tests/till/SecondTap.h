// Some fingers tap twice.
#pragma once

class Till;

void TapAgain(Till&); // where it was touched last
