/*
 * Turns the rows of a bill and the events of its order log into journal records, added to a
 * JournalTransaction that the caller commits. Journal_BuildRow is the centre: Row_Look gives the
 * kind of record, and a switch hands the row to the helper that fills it. What was taken back or
 * refunded comes as an OrderEvent; RowOf makes a row of it, so that it takes the same path with
 * another RowOrigin. Payments also leave their traces in BillMarks, which the caller passes along
 * from row to row.
 */
#include "journal/store/RowRecords.h"
#include "bill/VatTotals.h"
#include "data/bill/RowLook.h"
#include "data/bill/Rows.h"
#include "data/records/Currencies.h"
#include "data/records/PartTexts.h"
#include "data/records/Payments.h"
#include "data/records/Waiters.h"
#include "data/system/SetupRecord.h"

namespace {

// The range is tested before the rate is read, so a code beyond the table gives NoVat, as does one
// whose rate is 0.
uint8_t TaxedVat(const TrackRow& row) {
    const bool isTaxed = row.VatCode < std::size(Setup().VatRates) && Setup().VatRates[row.VatCode] != 0;
    return isTaxed ? row.VatCode : NoVat;
}

// A row may have its quantity in hundredths.
uint16_t PromotionQuantity(const TrackRow& row) { return row.Quantity > 100 ? row.Quantity / 100 : row.Quantity; }

// Fills what sold rows, adjustments and modifiers share. A row with an OfferReason books its
// OfferedAmount, and a negative Sign turns the amount: 250 becomes -250. With an empty name the
// zeros from Add remain.
JournalRow& AddRow(JournalTransaction& transaction, JournalKind kind, const TrackRow& row, const RowLook& look) {
    auto& record = transaction.Add<JournalRow>(kind);
    if (!look.Name.IsEmpty()) look.Name.CopyTo(record.Name);
    const int32_t amount = row.OfferReason ? +row.OfferedAmount : static_cast<int32_t>(row.Amount);
    record.Index = Row_BookedRecord(row);
    record.Amount = look.Sign < 0 ? -amount : amount;
    record.Quantity = row.Quantity;
    record.SecondTotal = row.SecondTotal;
    record.Vat = row.VatCode;
    return record;
}

// Two records go in: the row, and right behind it the extension with what the row record has no
// field for.
void AddSold(JournalTransaction& transaction, JournalKind kind, const TrackRow& row, const RowLook& look,
             const RowOrigin& origin) {
    const bool isOfGroup = Is(row, RowType::Department) || Is(row, RowType::DayMenu);
    auto& record = AddRow(transaction, kind, row, look);
    // Replaces the code that AddRow stored: what was taken back carries no VAT, and a rate of 0
    // counts as none.
    record.Vat = origin.TakenBack ? NoVat : TaxedVat(row);
    if (isOfGroup) record.Amount = static_cast<int32_t>(row.Amount); // nothing here would tell that it wasn't paid
    auto& extension = transaction.Add<JournalRowExtension>();
    extension.Waiter = origin.Waiter;
    extension.Seat = row.Seat;
    if (Is(row, RowType::DayMenu)) extension.DayMenu = static_cast<uint8_t>(row.Item);
    // A department or day menu stops here with its waiter, its seat and perhaps the menu's number;
    // the other fields keep the zeros from Add.
    if (isOfGroup) return;
    extension.LinkGroup = row.LinkGroup;
    extension.MenuPosition = row.MenuPosition;
    extension.Sequence = row.Sequence;
    extension.RefundReason = origin.RefundReason;
    // A refund has its own reason, so it isn't marked as unpaid as well.
    extension.Unpaid = origin.RefundReason ? 0 : row.OfferReason;
    extension.Ordered = origin.Ordered;
    extension.PromoKind = row.UsedByGroup;
    extension.ExtraSelection = row.ExtraSelection;
    extension.VoidReason = origin.VoidReason;
    extension.AmountBefore = origin.AmountBefore;
    extension.Timed = row.Timed;
    extension.MoreShares = row.MoreShares;
    if (Row_IsPortion(row)) {
        extension.PortionsTaken = row.PortionsTaken;
        extension.Portions = row.Portions;
        extension.PortionPaid = row.PortionPaid;
    }
    // A shared or offered item keeps a UnitPrice of 0. In PriceList below, level 0 is stored as 1,
    // which leaves 0 for rows that are no menu.
    if (Is(row, RowType::Item) && !row.Shared && !row.OfferReason) extension.UnitPrice = row.UnitPrice;
    if (Is(row, RowType::Menu)) extension.PriceList = static_cast<uint8_t>(Menu_PriceLevel(row) + 1);
}

void AddCovers(JournalTransaction& transaction, const TrackRow& row, const RowLook& look) {
    auto& record = transaction.Add<JournalCovers>();
    look.Name.CopyTo(record.Name);
    record.Index = row.Item;
    record.Amount = row.Amount;
    record.ExtraSelection = row.ExtraSelection;
    record.Quantity = static_cast<uint32_t>(Row_Pieces(row));
    record.SecondTotal = row.SecondTotal;
    record.Vat = row.VatCode;
}

void AddPromotion(JournalTransaction& transaction, const TrackRow& row, const RowLook& look) {
    auto& record = transaction.Add<JournalPromotion>();
    record.Promotion = row.Item;
    record.Quantity = static_cast<uint8_t>(PromotionQuantity(row));
    record.PromoKind = static_cast<char>(row.Promo);
    record.Amount = static_cast<int32_t>(row.Amount);
    look.Name.CopyTo(record.Name);
    record.SecondTotal = row.SecondTotal;
    record.Vat = row.VatCode;
}

void AddAdjustment(JournalTransaction& transaction, JournalKind kind, const TrackRow& row, const RowLook& look) {
    auto& record = AddRow(transaction, kind, row, look);
    // AddRow stored the quantity as it stands; for a promotion, 300 becomes 3.
    if (Is(row, RowType::Promotion)) record.Quantity = PromotionQuantity(row);
}

void AddPayment(JournalTransaction& transaction, const TrackRow& row, BillMarks& marks) {
    // Summed over the rows, so that several payments on account add up.
    if (row.Item == PaymentAccount) marks.OnAccount += static_cast<int32_t>(row.Amount);
    Journal_BuildPayment(transaction, row.Item, row.Quantity, static_cast<int32_t>(row.Amount));
    // The record holds no number of a payment, so its place right behind the payment is what ties
    // the two.
    if (const auto money = Journal_ForeignMoney(row)) transaction.Add<JournalForeignMoney>() = *money;
}

JournalKind WhenTakenBack(JournalKind kind) {
    switch (kind) {
    case JournalKind::Item: return JournalKind::TakenBackItem;
    case JournalKind::Department: return JournalKind::TakenBackDepartment;
    case JournalKind::Condiment: return JournalKind::TakenBackCondiment;
    case JournalKind::Modifier: return JournalKind::TakenBackModifier;
    case JournalKind::Measure: return JournalKind::TakenBackMeasure;
    // Kinds without a counterpart, such as Discount, stay as they are.
    default: return kind;
    }
}

TrackRow RowOf(const OrderEvent& event) {
    TrackRow row{};
    row.Type = static_cast<RowType>(event.Type);
    row.Item = event.Item;
    row.Quantity = event.Quantity;
    row.VatCode = NoVat;
    row.Weighed = event.Measured;
    // A measured event carries its measure in Amount. The row gets it as Measure and keeps an
    // amount of 0, so that it isn't booked as money.
    if (event.Measured) {
        row.Measure = static_cast<int32_t>(event.Amount);
    } else {
        row.Amount = event.Amount;
    }
    return row;
}

} // namespace

std::optional<JournalForeignMoney> Journal_ForeignMoney(const TrackRow& row) {
    CPaymentCursor payment;
    CurrencyRecord currency;
    // A payment with a Company is a voucher and gives no such record, even if a currency is set.
    if (!payment.Read(row.Item) || payment.Record.Company || !payment.Record.Currency || !row.ForeignAmount) return {};
    JournalForeignMoney record{};
    record.Currency = payment.Record.Currency;
    record.Amount = row.ForeignAmount;
    // Without the currency's record the number and the amount are still kept, with no name and a
    // rate of 0.
    if (!Table_Read(record.Currency, currency)) return record;
    Text(currency.Name).CopyTo(record.Name, '\0');
    record.Rate = currency.Rate;
    return record;
}

uint16_t WaiterOfRow(const TrackRecord& bill, const TrackRow& row) {
    return row.WaiterSlot < WaiterRoom ? +bill.WaiterSlots[row.WaiterSlot] : uint16_t{0};
}

void Journal_BuildRow(JournalTransaction& transaction, const TrackRecord& bill, const TrackRow& row,
                      const RowOrigin& origin, BillMarks& marks) {
    const RowLook look = Row_Look(bill, row);
    auto kind = static_cast<JournalKind>(look.Journal);
    // A modifier row overrides the kind from Row_Look. This has to be settled before the test for
    // TakenBack, which turns the final kind into its taken-back one.
    if (ModifierRows(row))
        kind = Is(row, RowType::ItemSurcharge) && row.Weighed ? JournalKind::Measure : JournalKind::Modifier;
    if (origin.TakenBack) {
        if (kind == JournalKind::Covers) return; // the journal has no mark for fewer of them
        kind = WhenTakenBack(kind);
    }

    switch (kind) {
    case JournalKind::Item:
    case JournalKind::Department:
    case JournalKind::TakenBackItem:
    case JournalKind::TakenBackDepartment: AddSold(transaction, kind, row, look, origin); break;
    case JournalKind::Discount:
    case JournalKind::Surcharge: AddAdjustment(transaction, kind, row, look); break;
    case JournalKind::Condiment:
    case JournalKind::TakenBackCondiment:
    case JournalKind::Modifier:
    case JournalKind::TakenBackModifier: AddRow(transaction, kind, row, look); break;
    case JournalKind::Measure:
    case JournalKind::TakenBackMeasure: {
        auto& record = AddRow(transaction, kind, row, look);
        // The measure takes the place of the quantity and no money is booked: a measured event of
        // 350 arrives as Measure 350 and ends as Quantity 350, Amount 0.
        record.Amount = 0;
        record.Quantity = static_cast<uint32_t>(+row.Measure);
        break;
    }
    case JournalKind::Subtotal: {
        auto& record = AddRow(transaction, kind, row, look);
        record.Name[sizeof record.Name - 1] = '\0';
        record.Index = 0;
        record.Quantity = record.Vat = 0;
        break;
    }
    case JournalKind::Covers: AddCovers(transaction, row, look); break;
    case JournalKind::Promotion: AddPromotion(transaction, row, look); break;
    case JournalKind::Payment:
    // Both kinds go the same way, as Journal_BuildPayment chooses between them by the payment's
    // own record.
    case JournalKind::Voucher: AddPayment(transaction, row, marks); break;
    case JournalKind::CardPayment:
        Journal_BuildCardRecords(transaction, kind, row.Item, static_cast<int32_t>(row.Amount));
        marks.PaidFlag = false;
        break;
    default: break; // of no interest to the books
    }
}

void Journal_BuildFreeText(JournalTransaction& transaction, const TrackRow& row, uint8_t textStore) {
    const TextRowsRecord text = PartTexts_Of(row.Item, textStore);
    for (size_t line = 0; line < std::size(text.Lines); line++) {
        if (line > 0 && !(text.EnabledLines >> line & 1)) continue;
        auto& record = transaction.Add<JournalFreeText>();
        record.Record = static_cast<uint8_t>(row.Item);
        Stringx(Record_Text(BytesOf(text.Lines[line]), 0, sizeof text.Lines[line]))
            .CopyToBuffer(record.Text, sizeof record.Text - 1);
        record.Vat = TaxedVat(row);
        // The amount stands on the first line alone, so that a text of several lines is booked
        // once. The later lines put their own index into Quantity.
        record.Amount = line == 0 ? static_cast<int32_t>(row.Amount) : 0;
        record.Quantity = static_cast<uint8_t>(line == 0 ? +row.Quantity : line);
    }
}

void Journal_BuildRound(JournalTransaction& transaction, uint16_t number, uint32_t time, bool provisional) {
    constexpr uint8_t mark = 2;
    auto& record = transaction.Add<JournalRound>();
    record.Waiter = number;
    CWaiterCursor waiter;
    if (waiter.Read(number)) waiter.Name.CopyTo(record.WaiterName);
    // The high byte of the number, with the bit of value 2 given over to provisional: 773 has 3
    // there, which becomes 1, or 3 again when provisional.
    record.Mark = static_cast<uint8_t>((number >> 8 & ~mark) | (provisional ? mark : 0));
    record.Time = time;
    record.Marked = provisional;
    record.Vat = NoVat;
}

void Journal_BuildTakenBack(JournalTransaction& transaction, const TrackRecord& bill, const OrderEvent& event,
                            uint16_t waiter, BillMarks& marks) {
    const RowOrigin origin{.Waiter = waiter, .VoidReason = event.Reason, .TakenBack = true};
    Journal_BuildRow(transaction, bill, RowOf(event), origin, marks);
}

void Journal_BuildRefund(JournalTransaction& transaction, const TrackRecord& bill, const OrderEvent& event,
                         uint16_t waiter, BillMarks& marks) {
    TrackRow row = RowOf(event);
    row.VatCode = event.VatCode;
    // The reason reaches the extension twice, as Sequence and as RefundReason. Unlike what was
    // taken back, a refund keeps the event's VAT code and its ordinary kind.
    row.Sequence = event.RefundReason;
    Journal_BuildRow(transaction, bill, row, {.Waiter = waiter, .RefundReason = event.RefundReason}, marks);
}

void Journal_BuildPayment(JournalTransaction& transaction, uint16_t number, uint32_t quantity, int32_t amount,
                          bool inList) {
    CPaymentCursor payment;
    const bool known = payment.Read(number);
    // Generic, since a voucher and a plain row are separate types with these fields in common. An
    // unknown payment is still written, as a Payment with an empty name, so that its amount isn't
    // lost.
    const auto fill = [&](auto& record) {
        const Stringx name = known ? payment.Name : Stringx("");
        name.CopyTo(record.Name, inList ? '\0' : ' ');
        if (inList) record.Name[sizeof record.Name - 1] = '\0';
        record.Index = number;
        record.Amount = amount;
        record.Quantity = quantity;
        record.Vat = NoVat;
    };
    if (known && payment.Record.Company) {
        auto& voucher = transaction.Add<JournalVoucher>();
        fill(voucher);
        voucher.Value = payment.Record.Price;
    } else {
        fill(transaction.Add<JournalRow>(JournalKind::Payment));
    }
}
