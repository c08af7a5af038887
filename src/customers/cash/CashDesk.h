// Cash that an operator puts into the drawer or takes out of it: told to the server, booked, printed.
#pragma once

#include "customers/cash/CashMovements.h"

struct TrackRecord;

// False: nothing was booked, and the operator was told. A reason of the operator's own words needs its ticket.
bool CashInOut_Record(uint16_t waiter, int32_t amount, uint8_t label);
bool CashInOut_RecordFreeText(uint16_t waiter, int32_t amount, const Stringx& text);

bool CashInOut_GameRefund(uint16_t waiter, const TrackRecord&); // what guests have won; false: nothing was booked

bool CashReport_Print(uint16_t waiter, uint16_t printer); // false: not printed
