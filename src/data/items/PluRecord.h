// What is sold: items, menus, combo menus, drink cards. Departments and the levels of combo menus are records of the
// same table; they put values of their own where an item has others.
#pragma once

#include "core/Types.h"

#include <cstddef>

enum class PluType : uint8_t {
    Item = 0,
    Menu = 1,       // parts by course, sold as one row
    ComboMenu = 2,  // up to five levels to choose from
    Multiple = 3,   // one item of each of its two or three groups
    Department = 4, // without a number: a level of a combo menu
    OptionalLevel = 5,
    DrinkCard = 6,
};

constexpr int PriceLevels = 6;
constexpr int SupplementLevel = 5; // price and VAT of an item as part of a menu
constexpr int MenuSets = 8;        // sets of key pages
constexpr int ItemLinks = 10;
constexpr uint8_t NoLevelCourse = 7;

struct [[gnu::packed]] KeySpot { // of an item's key on the pages of one menu set
    uint16_t Page : 6;                // in the chain of its group or department
    uint16_t Colour : 4;
    uint16_t Separate : 1; // a key of its own beside that of its department
    uint16_t Fixed : 1;    // on this page, at KeyIndex
    uint16_t : 4;
};
static_assert(sizeof(KeySpot) == 2 && alignof(KeySpot) == 1);

struct [[gnu::packed]] PluRecord {
    PluType Type;
    union [[gnu::packed]] {
        struct [[gnu::packed]] {
            uint32_t TaxIndexes : 18; // three bits a price level
            uint32_t KeyLook : 2;     // 0 text, 1 picture, 2 both, 3 text without border
            uint32_t Disabled : 1;
            uint32_t TaxFree : 1;
            uint32_t Weight : 1;
            uint32_t ShareOnBill : 1;
            uint32_t EndOfMeal : 1;
            uint32_t Priority : 2;       // on generated key pages: 0 none to 3 high
            uint32_t KeySize : 2;        // 0 normal, 1 two wide, 2 two wide and high
            uint32_t NoKitchenSplit : 1; // departments: their keys show the items themselves
            uint32_t NotOnHandhelds : 1;
            uint32_t OnReporting : 1;
        };
        struct [[gnu::packed]] {
            uint32_t DeptNumber : 10; // of departments: the number that all tills of a shop know
            uint32_t Common10 : 11;
            uint32_t LevelCourse : 3; // of combo levels
            uint32_t Common24 : 8;
        };
    };
    char Description[20]; // may fill the field
    uint16_t GroupIndex;
    uint8_t Unnamed27 : 1;
    uint8_t DeptPrioritySort : 1;
    uint8_t DeptNumberSort : 1;
    uint8_t DeptNameSort : 1;
    uint8_t Unnamed27b : 4;
    union [[gnu::packed]] {
        Any<int32_t> Prices[PriceLevels];
        struct [[gnu::packed]] {
            Any<int32_t> DeptPrices[4];
            uint8_t DeptKeyStyles[MenuSets];
        };
    };
    uint8_t Local52[4];
    union [[gnu::packed]] {
        struct [[gnu::packed]] {
            uint16_t TareValue : 14;
            uint16_t ExtraPriceIncluded : 1;
            uint16_t Unnamed57 : 1;
            uint16_t Commission; // hundredths of a percent
            int32_t Cost;
            uint32_t PrinterMask; // kitchen printers that print the item
        };
        struct [[gnu::packed]] {
            uint16_t Common56;
            uint8_t DeptKeyColours[MenuSets];
        };
    };
    uint16_t NoteIndex;
    uint16_t DeptIndex; // record of the item's department
    uint16_t Unnamed72;
    uint8_t KeyIndex[MenuSets]; // place on its key page
    union [[gnu::packed]] {
        struct [[gnu::packed]] {
            uint8_t OpenPrice : 1;
            uint8_t NoZeroPrice : 1;
            uint8_t Favorite : 1;
            uint8_t StockAutoReset : 1;
            uint8_t Tare : 1;
            uint8_t NoExtraCombo : 1;
            uint8_t StockLock : 1;
            uint8_t Dispencer : 1;
        };
        struct [[gnu::packed]] {
            uint8_t KpSummary : 1;
            uint8_t Common82 : 1;
            uint8_t PresetRound : 3; // course of a department's items: 0 none, 7 the current one
            uint8_t Common82b : 3;
        };
    };
    uint8_t Balance : 2; // 0 no scale, 1 typed weight, 2 read from the scale
    uint8_t Stock : 2;   // 0 not counted, 1 by the tills, 2 by handhelds too
    uint8_t OpenText : 1;
    uint8_t TimerMode : 2; // 0 none, quarters of an hour rounded 1 down or 2 up, 3 minutes
    uint8_t Unnamed83 : 1;
    Any<uint16_t> Links[ItemLinks]; // lists, groups or chains of parts, as the type says
    uint8_t LinkBytes[ItemLinks];
    uint8_t MenuFlags; // menu sets that have a key for it
    KeySpot KeyPlacement[MenuSets];
    uint8_t Unnamed131[37];
    uint16_t Crc;

    uint8_t TaxIndex(int level) const { return TaxIndexes >> ShiftOf(level) & 7; }
    void SetTaxIndex(int level, uint8_t index) {
        TaxIndexes = (TaxIndexes & ~(7u << ShiftOf(level))) | (index & 7u) << ShiftOf(level);
    }

private:
    static int ShiftOf(int level) { return level > 0 && level < PriceLevels ? 3 * level : 0; }
};
static_assert(sizeof(PluRecord) == 170 && alignof(PluRecord) == 1);
static_assert(offsetof(PluRecord, Description) == 5 && offsetof(PluRecord, Prices) == 28);
static_assert(offsetof(PluRecord, Commission) == 58 && offsetof(PluRecord, DeptKeyColours) == 58);
static_assert(offsetof(PluRecord, DeptKeyStyles) == 44 && offsetof(PluRecord, KeyIndex) == 74);
static_assert(offsetof(PluRecord, Links) == 84 && offsetof(PluRecord, KeyPlacement) == 115);
