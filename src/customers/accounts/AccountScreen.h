// The account of one customer: its movements, its balance, and the keys with which it is paid.
#pragma once

#include "gui/screen/EventRecord.h"

void CustomerAccount_Screen(EventRecord&, uint16_t waiter, uint16_t customer); // back to the sale afterwards
