// A table is stored, to be paid or split on another screen.
#pragma once

#include "sale/screen/Sale.h"

#include <optional>

enum class StoreStep : uint16_t { // most are the numbers of their messages
    ToTableScreen = 0,
    ToPayment = 1,
    Refused = 14, // has been said
    NotStored = 40,
    NothingToSay = 42,
    NotNow = 70,
    OpenCombo = 205,
    ToSplitMenu = 0xFFFF
};
StoreStep Reg_StoreTable(Sale&);
