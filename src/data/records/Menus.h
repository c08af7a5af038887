// Menus: sets of key pages with a price list, perhaps started by the clock. And the menus of the day.
#pragma once

#include "data/table/Table.h"

struct [[gnu::packed]] MenuRecord {
    char Name[20];
    uint8_t Enabled : 1;
    uint8_t PriceList : 3; // 0 as is, 1-6
    uint8_t : 4;
    uint8_t Automatic : 1;
    uint8_t Weekdays : 7; // from Monday
    uint16_t StartTime;   // hhmm
    uint8_t FirstGroup;
    uint8_t Unnamed25[37];
    uint16_t Crc;
};
static_assert(sizeof(MenuRecord) == 64 && alignof(MenuRecord) == 1);

struct [[gnu::packed]] DayMenuRecord {
    uint8_t Weekdays : 7; // from Monday
    uint8_t FixedPrice : 1;
    uint32_t TaxIndex : 24; // three bits a price list
    Any<int32_t> Prices[6];
    uint16_t PercentOnPrices;
    Any<uint16_t> Items[19];
    uint16_t Group;
    uint8_t Unnamed70;
    uint16_t Crc;
};
static_assert(sizeof(DayMenuRecord) == 73 && alignof(DayMenuRecord) == 1);

using CMenuCursor = TableCursor<MenuRecord>;
