// A clock that has lost its battery would date receipts wrongly for good.
#pragma once

// Since the last start it has neither gone back nor on by more than a day. Then now is the moment to compare with.
bool Clock_CheckPlausible(bool show);
