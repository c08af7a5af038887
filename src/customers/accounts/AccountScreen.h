// The account of one customer: its movements, its balance, and the keys with which it is paid.
#pragma once

#include "gui/screen/EventRecord.h"

// Back to the sale afterwards. True: he has paid.
bool CustomerAccount_Screen(EventRecord&, uint16_t waiter, uint16_t customer);
