#include "data/bill/BillNumbers.h"

#include "data/records/Waiters.h"
#include "data/system/Role.h"

// The server's till, like one that stands alone, finds what was begun while its waiters still signed on.
uint16_t WaitingSaleOf(uint16_t waiter, uint8_t till) {
    if (till == 0) till = Setup().PosNumber;
    const bool isAtServer = till == Setup().PosNumber && !Till_IsClient();
    return static_cast<uint16_t>(Waiter_IsEverybody(waiter) && !isAtServer ? FirstCounterNumber + till
                                                                           : 0xFFFF - waiter);
}
