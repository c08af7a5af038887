// A key page: the keys of the sales screen, of a room, of the payment screen. Stored as nine pages of 512 bytes;
// the same record is a template file "Layer\nnn\nnn_Layer.bin".
#pragma once

#include "core/Types.h"
#include "core/store/PageStore.h"
#include "data/keys/Commands.h"

#include <algorithm>
#include <cstddef>
#include <vector>

struct [[gnu::packed]] KeyRect {
    uint16_t X0, Y0, X1, Y1;
    operator Rect() const { return {X0, Y0, X1, Y1}; }
};

struct [[gnu::packed]] KeypadKey {
    uint8_t On : 1;
    uint8_t GridCode : 2; // 1 last column, 2 last row, 3 inner
    uint8_t Reserved : 1; // a fixed function: composing a page leaves the key alone
    uint8_t Locked : 1;
    uint8_t NoCaption : 1;
    uint8_t Captures : 1; // takes the text typed next
    uint8_t TemplateOnly : 1;
    uint16_t Param;     // parameter or follow-up layout
    uint8_t Type : 7;   // 1 table, 3 waiter; bit 1 also marks the key
    uint8_t Hidden : 1; // never drawn live: its look is part of the page's picture
    uint8_t Style;      // style or colour
    KeyRect Place;
    Command Kind;   // what the key does
    uint32_t Value; // item or group: the low half; department: the high half

    uint16_t LowValue() const { return static_cast<uint16_t>(Value); }
    uint16_t HighValue() const { return static_cast<uint16_t>(Value >> 16); }
};
static_assert(sizeof(KeypadKey) == 18 && alignof(KeypadKey) == 1);

enum class PageKind : uint16_t {
    None = 0,
    Rooms = 1,
    Waiters = 2,
    Payment = 3,
    Sales = 4,
    FunctionalArea = 5,
    LogIn = 6,
    Items = 7,
    TableOrder = 8,
    Modifiers = 9,
    Combo = 10
};

struct [[gnu::packed]] KeypadLayoutRecord {
    static constexpr int MostKeys = 235;
    static constexpr uint8_t NoKey = MostKeys; // as a key index: this or more

    char Name[15]; // empty: no layout
    uint8_t Unknown15;
    uint8_t WaiterMenus; // waiter template: the menus it serves, a bit each
    uint8_t Unknown17;
    uint8_t BarBackKey, BarNextKey; // group bar: "previous groups" and "next groups"
    PageKind Kind;
    uint8_t NoOrderView : 1; // neither order view nor number field
    uint8_t InUse : 1;       // a generated page
    uint8_t HasMarkedKeys : 1;
    uint8_t StatusBarOption : 1;
    uint8_t HasSubPages : 1;
    uint8_t Menu : 3; // of rooms the track kind: plus 1 in templates, plain in generated pages
    uint16_t ParentPage, NextPage;
    uint16_t GroupNo; // of rooms the low byte: room 0-7
    uint16_t OriginY;
    uint16_t OriginX;          // also the shift of the price fields
    uint16_t VisibleRows : 14; // of the order view
    uint16_t : 2;
    uint16_t RowHeight; // of the order view; 0: 22
    uint8_t Unknown37;
    uint8_t SharedKeyCount; // keys of the functional area, behind the own ones
    uint8_t Unknown39[4];
    uint16_t PictureWidth, PictureHeight;
    Any<Colour> OrderViewColours[2];
    uint16_t PageNo; // own number
    uint16_t KeyCount;
    uint16_t OffsetY, OffsetX;          // place of the picture
    uint8_t BackKeyIndex, NextKeyIndex; // "previous page" and "next page"
    uint16_t PictureNo;                 // of a generated page its base layout, else the picture set
    uint8_t Unknown67[12];
    uint16_t DeptNo; // owner: department or room
    uint8_t Unknown81;
    uint8_t PageSeq; // position in the chain
    uint8_t Unknown83[4];
    uint32_t KeyTextColour : 25;
    uint32_t : 7;
    KeyRect VisibleRect; // the key area; of rooms the map
    KeypadKey Keys[MostKeys];
    uint8_t Unknown4329[4];
    uint16_t PayFieldX, PayFieldY; // entry field of the payment screen; its size is FieldSize
    uint8_t Unknown4337[4];
    uint16_t FieldX, FieldY; // number field of the sales screen
    uint8_t FieldLength, FieldOptions, FieldSize;
    Colour FieldBackColour, FieldTextColour;
    uint8_t Unknown4356[147];
    uint8_t VatLineCount; // 0: 8
    uint8_t Unknown4504;
    uint16_t FirstGroupKey, GroupKeyCount; // keys of the page, or of the payments
    uint8_t Unknown4509[4];
    uint8_t DocumentKeyCount;
    uint8_t Unknown4514[92];
    uint16_t Crc;

    std::span<const KeypadKey> Own() const { return {Keys, std::min<size_t>(KeyCount, MostKeys)}; }
    std::span<const KeypadKey> All() const { return {Keys, std::min<size_t>(KeyCount + SharedKeyCount, MostKeys)}; }
    const KeypadKey* Key(unsigned index) const { return index < MostKeys ? &Keys[index] : nullptr; }
};
static_assert(sizeof(KeypadLayoutRecord) == 4608 && alignof(KeypadLayoutRecord) == 1);
static_assert(offsetof(KeypadLayoutRecord, ParentPage) == 23 && offsetof(KeypadLayoutRecord, PictureWidth) == 43);
static_assert(offsetof(KeypadLayoutRecord, BackKeyIndex) == 63 && offsetof(KeypadLayoutRecord, DeptNo) == 79);
static_assert(offsetof(KeypadLayoutRecord, VisibleRect) == 91 && offsetof(KeypadLayoutRecord, Keys) == 99);
static_assert(offsetof(KeypadLayoutRecord, PayFieldX) == 4333 && offsetof(KeypadLayoutRecord, FieldX) == 4341);
static_assert(offsetof(KeypadLayoutRecord, VatLineCount) == 4503 &&
              offsetof(KeypadLayoutRecord, FirstGroupKey) == 4505);
static_assert(offsetof(KeypadLayoutRecord, DocumentKeyCount) == 4513);

bool Keypad_Read(KeypadLayoutRecord&, uint16_t n, uint8_t store = MainStore);  // false: none, or a damaged one
bool Keypad_Write(KeypadLayoutRecord&, uint16_t n, uint8_t store = MainStore); // false: it is not on the disk
bool Keypad_Clear(uint16_t n, uint8_t store = MainStore);
bool Keypad_CreateMissing(); // those that the flash disk brings; the others stay. False: one can't be stored

// What tells the stored pages apart
struct KeypadSummary {
    uint16_t Number;
    PageKind Kind;
    bool IsGenerated;
    uint8_t Menu; // of rooms the track kind, as in the record
    uint16_t Group, Owner;
    uint8_t Sequence, WaiterMenus;
    uint16_t Base;
};
void Keypad_LoadSummaries();                   // at start; writing a page keeps them up to date
std::vector<KeypadSummary> Keypad_Summaries(); // by number

constexpr uint16_t FirstGeneratedPage = 30;   // those below are made by hand
uint16_t Keypad_FindFreePage(uint16_t above); // 0: there is none
