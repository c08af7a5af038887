// Where the tables of variable size lie in the main store. The settings hold the layout in use: readers take pages and
// capacities from there, never from constants.
#pragma once

#include "core/Types.h"

#include <array>

struct [[gnu::packed]] TablePair {
    uint16_t First;    // page
    uint16_t Capacity; // highest record number
};

// Places in the layout
enum TablePairNumber : int8_t {
    ItemPair,
    GroupPair,
    WaiterPair,
    PaymentPair,
    ModifierPair,
    CondimentPair,
    CookPair,
    CustomerPair,
    DocumentPair,
    PrinterPair,
    CompanyPair,
    CardPair,
    UnnamedPair, // 64-byte records that nobody reads
    MacroPair,
    DiscountPair,
    NotePair,
    DevicePair,
    CurrencyPair,
    PromotionPair,
    KeypadPair = 27,
    SlotMapPair,
    ListPair,
    PairCount,
    OnFixedPages = -1
};

struct [[gnu::packed]] TableLayout {
    TablePair Pairs[PairCount];
};
static_assert(sizeof(TableLayout) == 120 && alignof(TableLayout) == 1);

using Capacities = std::array<uint16_t, PairCount>;
extern const Capacities DefaultCapacities;

constexpr size_t KeypadPages = 9; // that one keypad layout takes

size_t Table_RecordLength(int pair); // 0: no table of records

// Lays the tables out one behind the other. The places that no table uses stay as they are.
void TableLayout_Assign(TableLayout&, const Capacities&);
uint32_t TableLayout_PageCount(const TableLayout&); // of a store with this layout
