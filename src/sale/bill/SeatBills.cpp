/*
 * Lets the guests of one table pay one after another out of a single bill. SeatFilter names the
 * seat whose turn it is, and SplitCounter moves on with it. Track_CopySeat cuts out that seat's
 * rows as a bill of their own, Track_TakeMade carries back what was done to them, and
 * Track_NextSeatBill goes on to the next seat. When no row is left for the current seat or a later
 * one, the bill can be ended. Track_RepayBySeats instead runs through the seats in one go and
 * enters a payment for each.
 */
#include "sale/bill/SeatBills.h"

#include "bill/OfferShares.h"
#include "bill/RowOrder.h"
#include "bill/SalesDesk.h"
#include "bill/TrackIndex.h"
#include "bill/TrackPayments.h"
#include "bill/TrackStore.h"
#include "bill/TrackTotals.h"
#include "bill/VoidLog.h"
#include "data/bill/Rows.h"
#include "data/records/Payments.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "sale/order/OrderLine.h"
#include "sale/pay/BillCustomer.h"
#include "sale/screen/KeyMessages.h"
#include "sale/screen/RegEntry.h"

#include <map>

namespace {

// Takes the bill by value, so the seat set here and the new total stay in the copy.
int32_t TotalOfSeat(TrackRecord bill, int seat) {
    bill.SplitCounter = bill.SeatFilter = seat;
    Track_Recompute(bill);
    return bill.RunningTotal;
}

// Each seat has what its own items have earned.
void ShareOffers(TrackRecord& bill) {
    std::vector<TrackRow> rows;
    for (const TrackRow& row : Rows(bill)) {
        std::map<uint8_t, int32_t> seats;
        // Shares of 200 and 100 at seat 1 and 300 at seat 2 become two rows of 300, one for each
        // seat. A row without shares is kept as it is.
        for (const auto& [item, share] : Offer_ByItem(bill, row)) seats[item.Seat] += share;
        if (seats.empty()) rows.push_back(row);
        for (const auto& [seat, share] : seats) {
            rows.push_back(row);
            rows.back().Seat = seat;
            rows.back().Amount = share;
        }
    }
    SetRows(bill, rows);
}

} // namespace

bool Track_CopySeat(TrackRecord& target, const TrackRecord& source) {
    target = source;
    // This test needs the seats, so they are cleared only afterwards.
    DropRows(target, [&](const TrackRow& row) { return row.Seat != source.SeatFilter; });
    for (TrackRow& row : Rows(target)) row.Seat = 0;
    target.SplitCounter = 0;
    Track_Recompute(target);
    return target.RowCount > 0;
}

void Track_TakeMade(TrackRecord& bill, const TrackRecord& ofSeat, bool onlyNew) {
    std::vector<TrackRow> made(Rows(ofSeat).begin(), Rows(ofSeat).end());
    if (onlyNew) std::erase_if(made, [](const TrackRow& row) { return row.Saved; });
    for (TrackRow& row : Rows(bill)) {
        if (row.Seat != bill.SeatFilter || (onlyNew && row.Saved)) continue;
        // The copy made by Track_CopySeat has no seats any more, so rows are matched by what they
        // hold.
        const auto same = std::ranges::find_if(made, [&](const TrackRow& other) {
            return other.Type == row.Type && other.Item == row.Item && other.Quantity == row.Quantity &&
                   other.Amount == row.Amount;
        });
        if (same == made.end()) continue;
        row.Sent = same->Sent;
        row.PrinterMask = same->PrinterMask;
        row.RoundQuantity = same->RoundQuantity;
        row.CreditMode = same->CreditMode;
        // Each row is used once: of two equal rows, one sent and one not, each passes its state to
        // one row of the bill.
        made.erase(same);
    }
}

void Track_NextSeatBill(TrackRecord& bill) {
    ++bill.SeatFilter;
    ++bill.SplitCounter;
    bill.CurrentCourse = 0;
    bill.VoucherExcess = bill.SlipChange = 0; // what the one before has left there
    for (TrackRow& row : Rows(bill)) row.Fresh = 0;
    Track_ForgetTakenBack(bill);
    Bill_ForgetCustomer(bill); // or what the others eat goes on his account, and their points on his card
}

void Track_SkipPaidSeats(TrackRecord& bill, const TrackHeader& stored) {
    if (!bill.SeatFilter || !bill.SplitCounter || bill.SeatFilter >= stored.SeatFilter) return;
    while (bill.SeatFilter < stored.SeatFilter) Track_NextSeatBill(bill);
    // With this bill at seat 2 and the stored one at 4, an unsaved row of seat 3 moves to 4. Left
    // behind, it would not count in Track_HaveSeatsPaid.
    for (TrackRow& row : Rows(bill)) {
        if (!row.Saved && row.Seat < bill.SeatFilter) row.Seat = bill.SeatFilter;
    }
    Track_Recompute(bill);
}

bool Track_HaveSeatsPaid(const TrackRecord& bill) {
    // At seat 3, rows of seats 1 and 2 alone mean that all have paid.
    return bill.SeatFilter && !AnyRow(bill, [&](const TrackRow& row) { return row.Seat >= bill.SeatFilter; });
}

bool SeatBills_End(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    // Comes first, so that the table is not left when this fails.
    if (!Sales().EndSeats(bill)) return Refuse(sale, KeySays::ServerBusy);
    Reg_LeaveTable(sale.Event, bill, sale.Entry);
    return true;
}

// Another till may still serve the next guest of such a bill, and the server may be at its last order.
void SeatBills_EndLeft() {
    for (const TrackSummary& summary : TrackIndex_CollectKinds(1 << HotelKind)) {
        TrackRecord bill{};
        if (!Track_Load(HotelKind, summary.Number, bill) || bill.Terminal != Setup().PosNumber) continue;
        bill.CurrentOperator = bill.Waiter;
        if (!bill.OnServer && bill.SplitCounter && Track_HaveSeatsPaid(bill)) Sales().EndSeats(bill);
    }
}

bool Track_ConvertToSeatBill(TrackRecord& bill, uint16_t number) {
    // Refused before anything is changed.
    if (number == 0) return false;
    for (TrackRow& row : Rows(bill)) {
        // Seat 1 pays first, and Track_CopySeat would drop rows that have no seat.
        if (row.Seat == 0) row.Seat = 1;
    }
    bill.Kind = HotelKind;
    bill.SplitCounter = bill.SeatFilter = 1;
    bill.Number = number;
    return true;
}

void Track_RepayBySeats(TrackRecord& bill) {
    // Read before the payments are dropped: the first one decides how every seat pays, and without
    // one it is cash.
    const int first = FindRow(bill, RowTypes{RowType::Payment});
    const uint16_t payment = first >= 0 ? +bill.Row[first].Item : PaymentCash;
    const bool isCash = first < 0 || bill.Row[first].Sent;
    // Kept aside because the loop overwrites SplitCounter.
    const int seats = bill.SplitCounter;
    Track_DropPaymentRows(bill);
    // Done before the totals are taken, so that each seat's total has its own part of an offer.
    ShareOffers(bill);
    for (int seat = 1; seat <= seats; ++seat) {
        const LineOrder due{.Record = payment,
                            .Quantity = 1,
                            .Price = static_cast<uint32_t>(TotalOfSeat(bill, seat)),
                            .CashPayment = isCash};
        bill.SplitCounter = bill.SeatFilter = seat;
        Order_AddLine(bill, due, {.Kind = LineKind::Payment, .WaiterSlot = bill.CurrentWaiterSlot, .KeepRoom = false});
    }
    Track_SortRowsBySeat(bill);
}
