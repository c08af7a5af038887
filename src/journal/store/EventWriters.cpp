/*
 * Writes what happens apart from the sale of a bill: account operations, card charges, attendance,
 * cash movements, payment lists and lists of open bills. Each writer fills one transaction from
 * the values it is given, adds the closing that ClosingOf prepares, and commits. Unlike the bill
 * writer they take no lock from outside, but leave it to the transaction. Most answer whether the
 * commit succeeded; the list of open bills answers with its sums.
 */
#include "bill/TrackIndex.h"
#include "core/DateTime.h"
#include "data/records/Cards.h"
#include "data/records/Waiters.h"
#include "journal/store/RowRecords.h"

namespace {

JournalClosing ClosingOf(JournalEvent event, uint32_t period = 0) {
    JournalClosing closing{};
    // Only event and period are set. Attendance, cash movements, card charges and open bills pass
    // no period and are written with 0.
    closing.Event = static_cast<uint8_t>(event);
    closing.Period = period;
    return closing;
}

template<size_t K> void PutWaiter(uint16_t number, char (&name)[K]) {
    CWaiterCursor waiter;
    // If the waiter can't be read, the name stays as it was in the new record, and the event is
    // written all the same.
    if (waiter.Read(number)) waiter.Name.CopyTo(name, '\0');
}

} // namespace

bool Journal_WriteAccountOperation(const AccountEvent& event, Journal journal) {
    // These values are stored in the journal, so their order must stay. A balance of -250 gives 0,
    // one of 300 gives 1, and one of exactly 0 gives 2.
    enum SignClass : uint8_t { Negative, Positive, Zero };
    JournalTransaction transaction(journal);
    auto& operation = transaction.Add<JournalAccountOperation>();
    operation.Date = Date_TodayYYMMDD();
    operation.Time = static_cast<uint16_t>(Time_NowHHMM());
    operation.SignClass = event.Balance < 0 ? Negative : event.Balance > 0 ? Positive : Zero;
    operation.Balance = event.Balance;
    operation.Operator = event.Operator;
    operation.Customer = event.Customer;
    operation.Direction = event.Direction;
    transaction.Add<JournalCustomer>().Customer = event.Customer;
    // The money is recorded once, either under the card or under the means of payment. A card goes
    // first if both are given.
    if (event.Card) {
        Journal_BuildCardRecords(transaction, JournalKind::CardPayment, event.Card, event.Amount);
    } else {
        Journal_BuildPayment(transaction, event.Payment, 1, event.Amount);
    }
    return transaction.Commit(ClosingOf(JournalEvent::AccountOperation, event.Period));
}

bool Journal_WriteCardCharge(const CardEvent& event, Journal journal) {
    JournalTransaction transaction(journal);
    // Both kinds share one record layout, and only the kind tells a reload from a charge.
    auto& charge = transaction.Add<JournalCardCharge>(event.Reload ? JournalKind::CardReload : JournalKind::CardCharge);
    charge.Date = Date_TodayYYMMDD();
    charge.Time = static_cast<uint16_t>(Time_NowHHMM());
    charge.One = 1;
    // This is the balance; the amount that was moved goes into the card records below.
    charge.Amount = event.Balance;
    charge.Operator = event.Operator;
    CCardCursor card;
    // A card that can't be read leaves the customer unset but doesn't stop the charge from being
    // written.
    if (card.Read(event.Card)) charge.Customer = card.Record.Holder;
    Journal_BuildCardRecords(transaction, JournalKind::CardPayment, event.Card, event.Amount);
    return transaction.Commit(ClosingOf(JournalEvent::CardCharge));
}

bool Journal_WriteOperatorEvent(const AttendanceEvent& event, Journal journal) {
    JournalTransaction transaction(journal);
    auto& attendance = transaction.Add<JournalAttendance>();
    attendance.Waiter = event.Waiter;
    event.Name.CopyTo(attendance.WaiterName, '\0');
    // Date and time come from the event, not from the clock as in the account and card writers, so
    // an entry can be written later than it happened.
    attendance.Date = event.Date;
    attendance.Time = event.Time;
    attendance.Arrived = event.Arrived;
    return transaction.Commit(ClosingOf(JournalEvent::Attendance));
}

bool Journal_WriteCashRecord(const CashEvent& event, Journal journal) {
    JournalTransaction transaction(journal);
    auto& movement = transaction.Add<JournalCashMovement>();
    movement.Terminal = event.Terminal;
    movement.Code = event.Code;
    movement.Date = event.Date;
    movement.Time = event.Time;
    movement.Amount = event.Amount;
    movement.Type = event.Type;
    return transaction.Commit(ClosingOf(JournalEvent::CashMovement));
}

bool Journal_WritePaymentList(std::span<const PaymentSum> sums, uint32_t period, uint16_t waiter, Journal journal) {
    JournalTransaction transaction(journal);
    auto& list = transaction.Add<JournalPaymentList>();
    list.Date = Date_TodayYYMMDD();
    list.Time = static_cast<uint16_t>(Time_NowHHMM());
    list.Waiter = waiter;
    PutWaiter(waiter, list.WaiterName);
    // Without any sums the list is still written, with its head alone.
    for (const PaymentSum& sum : sums) Journal_BuildPayment(transaction, sum.Payment, sum.Count, sum.Amount, true);
    return transaction.Commit(ClosingOf(JournalEvent::PaymentList, period));
}

OpenBillSums Journal_WriteOpenBills(uint16_t waiter, uint8_t kinds, Journal journal) {
    const auto bills = TrackIndex_CollectOwed(kinds); // its lock comes before the journal's
    // Without open bills nothing is written. The caller gets the same empty sums as after a failed
    // commit.
    if (bills.empty()) return {};

    JournalTransaction transaction(journal);
    auto& list = transaction.Add<JournalOpenBillList>();
    list.Date = Date_TodayYYMMDD();
    // This time has seconds and needs the wider type: 235959 doesn't fit into the sixteen bits
    // that are enough for 2359 elsewhere.
    list.Time = static_cast<uint32_t>(Time_NowHHMMSS());
    list.Waiter = waiter;
    PutWaiter(waiter, list.WaiterName);
    int32_t total = 0, secondTotal = 0;
    for (const TrackSummary& open : bills) {
        auto& bill = transaction.Add<JournalOpenBill>();
        bill.TrackKind = open.Kind;
        bill.Track = open.Number;
        bill.Total = open.RunningTotal;
        bill.Date = open.OpenDate;
        bill.Time = open.OpenTime;
        bill.Waiter = open.Waiter;
        bill.SecondTotal = open.SecondTotal;
        total += open.RunningTotal;
        secondTotal += open.SecondTotal;
    }
    JournalClosing closing = ClosingOf(JournalEvent::OpenBills);
    // The closing of this event carries the totals in its two fields for change. Bills of 1000 and
    // 2500 with second totals of 0 and 300 give 3500 and 300 here, and the caller gets 2 bills and
    // 3800.
    closing.Change = static_cast<uint32_t>(total);
    closing.SlipChange = static_cast<uint32_t>(secondTotal);
    if (!transaction.Commit(closing)) return {};
    return {static_cast<uint16_t>(bills.size()), total + secondTotal};
}
