/*
 * Turns a bill row into a RowLook: the name of the record it refers to, the sign of its amount and
 * its letters for the books and the journal. Row_Look chooses by row.Type and hands payments,
 * modifiers and promotions to helpers, because their fields mean different things from case to
 * case. Row_Shown makes the same choice and then puts fixed names into the words of the till. The
 * functions after it tell which row and seat pay for a row, and which VAT code, record and group
 * it counts under.
 */
#include "data/bill/RowLook.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/bill/TrackRecord.h"
#include "data/items/PluCursor.h"
#include "data/records/Cards.h"
#include "data/records/Condiments.h"
#include "data/records/Cooks.h"
#include "data/records/Discounts.h"
#include "data/records/Groups.h"
#include "data/records/Menus.h"
#include "data/records/Modifiers.h"
#include "data/records/PartTexts.h"
#include "data/records/Payments.h"
#include "data/records/Promotions.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"

namespace {

constexpr uint16_t PercentRecord = 10; // names the discount in percent of a whole bill

// A record that can't be read gives an empty name, so the row still gets its sign and letters.
template<class R> Stringx NameOf(uint16_t n) {
    TableCursor<R> record;
    return record.Read(n) ? record.Name : Stringx();
}

// An older backup lacks what was made since, but its guests want to read what they pay.
Stringx NameOfItem(uint16_t n) {
    CPluCursor item;
    // Number 0 is not looked up and gives the name of the unread cursor; the text with PLU and the
    // number is for items whose record isn't found.
    return n == 0 || item.Read(n) ? item.Name : Stringx("|t |i", {Word("PLU"), n});
}

RowLook PaymentLook(const TrackRow& row) {
    // Cards come first: the Item of such a row is a card's number and would find a wrong payment,
    // or none, below.
    if (Payment_IsCard(row)) return {NameOf<CardRecord>(row.Item), 1, FiscalLetter::Payment, 'Z'};
    CPaymentCursor payment;
    if (!payment.Read(row.Item)) return {{}, 1, FiscalLetter::Payment, 'P'};
    return {payment.Name, 1, FiscalLetter::Payment, payment.Record.Company ? 'K' : 'P'};
}

RowLook ModifierLook(const TrackRow& row, int sign) {
    if (row.Item == FreeModifier) return {"No Weight", 0, FiscalLetter::Modifier, 'M'};
    CModifierCursor modifier;
    const bool isMeasure = modifier.Read(row.Item) && modifier.Record.Type == ModifierType::Measure;
    // A measure shows no amount, hence sign 0; on an ItemDiscount or PercentOff row it falls
    // through and keeps the -1 from Row_Look.
    if (isMeasure && row.Type != RowType::ItemDiscount && row.Type != RowType::PercentOff)
        return {modifier.Name, 0, FiscalLetter::Measure, 'N'};
    return {modifier.Name, sign, FiscalLetter::Modifier, 'M'};
}

RowLook PromotionLook(const TrackRow& row) {
    // The BillItem numbers are no promotions: RecordSurcharge, Discount and RecordDiscount have
    // their record's number in Quantity, while PercentDiscount takes its name from record 10.
    switch (row.Item) {
    case BillItem::RecordSurcharge:
        return {NameOf<DiscountChargeRecord>(row.Quantity), 1, FiscalLetter::Surcharge, '+'};
    case BillItem::PercentDiscount:
        return {NameOf<DiscountChargeRecord>(PercentRecord), -1, FiscalLetter::Discount, '-'};
    case BillItem::Discount:
    case BillItem::RecordDiscount: return {NameOf<DiscountChargeRecord>(row.Quantity), -1, FiscalLetter::Discount, '-'};
    }
    // Guests may sit there whose promotion was erased since.
    CPromotionCursor promotion;
    const Stringx name = promotion.Read(row.Item) ? promotion.Name : Word("Promotion");
    switch (row.Promo) {
    case PromoKind::Extra:
    case PromoKind::Saving:
    case PromoKind::Total: return {name, -1, FiscalLetter::Promotion, 'L'};
    // Other kinds show no amount and have no letter for the books, though the journal still lists
    // them.
    default: return {name, 0, FiscalLetter::None, 'L'};
    }
}

} // namespace

Stringx ModifierText(const TrackRow& row, const Stringx& name) {
    constexpr uint16_t wholeUnits = 1000; // measures count in thousandths
    CModifierCursor modifier;
    if (!modifier.Read(row.Item) || modifier.Record.Type != ModifierType::Measure) return name;
    // Measure 2000 is written as 2; 1500 leaves a remainder and goes undivided to the |F format.
    if (row.Measure % wholeUnits) return Stringx("|t |F", {name, row.Measure});
    return Stringx("|t |l", {name, row.Measure / wholeUnits});
}

RowLook Row_Look(const TrackRecord& bill, const TrackRow& row) {
    switch (row.Type) {
    case RowType::Subtotal: return {"Sub-Total  ", 1, FiscalLetter::Subtotal, 'S'};
    case RowType::PercentDiscount:
    case RowType::FixedDiscount: return {NameOf<DiscountChargeRecord>(row.Item), -1, FiscalLetter::Discount, '-'};
    case RowType::PercentSurcharge:
    case RowType::FixedSurcharge: return {NameOf<DiscountChargeRecord>(row.Item), 1, FiscalLetter::Surcharge, '+'};
    case RowType::Item:
    case RowType::Menu:
    case RowType::PairItem:
    case RowType::TripleItem:
    case RowType::ComboMenu: return {NameOfItem(row.Item), 1, FiscalLetter::Item, 'A'};
    case RowType::Department: return {NameOf<GroupRecord>(row.Item), 1, FiscalLetter::Group, 'R'};
    case RowType::Payment: return PaymentLook(row);
    case RowType::Addition:
    case RowType::Deduction:
        // Its quantity is the modifier: "with", "without" and the like.
        return {NameOf<ModifierRecord>(row.Quantity) + " " + NameOf<CondimentRecord>(row.Item).View(),
                row.Type == RowType::Addition ? 1 : -1, FiscalLetter::Condiment, 'H'};
    case RowType::Covers: return {NameOf<DiscountChargeRecord>(row.Item), 1, FiscalLetter::Covers, 'Y'};
    // Item is a place in bill.Texts; from TextRoom on there is none and the name stays empty.
    case RowType::Info: return {row.Item < TextRoom ? Text(bill.Texts[row.Item].Text) : Stringx()};
    case RowType::Instruction: return {NameOf<CookRecord>(row.Item)};
    case RowType::Course: return {"Level Course"};
    case RowType::DayMenu: return {"Day Menu ", 1, FiscalLetter::Group, 'R'};
    case RowType::ItemSurcharge:
    case RowType::PercentOn: return ModifierLook(row, 1);
    case RowType::ItemDiscount:
    case RowType::PercentOff: return ModifierLook(row, -1);
    case RowType::OpenCombo: return {Stringx("?-On Hold ") + NameOfItem(row.Item).View()};
    case RowType::FixedText: return {Text(PartTexts_Of(row.Item).Lines[0]), 1, FiscalLetter::None, 'F'};
    case RowType::Promotion: return PromotionLook(row);
    default: return {};
    }
}

RowLook Row_Shown(const TrackRecord& bill, const TrackRow& row) {
    constexpr RowTypes words{RowType::Subtotal, RowType::DayMenu, RowType::Course};
    RowLook look = Row_Look(bill, row);
    if (words(row)) look.Name = Word(look.Name.CStr());
    return look;
}

uint8_t Row_VatCode(const TrackRecord& bill, const TrackRow& row) {
    constexpr uint8_t codes = std::extent_v<decltype(SetupRecord::VatRates)>;
    // The range test comes first, since VatCode is the index into VatRates.
    const bool isTaxed = row.VatCode < codes && Setup().VatRates[row.VatCode] != 0;
    const bool isOfDishes = Is(row, RowType::Menu);
    // The override replaces the code of a row whose own rate isn't 0; a Menu row keeps its code in
    // any case.
    return isTaxed && !isOfDishes && bill.VatOverride < codes ? bill.VatOverride : row.VatCode;
}

int Row_PaidWith(const TrackRecord& bill, int row) {
    while (row > 0 && AttachedRows(bill.Row[row])) --row;
    // From here on row is the one that the attached rows hang on, and it is also the answer when
    // no menu is found.
    const uint8_t link = bill.Row[row].LinkGroup;
    const auto isMenu = [=](const TrackRow& other) { return Is(other, RowType::ComboMenu) && other.LinkGroup == link; };
    const int menu = link ? FindRow(bill, isMenu) : Track_PricedRow(bill, row);
    return menu >= 0 ? menu : row;
}

uint8_t Row_SeatOfPayer(const TrackRecord& bill, int row) { return bill.Row[Row_PaidWith(bill, row)].Seat; }

uint16_t Row_BookedRecord(const TrackRow& row) {
    DayMenuRecord menu{};
    if (row.Type != RowType::DayMenu) return row.Item;
    // A DayMenu row's Item names a DayMenuRecord, so the group has to be read from there.
    return Table_Read(row.Item, menu) ? +menu.Group : uint16_t{0};
}

uint16_t Row_Group(const TrackRow& row) {
    CPluCursor item;
    if (Is(row, RowType::Department) || Is(row, RowType::DayMenu)) return Row_BookedRecord(row);
    return LineRows(row) && item.Read(row.Item) ? +item.Record.GroupIndex : uint16_t{0};
}
