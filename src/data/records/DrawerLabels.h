// Why cash goes into the drawer or out of it without a sale.
#pragma once

#include "core/Stringx.h"

#include <functional>

constexpr uint8_t DrawerLabels = 30;
constexpr uint8_t CardChargeLabel = 1;   // its text follows the language
constexpr uint8_t FirstFreeLabel = 16;   // from here on: typed by the operators, until the day is closed
constexpr uint8_t GameRefundLabel = 100; // has no text among them

struct [[gnu::packed]] DrawerTextLabel {
    char Labels[DrawerLabels][41]; // an empty one is free
    uint8_t Unused1230[64];
    uint16_t Crc;
};
static_assert(sizeof(DrawerTextLabel) == 1296 && alignof(DrawerTextLabel) == 1);

DrawerTextLabel DrawerTextLabel_Load(); // a missing or damaged file is made anew
bool DrawerTextLabel_Change(const std::function<void(DrawerTextLabel&)>& change);

Stringx DrawerTextLabel_Get(uint8_t label); // also that of game refunds; empty: there is none
void DrawerTextLabel_Set(DrawerTextLabel&, uint8_t label, const Stringx&);
uint8_t DrawerTextLabel_AddFreeLabel(const Stringx&); // 0: none is free, or it could not be stored
bool DrawerTextLabel_ClearFreeLabels();
