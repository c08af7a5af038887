// A bill, or what is added to one, as handhelds know it.
#pragma once

#include "data/bill/TrackRecord.h"

#include <optional>

struct [[gnu::packed]] HxuOrderRow {
    RowType Type;
    uint16_t Index;    // of the item, payment, document, note ...
    uint16_t Quantity; // of a condiment its modifier
    uint16_t Before;   // the quantity on the bill, 0: a new row
    uint8_t Seat : 7, LastCourse : 1;
    uint32_t Amount; // of an item 0: its own price
    uint8_t Weighed : 1, PriceMissing : 1, NoZeroPrice : 1, CreditMode : 2;
    uint8_t Novelty : 3; // all set: new on this order
    uint8_t MenuPosition : 3, PriceLevel : 3, Unnamed13 : 1, SecondTotal : 1;
    uint32_t PrinterMask;
    uint8_t LinkGroup;
    uint8_t Course : 4, CallState : 2, Saved : 1, : 1;
    uint32_t Parts;

    bool IsNew() const { return Novelty == 7; }
    bool IsCancelled() const { return Quantity == 0 && Before != 0; }
};
static_assert(sizeof(HxuOrderRow) == 24 && alignof(HxuOrderRow) == 1);

struct [[gnu::packed]] HxuOrderHeader {
    uint16_t Number; // 0: a new sale at the counter
    uint8_t Waiter;
    uint8_t RowCount;
    int32_t RunningTotal;
    uint8_t NoteCount : 6, CourseHigh : 1;
    uint8_t Replaces : 1; // it holds the whole bill
    uint8_t CourseLow : 3, Kind : 3, : 2;
    uint16_t VoidedQuantity; // on the terminal, before it was sent
    int32_t VoidedAmount;

    uint8_t Course() const { return CourseHigh << 3 | CourseLow; }
};

struct [[gnu::packed]] HxuOrder : HxuOrderHeader {
    HxuOrderRow Row[JoinedRows];
    ExtraRecord Notes[TextRoom];

    std::span<const HxuOrderRow> Rows() const { return {Row, RowCount}; }
    bool IsSound() const; // its counts and the numbers of its notes fit their tables
};
static_assert(sizeof(HxuOrder) == 4976 && alignof(HxuOrder) == 1);

enum class HxuRowForm { Till, Short, Long }; // an access point has the till's; terminals have 21 or 24 bytes a row
HxuRowForm HxuRowForm_Of(char terminalKind);

Buffer HxuOrder_Compact(const HxuOrder&, HxuRowForm);
std::optional<HxuOrder> HxuOrder_Expand(Bytes, HxuRowForm); // nothing: it is cut short, or not sound

uint16_t HxuOrder_CloseDocument(const HxuOrder&); // 0: the bill stays open
