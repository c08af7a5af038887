/*
 * Builds the records that several kinds of bill and event transactions share, and adds them to a
 * JournalTransaction that the caller owns. For a bill the heading goes in first; the VAT, card and
 * waiter records follow as the caller needs them. The tail goes in last, because the function that
 * adds it also returns the JournalClosing with which the caller commits. Only the download mark
 * builds and commits a transaction by itself.
 */
#include "journal/store/BillRecords.h"
#include "bill/BillName.h"
#include "core/DateTime.h"
#include "data/bill/PaymentChange.h"
#include "data/bill/Rows.h"
#include "data/records/Cards.h"
#include "data/records/Documents.h"
#include "data/records/Waiters.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"

namespace {

// An override counts only on a bill with a customer; without one NoVat is recorded, whatever the
// field still holds.
uint8_t VatOverrideOf(const TrackHeader& bill) { return bill.Customer ? bill.VatOverride : NoVat; }

JournalStamp OpeningOf(const TrackHeader& bill) {
    // The stamp has no seconds, so 143027 becomes 1430. Without an opening date the stored time
    // isn't used either, and the present one takes its place.
    const uint32_t time = bill.OpenDate ? bill.OpenTime / 100 : static_cast<uint32_t>(Time_NowHHMM());
    return {Date_ValidOrToday(bill.OpenDate), time};
}

char LetterOf(const TrackHeader& bill) {
    CDocumentCursor document;
    // A document type that can't be read gives X. An invoice form without a customer still counts
    // as T.
    if (!document.Read(bill.DocumentType)) return 'X';
    return Document_IsInvoiceForm(document.Record) && bill.Customer ? 'F' : 'T';
}

} // namespace

void Journal_BuildHeading(JournalTransaction& transaction, const TrackRecord& bill, JournalStamp closed) {
    // A bill without a number of its own is still a table bill if it is linked to another track.
    const bool isTable = bill.Number != 0 || bill.LinkedTrack != 0;
    auto& heading = transaction.Add<JournalHeading>(isTable ? JournalKind::TableBill : JournalKind::CounterBill);
    heading.Closed = closed;
    heading.VatOverride = VatOverrideOf(bill);
    // From setting 2 on, the bill counts for the waiter it belongs to, below that for whoever
    // operates the till now.
    heading.Waiter = Setup().ReportToOwner >= 2 ? bill.Waiter : bill.CurrentOperator;
    CWaiterCursor waiter;
    if (waiter.Read(heading.Waiter)) waiter.Name.CopyTo(heading.WaiterName);
    const BillKey place = Bill_SoldAt(bill);
    heading.Track = place.Number;
    heading.PartsClosed = bill.PartsClosed;
    heading.TrackKind = place.Kind;
}

void Journal_BuildVatRecords(JournalTransaction& transaction, const TrackHeader& bill) {
    constexpr size_t inRecord = std::extent_v<decltype(JournalVat::Entries)>;
    size_t used = 0;
    JournalVat* record = nullptr;
    for (uint8_t code = 0; code < std::size(bill.VatBase); code++) {
        if (bill.VatBase[code] == 0) continue;
        // A new record begins whenever the count of used entries is a multiple of what one record
        // holds. Were that 4, the fifth rate in use would open a second record. A bill whose bases
        // are all zero adds none.
        if (used % inRecord == 0) record = &transaction.Add<JournalVat>();
        record->Entries[used++ % inRecord] = {Setup().VatRates[code], bill.VatBase[code], bill.VatAmount[code], code};
    }
}

void Journal_BuildCardRecords(JournalTransaction& transaction, JournalKind kind, uint16_t number, int32_t amount) {
    auto& record = transaction.Add<JournalRow>(kind);
    record.Index = number;
    record.Amount = amount;
    record.Quantity = 1;
    record.Vat = NoVat;
    CCardCursor card;
    // The name record is added even if the card can't be read, so the row is always followed by
    // one.
    auto& name = transaction.Add<JournalCardName>();
    if (card.Read(number)) card.Name.CopyTo(name.Name, '\0');
}

// Adds nothing and returns false if the waiter can't be read.
bool Journal_BuildSlotPayment(JournalTransaction& transaction, uint16_t number, uint16_t quantity, int32_t amount) {
    CWaiterCursor waiter;
    if (!waiter.Read(number)) return false;
    auto& record = transaction.Add<JournalWaiterVoids>();
    record.Waiter = number;
    Text(waiter.Record.Name).CopyTo(record.WaiterName, '\0');
    record.Quantity = quantity;
    record.Amount = amount;
    return true;
}

JournalClosing Journal_BuildClosing(JournalTransaction& transaction, const TrackRecord& bill, const BillMarks& marks,
                                    JournalEvent event, uint32_t period) {
    auto& tail = transaction.Add<JournalTail>();
    tail.ExcludedPayments = bill.ExcludedPayments;
    tail.Tips = bill.VoucherExcess;
    size_t payment = 0;
    for (const TrackRow& row : Rows(bill)) {
        // Payments keep the order of their rows, and those beyond the room in the tail are passed
        // over. 0 stands for the till of the bill itself: with entry at till 3, payments at tills
        // 3 and 5 are kept as 0 and 5.
        if (!Is(row, RowType::Payment) || payment == std::size(tail.PaidAt)) continue;
        tail.PaidAt[payment++] = row.Till == bill.EntryTerminal ? uint8_t{0} : row.Till;
    }

    JournalClosing closing{};
    closing.VoidReason = bill.VoidReason;
    closing.OfOneSeat = bill.SeatFilter != 0;
    closing.Period = period;
    closing.OnAccount = marks.OnAccount != 0;
    closing.PaidFlag = marks.PaidFlag;
    closing.HasEvents = marks.HasEvents;
    closing.Event = static_cast<uint8_t>(event);
    const bool isTakenBack = bill.ClosingRecord != 0; // the journal doesn't tell what was paid for it in all
    if (isTakenBack || bill.PaidTotal > bill.RunningTotal) closing.Change = Change_Given(bill);
    closing.ChangeAsSlip = marks.SlipChange != 0 && Setup().BonusTicket == 0;
    closing.Opened = OpeningOf(bill);
    closing.VatOverride = VatOverrideOf(bill);
    closing.NoDocumentNumber = marks.NoDocumentNumber;
    closing.DocumentPrinted = bill.DocumentPrinted;
    closing.SelfOffered = bill.ServiceMode == BillOffer::Self;
    closing.Moved = bill.Reopened;
    closing.Letter = LetterOf(bill);
    closing.SlipChange = marks.SlipChange;
    // For a follow-up, the caller has put the reason of the last refund here beforehand.
    closing.RefundReason = bill.ReasonIndex;
    return closing;
}

bool Journal_WriteDownloadMark(const Held& held, Journal journal, const Path& copy, const Stringx& text) {
    JournalTransaction transaction(held, journal, copy);
    auto& mark = transaction.Add<JournalMark>();
    mark.Made = {Date_TodayYYMMDD(), static_cast<uint32_t>(Time_NowHHMM())};
    text.CopyTo(mark.Text, '\0');
    JournalClosing closing{};
    closing.Period = SystemData_GetCounter32(ReportPeriod::Day);
    closing.Event = static_cast<uint8_t>(JournalEvent::DownloadMark);
    closing.Letter = 'X';
    return transaction.Commit(closing);
}
