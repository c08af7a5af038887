// The parts of combo menus. Each menu has a bit for each time it was sold, its items have the bits of their menus.
#pragma once

#include "data/bill/TrackRecord.h"

#include <array>

constexpr int PartRoom = 32;
using PartAmounts = std::array<int32_t, PartRoom>; // by bit, 0 for those that the menu doesn't have

uint8_t Track_HighestLink(const TrackRecord&);          // menus and their items share a link group
int Track_MenuOfLink(const TrackRecord&, uint8_t link); // its first row, -1: none

// What a piece of a dish would cost alone: it costs nothing beside its menu, but as much may be taken off it there. 0:
// it is in none, or in one that costs the same whatever belongs to it.
int32_t Dish_PaidByMenu(const TrackRecord&, const TrackRow& dish, int priceLevel);

void Track_RenumberPortions(TrackRecord&); // no two menus of one item share a bit, so that they can become one

bool Menu_IncludesItems(const TrackRow& menu); // its price includes what its items are charged with

int32_t Menu_Supplements(const TrackRecord&, const TrackRow& menu); // that its price includes; 0: it includes none

// What each part of a menu costs without the items that are charged beside it, when its price includes them.
PartAmounts Track_PartAmounts(const TrackRecord&, int menu);
uint32_t Track_AmountOfParts(const TrackRecord&, int menu, uint32_t parts); // what some of them cost so

// Menus whose price includes their items cost as much as before, whichever were taken out, exchanged or ordered.
void Track_KeepMenuPrices(TrackRecord&, const TrackRecord& before);
