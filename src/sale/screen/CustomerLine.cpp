#include "sale/screen/CustomerLine.h"

#include "bill/DrinkCards.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/RowLook.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/records/Condiments.h"
#include "data/records/Currencies.h"
#include "data/records/Modifiers.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "print/devices/CustomerDisplay.h"
#include "sale/pay/Adjustments.h"
#include "sale/pay/Payments.h"
#include "sale/promotions/Promotions.h"

namespace {

constexpr int LineWidth = 20;
constexpr size_t LongestCaption = 11;

// The text on the left, the amount on the right: whole and apart, or the customer reads 1,95 for 19,50, or 30026,00
// for a steak of 300 g.
Stringx LineOf(const Stringx& text, int32_t amount) {
    const int room = std::max<int>(LineWidth - text.Length(), Stringx(" |E", {amount}).Length());
    return text.Left(static_cast<uint16_t>(LineWidth - room)) + Stringx("|?E", {room, amount}).View();
}

int32_t AmountOf(const TrackRow& row) {
    const bool isForeign = Is(row, RowType::Payment) && row.ForeignAmount != 0 && row.Sequence == 0;
    return isForeign ? row.ForeignAmount : static_cast<int32_t>(row.Amount);
}

// The kitchen reads "with butter", the customer "butter with".
Stringx CondimentName(const TrackRow& row) {
    TableCursor<CondimentRecord> condiment;
    CModifierCursor modifier;
    condiment.Read(row.Item);
    modifier.Read(row.Quantity);
    return Stringx("|t |t", {condiment.Name, modifier.Name});
}

std::optional<Stringx> Describe(const TrackRecord& bill, const TrackRow& row) {
    if (CondimentRows(row)) return CondimentName(row);
    if (Payment_IsCard(row))
        return Stringx("|t |5#", {Dict_Text({Diz_Card, "CARD"}), row.Item}); // whoever knows its code can pay with it
    const Stringx name = Row_Shown(bill, row).Name;
    if (LineRows(row)) return Stringx("|ix|t", {row.Quantity, name});
    switch (row.Type) {
    case RowType::FixedDiscount: return Word("Discount    ");
    case RowType::FixedSurcharge: return Word("Surcharge   ");
    case RowType::Covers: return Word("Cover      ");
    case RowType::PercentDiscount: return Stringx("|t |E", {Word("Discount  % "), row.Quantity});
    case RowType::PercentSurcharge: return Stringx("|t |E", {Word("Surcharge % "), row.Quantity});
    case RowType::Payment: return row.Item ? name : Word("Cash    ");
    case RowType::Subtotal:
    case RowType::ItemSurcharge:
    case RowType::ItemDiscount:
    case RowType::PercentOff:
    case RowType::PercentOn:
    case RowType::Promotion: return name;
    default: return {};
    }
}

// A weight has no price, a course or a way of cooking has no text here: the item before it has both.
struct LastLine {
    const TrackRow* Row = nullptr;
    std::optional<Stringx> Text;
};
LastLine LastLine_Of(const TrackRecord& bill) {
    for (int at = bill.RowCount - 1; at >= 0; at--) {
        const TrackRow& row = bill.Row[at];
        if (Is(row, RowType::ItemSurcharge) && row.Weighed) continue;
        if (auto text = Describe(bill, row)) return {&row, std::move(text)};
    }
    return {};
}

} // namespace

TrackRecord Bill_AsCharged(TrackRecord bill) {
    const bool isPartOfMenu = bill.LinkedTrack == FirstCounterNumber; // which is still composed
    bill.NoChronology = 1;                                            // nothing of it has happened
    if (isPartOfMenu) return bill;
    if (IsTableBill(bill)) Track_AddKindCharge(bill);
    if (!Promotions_AreShownAtOnce(bill)) Promotions_TellAtCounter(bill);
    return bill;
}

std::optional<CustomerLines> CustomerLines_Of(const TrackRecord& bill, const TrackRecord& charged) {
    CustomerLines lines{Stringx(LineWidth, " "), {}};
    if (Setup().CustomerDisplayMode == DisplayedOn::LastLine && bill.RowCount) {
        const auto [last, text] = LastLine_Of(bill);
        if (!last) return {};
        const bool isOpen = Payment_IsCard(*last) && last->Amount == 0; // what it pays is known when the bill is closed
        lines.First = isOpen ? *text : LineOf(*text, AmountOf(*last));
    }
    const Stringx caption("|t |t", {Word("Total"), Currency_Text()});
    lines.Second = LineOf(caption.View().substr(0, LongestCaption), Bill_Owed(charged));
    return lines;
}

void CustomerDisplay_ShowLastLine(const TrackRecord& bill, const TrackRecord& charged) {
    if (!CustomerDisplay_ShowsSales()) return;
    if (bill.Training) return CustomerDisplay_ShowIdle(); // nobody pays for practice
    if (const auto lines = CustomerLines_Of(bill, charged)) CustomerDisplay_ShowLines(lines->First, lines->Second);
}
