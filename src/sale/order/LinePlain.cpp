// Lines that mostly copy what was keyed.
#include "sale/order/LineDraft.h"

#include "core/Money.h"
#include "customers/cards/TicketCheck.h"
#include "data/bill/Courses.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/records/Discounts.h"
#include "data/records/Menus.h"
#include "data/records/Payments.h"
#include "data/system/SetupRecord.h"

#include <algorithm>

namespace {

constexpr uint8_t PaymentCourse = 7;

void CopyKeyed(LineDraft& line) {
    line.Row.Item = line.Entry.Record;
    line.Row.Quantity = line.Entry.Quantity;
}

// A payment on account gives no change. In France the others do, elsewhere all but meal vouchers.
bool GivesChange(const LineRequest& request, uint16_t payment) {
    if (payment == PaymentAccount) return false;
    return Setup().Country == Region::France || request.Kind != LineKind::MealVoucher;
}

bool TakeVoucher(LineDraft& line) {
    // The mark is cleared before the ticket is tried, so the next payment does not take it again.
    // In training the ticket is not touched.
    line.Entry.MealVoucher = 0;
    return line.Bill.Training || Ticket_PayWithLastRead(line.Row); // its guest still has it
}

} // namespace

// The amount is only set in the payment's row: RunningTotal stays what the bill costs. Sequence
// goes up before it is used, so after payment 4 this row gets 5.
LineResult Line_Payment(LineDraft& line) {
    RegEntry& entry = line.Entry;
    TrackRow& row = line.Row;
    CopyKeyed(line);
    row.Course = PaymentCourse;
    if (line.Request.Kind == LineKind::DefaultPayment) {
        row.Attached = 1;
        entry.CashPayment = 1;
    }
    row.Sequence = ++line.Bill.LastPaymentSequence;
    if (row.Quantity == CardPayment) { // its amount comes from the card
        row.Sent = 0;
        row.Commission = 1;
        line.Bill.HasCardPayment = 1;
    } else {
        if (!line.SetAmount(entry.Price)) return LineResult::PaymentRefused;
        row.Extra = static_cast<int32_t>(entry.PaymentExtra);
        row.Sent = entry.CashPayment && row.Item != PaymentAccount; // nothing comes into the drawer
        row.OnHold = entry.GiftPayment;
        row.Commission = GivesChange(line.Request, row.Item); // what the bit means in payments
    }
    // The voucher comes last, when the amount has been accepted: a refused amount must not use it
    // up.
    return !entry.MealVoucher || TakeVoucher(line) ? LineResult::Done : LineResult::PaymentRefused;
}

LineResult Line_Covers(LineDraft& line) {
    CDiscountCursor charge;
    if (!charge.Read(line.Entry.Record)) return LineResult::ValueRefused;
    const auto isSame = [&](const TrackRow& row) {
        return row.Type == RowType::Covers && row.Item == line.Entry.Record && !row.SecondTotal;
    };
    const int before = line.Replaces ? line.At : FindRow(line.Bill, isSame);
    if (before >= 0) { // more or fewer guests
        line.At = before;
        line.Replaces = true;
        line.Row = line.Bill.Row[before];
        // The old amount goes off before the new one is added. With a charge of 150, going from 2
        // guests to 3 takes 300 off and puts 450 on, so the total rises by 150.
        line.Bill.RunningTotal -= static_cast<int32_t>(line.Row.Amount);
    }
    CopyKeyed(line);
    line.Row.Course = 0;
    line.Row.Seat = line.Bill.SeatFilter; // of the guests who pay next
    line.Row.VatCode = charge.Record.TaxIndex;
    line.Bill.Covers = static_cast<uint8_t>(line.Entry.Quantity);
    const int64_t amount = int64_t{charge.Record.Value} * line.Entry.Quantity;
    return line.AddToTotal(amount) ? LineResult::Done : LineResult::PriceTooHigh;
}

LineResult Line_TotalAdjustment(LineDraft& line) {
    // Number is the total that is wanted: 2300 on a bill of 2370 gives -70, hence a discount row
    // of 70. Without a difference it becomes a surcharge row of 0.
    const int64_t change = int64_t{line.Entry.Number} - line.Bill.RunningTotal;
    line.Row.Type = change < 0 ? RowType::FixedDiscount : RowType::FixedSurcharge;
    line.Row.Item = change < 0 ? AdjustmentDiscount : AdjustmentSurcharge;
    line.Row.Quantity = std::max<uint16_t>(line.Entry.Record, 1); // rows of quantity 0 count nowhere
    const bool fits = change < 0 ? line.TakeFromTotal(-change) : line.AddToTotal(change);
    return fits ? LineResult::Done : LineResult::ValueRefused;
}

// Right behind another course row the new course takes its place.
LineResult Line_Course(LineDraft& line) {
    TrackRecord& bill = line.Bill;
    // Only the low four bits count, so the course lies between 0 and 15: 17 becomes 1.
    const uint8_t course = line.Entry.Number & 15;
    const int last = Track_LastSold(bill);
    if (last >= 0 && bill.Row[last].Type == RowType::Course) {
        line.At = last;
        line.Replaces = true;
    }
    // Rows added from now on belong to this course, as NewRow reads it from the bill.
    bill.CurrentCourse = course;
    bill.NewCourse = 0;
    line.Row = CourseRow(bill, course);
    return LineResult::Done;
}

TrackRow SubtotalRow(const LineDraft& line) {
    TrackRow row = line.Row;
    row.Type = RowType::Subtotal;
    row.Item = 0;
    row.Quantity = 1;
    // With a running total of 1210 and an added VAT of 210 the row shows 1000.
    row.Amount = RowAmount(line.Bill.RunningTotal - line.Bill.AddedVat); // which comes on top of what is left
    return row;
}

LineResult Line_Subtotal(LineDraft& line) {
    line.Row = SubtotalRow(line);
    line.Row.Item = line.Entry.Record;
    return LineResult::Done;
}

LineResult Line_Instruction(LineDraft& line) {
    line.Row.Item = line.Entry.Record;
    line.Row.Quantity = 1;
    line.LinkToItem();
    return LineResult::Done;
}

// The caller has laid the text into the bill's next free slot.
LineResult Line_Info(LineDraft& line) {
    if (line.Bill.ExtraRecordCount >= TextRoom) return LineResult::BillFull;
    // The count is also the index of the new text: with 3 texts the row points to slot 3, and the
    // count becomes 4. A full bill is refused before either changes.
    line.Row.Item = line.Bill.ExtraRecordCount;
    line.Row.Quantity = line.Entry.Quantity;
    line.Row.Step = NoStep;
    line.Bill.ExtraRecordCount = line.Bill.ExtraRecordCount + 1;
    line.LinkToItem();
    return LineResult::Done;
}

LineResult Line_Promotion(LineDraft& line) {
    CopyKeyed(line);
    line.Row.VatCode = line.Request.VatCode;
    return line.AddToTotal(line.Entry.Price) ? LineResult::Done : LineResult::ValueRefused;
}

// Empty places and articles that cannot be read add nothing to the sum. The percentage is applied
// once, to all pieces together: dishes of 500 and 700, sold twice, make it a percentage of 2400.
int64_t DayMenu_Price(const DayMenuRecord& menu, int level, uint16_t quantity) {
    if (menu.FixedPrice) return int64_t{menu.Prices[level]} * quantity;
    int64_t sum = 0;
    for (const uint16_t number : menu.Items) {
        CPluCursor item;
        if (number && item.Read(number)) sum += item.Record.Prices[level];
    }
    return Amount_Percent(sum * quantity, menu.PercentOnPrices);
}

// Each level has three bits, level 0 the lowest: a TaxIndex of 17 gives code 1 at level 0 and code
// 2 at level 1.
uint8_t DayMenu_VatCode(const DayMenuRecord& menu, int level) { return menu.TaxIndex >> 3 * level & 7; }

LineResult Line_DayMenu(LineDraft& line) {
    DayMenuRecord menu{};
    if (!Table_Read(line.Entry.Record, menu)) return LineResult::ItemRefused;
    CopyKeyed(line);
    line.Row.VatCode = DayMenu_VatCode(menu, line.PriceLevel);
    // The entry gets the code as well, because Order_AddLine hands it back to its caller.
    line.Entry.VatCode = line.Row.VatCode;
    line.Row.OnHold = line.Waits();
    return line.AddToTotal(line.Entry.Price) ? LineResult::Done : LineResult::PriceTooHigh;
}

LineResult Line_AttachedAmount(LineDraft& line) {
    CopyKeyed(line);
    line.LinkToItem();
    // Must follow LinkToItem, which sets OnHold by the course. The amount below is set in the row
    // alone, so the running total does not move.
    line.Row.OnHold = 0;
    return line.SetAmount(line.Entry.Price) ? LineResult::Done : LineResult::ValueRefused;
}

LineResult Line_Empty(LineDraft& line) {
    line.Row.Item = 0xFFFE;
    return LineResult::Done;
}
