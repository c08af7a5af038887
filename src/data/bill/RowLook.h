// What a row of a bill is called and how it counts, wherever it is shown, printed or filed.
#pragma once

#include "core/Stringx.h"

struct TrackRecord;
struct TrackRow;

// The rows of the signed books, as "Fiscal.csv" names them. The file's heads, taxes and feet have letters of their own.
enum class FiscalLetter : char {
    None = 0,
    Surcharge = '+',
    Discount = '-',
    Item = 'A',
    Covers = 'C',
    Employee = 'E',
    Group = 'G',
    Modifier = 'M',
    Promotion = 'O',
    Payment = 'P',
    Change = 'R',
    Subtotal = 'S',
    Condiment = 'V',
    Measure = 'W',
    Tip = 'Y',
};

struct RowLook {
    Stringx Name; // of the record that the row refers to; empty when there is none
    int Sign = 0; // of its amount; 0: it never shows one
    FiscalLetter Fiscal = FiscalLetter::None;
    char Journal = 0; // its letter in the journal; 0: it is not written there
};

RowLook Row_Look(const TrackRecord&, const TrackRow&);
RowLook Row_Shown(const TrackRecord&, const TrackRow&); // in the words of the till where no record has a name

Stringx ModifierText(const TrackRow&, const Stringx& name); // with the weight, if it is one

// By which it is taxed: a customer may have a rate of his own, though not for what bears no VAT.
uint8_t Row_VatCode(const TrackRecord&, const TrackRow&);

int Row_PaidWith(const TrackRecord&, int row); // of a menu's dish the menu, whoever eats it; else the row itself
uint8_t Row_SeatOfPayer(const TrackRecord&, int row);

// The record that the books name for it. A menu of the day is no item: it is sold on its department, 0: it has none.
uint16_t Row_BookedRecord(const TrackRow&);
uint16_t Row_Group(const TrackRow&); // of what was sold. 0: covers have none
