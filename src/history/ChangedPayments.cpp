#include "history/ChangedPayments.h"

#include "bill/ChronoFiles.h"
#include "core/Checksum.h"
#include "core/DateTime.h"
#include "core/Money.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/StepNote.h"
#include "customers/cards/TicketCheck.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/records/Payments.h"
#include "data/system/Role.h"
#include "fiscal/store/OtherDocuments.h"
#include "history/Cancellation.h"
#include "journal/reader/Lookup.h"
#include "journal/store/Maintenance.h"
#include "journal/store/RowRecords.h"
#include "reports/booking/BookBill.h"
#include "reports/stats/StatBatch.h"
#include "sale/close/DocumentQueue.h"

namespace {

struct [[gnu::packed]] PaymentNote {
    Journal Store;
    uint32_t Time; // tells it from an equal change, also among the signed documents
    TrackRecord Before, After;
    uint16_t Crc;
};

Path PaymentNoteFile() { return DataFolder(DataFolders::Tracks) + "\\Payments.bin"; }

bool IsPaymentRecord(const JournalRecord& record) {
    if (record.Kind == JournalKind::Payment) return As<JournalRow>(record).Index || As<JournalRow>(record).Amount;
    return record.Kind == JournalKind::Voucher || record.Kind == JournalKind::CardPayment;
}

void Repay(JournalRow& record, const TrackRow& row) {
    CPaymentCursor payment;
    payment.Read(row.Item);
    payment.Name.CopyTo(record.Name);
    record.Kind = payment.Record.Company ? JournalKind::Voucher : JournalKind::Payment;
    record.Index = row.Item;
    record.Amount = static_cast<int32_t>(row.Amount);
    record.Quantity = row.Quantity;
    if (!payment.Record.Company) return;
    auto voucher = std::bit_cast<JournalVoucher>(record);
    voucher.Value = static_cast<uint32_t>(Amount_DivRound(record.Amount, std::max<int>(row.Quantity, 1)));
    record = std::bit_cast<JournalRow>(voucher);
}

template<class R, class F> bool EditRecord(Journal journal, uint32_t n, F change) {
    return Journal_Edit<R>(journal, n, [&](R& record) { return change(record), true; });
}

bool RewriteEnd(Journal journal, uint32_t n, JournalKind kind, const TrackRecord& bill) {
    if (kind == JournalKind::Tail)
        return EditRecord<JournalTail>(journal, n, [&](JournalTail& tail) { tail.Tips = bill.VoucherExcess; });
    return EditRecord<JournalClosing>(journal, n, [&](JournalClosing& closing) {
        closing.PaidFlag = AnyRow(bill, [](const TrackRow& row) { return Is(row, RowType::Payment) && row.Sent; });
        closing.Change = static_cast<uint32_t>(bill.Change);
        closing.ChangeAsSlip = bill.SlipChange != 0 && Setup().BonusTicket == 0;
        closing.SlipChange = static_cast<uint32_t>(bill.SlipChange);
    });
}

// The payments of the journal stand in the order of the bill's rows.
bool RewritePayments(const PaymentNote& note) {
    const TrackRecord& bill = note.After;
    if (!Journal_StillHas(note.Store, bill)) return true;
    uint32_t n = bill.JournalPosition;
    int at = -1;
    const auto hasChanged = [&] {
        const bool isThere = at >= 0 && at < bill.RowCount;
        return isThere && !std::ranges::equal(BytesOf(bill.Row[at]), BytesOf(note.Before.Row[at]));
    };
    for (const JournalRecord& record : Journal_ReadTransaction(note.Store, n - 1)) {
        bool isDone = true;
        if (IsPaymentRecord(record)) {
            while (++at < bill.RowCount && !Is(bill.Row[at], RowType::Payment)) {
            }
            if (hasChanged())
                isDone =
                    EditRecord<JournalRow>(note.Store, n, [&](JournalRow& payment) { Repay(payment, bill.Row[at]); });
        } else if (record.Kind == JournalKind::ForeignMoney && hasChanged()) {
            isDone = EditRecord<JournalForeignMoney>(note.Store, n, [&](auto& money) {
                money = Journal_ForeignMoney(bill.Row[at]).value_or(JournalForeignMoney{});
            });
        } else if (record.Kind == JournalKind::Tail || record.Kind == JournalKind::Closing) {
            isDone = RewriteEnd(note.Store, n, record.Kind, bill);
        }
        if (!isDone) return false;
        ++n;
    }
    return true;
}

bool NeedsSignature(const PaymentNote& note) { return !Till_IsClient() && !note.Before.Training; }

void GiveVouchersBack(const TrackRecord& paid) {
    std::multiset<uint32_t> stillPay;
    for (const TrackRow& row : Rows(paid)) {
        CPaymentCursor payment;
        if (!Is(row, RowType::Payment) || Payment_IsCard(row)) continue;
        if (payment.Read(row.Item) && payment.Record.Company) stillPay.insert(row.Amount);
    }
    Ticket_GiveBackPayments(paid, stillPay);
}

bool DropPaymentNote() { return StepNote_Drop(PaymentNoteFile()); }

// Each step can be done again.
bool BookPayments(const PaymentNote& note) {
    const uint32_t mark = Crc32_Compute(BytesOf(note)) | 1;
    const bool isCounted = Statistics_Have(mark);
    if (!RewritePayments(note) || !(isCounted || Statistics_ChangePayments(note.Before, note.After, mark)))
        return false;
    if (!Till_IsClient() && !note.After.Training) GiveVouchersBack(note.After);
    return DropPaymentNote();
}

// A change that did not get its signature has not happened.
bool FinishPayments(const Held&) {
    const auto note = std::make_unique<PaymentNote>();
    if (!StepNote_Load(PaymentNoteFile(), *note)) return true;
    const bool stands = !NeedsSignature(*note) || NF525_HasPaymentChange(note->Before, note->Time);
    return stands ? BookPayments(*note) : DropPaymentNote();
}

void AddToHistory(const TrackRecord& bill, const PaymentChange& change) {
    constexpr ChronoCode repaid = ChronoCode::Repaid;
    constexpr uint16_t same = 0, added = 1, removed = UINT16_MAX;
    if (Till_IsClient() || !Chrono_IsEnabled(bill.Kind)) return;
    ChronoList events{{ChronoCode::Opened, bill.Terminal, change.Head.Waiter, static_cast<uint16_t>(Time_NowHHMM()), 0,
                       Date_TodayYYMMDD()}};
    for (const PaymentChangeLine& line : change.Lines) {
        const auto before = static_cast<uint32_t>(line.OldAmount), now = static_cast<uint32_t>(line.NewAmount);
        if (line.Payment() == line.OldPayment)
            events.push_back({repaid, 0, line.OldPayment, same, before, now});
        else
            events.insert(events.end(),
                          {{repaid, 0, line.OldPayment, removed, before}, {repaid, 0, line.Payment(), added, now}});
    }
    Chrono_Append(
        ChronoDocument{static_cast<uint8_t>(bill.Kind), bill.EntryTerminal, bill.DocumentType, bill.CloseStamp},
        events);
}

} // namespace

bool Journal_ChangePayments(const JournalDocEntry& entry, const PaymentChange& change) {
    const Held held(OneCorrection);
    const auto sold = FinishPayments(held) ? Journal_SoldNow(held, entry) : std::nullopt;
    if (!sold) return false;
    TrackRecord before = *sold;
    before.Training = entry.Store == Journal::Training;
    const auto after = change.AppliedTo(before);
    if (!after) return false;
    const auto note =
        std::make_unique<PaymentNote>(entry.Store, static_cast<uint32_t>(Time_NowHHMMSS()), before, *after);
    TrackQueue_Flush();
    if (!Record_Save(PaymentNoteFile(), *note)) return false;
    if (NeedsSignature(*note) && !NF525_RegisterPaymentChange(before, change, note->Time)) {
        DropPaymentNote();
        return false;
    }
    AddToHistory(before, change);
    BookPayments(*note); // what a full disk refuses now is booked later
    return true;
}

bool PaymentChange_Finish() { return FinishPayments(Held(OneCorrection)); }
