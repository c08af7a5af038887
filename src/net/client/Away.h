// A client that leaves its server sells on alone, and its copies of the open bills are bills like its own. Notes keep
// them apart, so that what was paid here doesn't stay open at the server, and no number is given twice.
#pragma once

#include "bill/BillDesk.h"

#include <optional>

bool Away_Begin();                           // before the till leaves its server
void Away_CountOwnClosings();                // at start, else the books call the server's count a fault
std::optional<BillKey> Away_OwnBill();       // one that no server knows: as a client the till would forget it
bool Away_HasProgrammed();                   // which the server's data will replace
bool Away_End();                             // before it becomes a client again
void Away_Settle();                          // the server is back
void Away_Forget();                          // it is in another shop, whose cards and tables are not these
bool Away_IsUnsettled();                     // it has not heard all yet
bool Away_KeepNumbers();                     // all given so far stay given, though the server doesn't know them
uint32_t Away_NextNumber(uint16_t document); // all before it were kept so; 0: none
bool Away_BeginYear(uint8_t endsIn);         // with 1, unless this till has begun it alone before its server did
