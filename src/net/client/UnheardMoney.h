// The power went before this till heard that its server has booked some money: now its own books follow. That is all:
// what the server has not booked may have been given back.
#pragma once

#include "link/protocol/BillCommands.h"

void PosLink_BookUnheard();                                    // at a log-on
void PosLink_BookLostSale(const Net::LastDocument& signedOne); // this till's last one
