/*
 * Reads today's takings for each payment, keeps moves between them in memory and books them as
 * corrections. Changes turns the moved rows into entries; Book checks them against a fresh count,
 * on a client asks the server first, and hands them to Rebooking_Apply. That writes a note, the
 * list in MovedFile, the statistics and last the journal. The journal step reads the list back
 * from the file, so Rebooking_Finish can use it later as well.
 */
#include "customers/staff/Rebooking.h"
#include "core/file/DataFolders.h"
#include "core/file/ListFile.h"
#include "customers/PaymentPick.h"
#include "customers/cash/MoneyNote.h"
#include "data/bill/PaymentChange.h"
#include "data/records/Payments.h"
#include "data/system/Role.h"
#include "data/system/SystemData.h"
#include "journal/Journal.h"
#include "link/Requests.h"
#include "link/protocol/AskOnce.h"
#include "reports/stats/SetupList.h"
#include "reports/stats/StatFile.h"

namespace {

constexpr int Day = 0;

int32_t AmountOf(const StatFile& file, uint16_t key) {
    const StatRow row = file.Row(key, Day);
    return row.Records.empty() ? 0 : row.Amount();
}

// What has changed the till's cash beside its payments
int32_t OtherCash(const Path& folder, const StatFile& payments) {
    // With 300 of change, 50 of refunds and 20 of tips the result is -370.
    int32_t cash = -AmountOf(payments, Table_Capacity<PaymentRecord>()); // the change
    const StatFile waiters(folder, StatKind::Waiter);
    for (const StatRow& waiter : waiters.Rows(Day))
        cash -= waiter.Amount(static_cast<int>(WaiterItem::GameRefunds)) +
                waiter.Amount(static_cast<int>(WaiterItem::Tips));
    return cash;
}

std::vector<Net::ReportRow> RowsOf(std::span<const PaymentAmountEntry> changes) {
    std::vector<Net::ReportRow> rows;
    for (const auto& [payment, quantity, amount] : changes) rows.push_back({payment, quantity, amount});
    return rows;
}

// What was moved last: too long for the note of it.
Path MovedFile() { return DataFolder(DataFolders::Tracks) + "\\Moved.bin"; }

bool WritePaymentList(const MoneyNote& note) {
    // True also when there is nothing to write or it was written before, so the list doesn't get
    // into the journal twice.
    if (Setup().JournalKind == JournalType::None || note.IsJournalled()) return true;
    std::vector<PaymentSum> sums;
    for (const Net::ReportRow& row : File_ReadList<Net::ReportRow>(MovedFile()))
        sums.push_back({row.Key, static_cast<uint32_t>(row.Quantity), row.Amount});
    return Journal_WritePaymentList(sums, SystemData_GetCounter32(ReportPeriod::Day) + 1, note.Movement.Waiter,
                                    Journal::Main);
}

} // namespace

Rebooking::Rebooking(uint16_t waiter) : Waiter(waiter) {
    const Path folder = CSetupList::Of(false).Folder;
    const StatFile counted(folder, waiter ? StatKind::WaiterPayment : StatKind::Payment, waiter);
    CPaymentCursor cash;
    cash.Read(PaymentCash);
    Rows.push_back({PaymentCash, cash.Name, waiter ? 0 : OtherCash(folder, counted)});

    for (const auto& payment : Table<CPaymentCursor>()) {
        const PaymentRecord& record = payment.Record;
        if (payment.Number == PaymentAccount || !Payment_PaysBills(payment)) continue;
        // For the whole till OtherCash has already dealt with the change, so it must not be
        // counted here again.
        const bool isChange = !waiter && payment.Number == Table_Capacity<PaymentRecord>();
        const int32_t amount = isChange ? 0 : AmountOf(counted, payment.Number);
        const bool isOfOneValue = record.Company && record.Price;
        if (record.IsCash || payment.Number == PaymentCash)
            Rows.front().Counted += amount;
        else
            Rows.push_back({payment.Number,
                            isOfOneValue ? Stringx("|t |7E", {payment.Name, +record.Price}) : payment.Name, amount});
    }
}

bool Rebooking::MayMove(size_t from, int32_t amount) const {
    // After 1200 of 5000 has been moved away, 3800 are left to move. A row below zero may give any
    // amount.
    return Rows.at(from).Amount() < 0 || amount <= Rows[from].Amount();
}

void Rebooking::Move(size_t from, size_t to, int32_t amount) {
    Rows.at(from).Moved = Rows[from].Moved.value_or(0) - amount;
    Rows.at(to).Moved = Rows[to].Moved.value_or(0) + amount;
}

std::vector<PaymentAmountEntry> Rebooking::Changes() const {
    std::vector<PaymentAmountEntry> changes;
    for (const PaymentTakings& row : Rows) {
        const int32_t moved = row.Moved.value_or(0);
        if (moved == 0) continue;
        const int pieces = PaymentOfLine(row.Payment).PiecesIn(std::abs(moved));
        // Pieces take the sign of the money: 2000 moved away in 4 pieces is entered as -4 and
        // -2000.
        changes.push_back({row.Payment, moved < 0 ? -pieces : pieces, moved});
    }
    return changes;
}

bool Rebooking::IsStillThere() const {
    const Rebooking now(Waiter);
    return std::ranges::all_of(Rows, [&](const PaymentTakings& row) {
        const int32_t moved = row.Moved.value_or(0);
        const auto there = std::ranges::find(now.Rows, row.Payment, &PaymentTakings::Payment);
        // Only rows that gave money are checked. One of 5000 that gave 1200 needs 1200 now; one
        // that stood at -300 must not have fallen lower.
        return moved >= 0 || (there != now.Rows.end() && there->Counted >= std::min(row.Counted, -moved));
    });
}

// A client counts it for itself, too: its screen shows its own files.
bool Rebooking::Book(uint16_t by) const {
    if (!IsStillThere()) return false;
    const auto changes = Changes();
    if (Till_IsClient() && !PosLink_WaiterPayments(RowsOf(changes), by, Waiter)) return false;
    const bool isBooked = Rebooking_Apply(changes, Waiter, by, Setup().PosNumber);
    if (isBooked && Till_IsClient()) AskedOnce_Booked();
    // Once the server has booked, a client answers true even if its own files failed, as a repeat
    // would ask the server again.
    return isBooked || Till_IsClient();
}

bool Rebooking_Apply(std::span<const PaymentAmountEntry> changes, uint16_t waiter, uint16_t by, uint8_t terminal,
                     const MoneyRequest& request) {
    // An earlier movement must be finished first, since the list in MovedFile is replaced below.
    if (!Money_Finish()) return false;
    MoneyInWork work({.For = MoneyFor::Payments, .Movement = CashMovement_Make(by, 0, 0), .Request = request});
    // Each step needs the one before. The list is on disk before the statistics change, so it can
    // still be journalled after a stop in between.
    work.IsBooked = work.IsNoted && File_Replace(MovedFile(), ArrayBytes(RowsOf(changes))) &&
                    ReportFile_AddWaiterPayments(changes, waiter, terminal, work.Note.Mark);
    if (work.IsBooked) work.HasFollowed = WritePaymentList(work.Note);
    return work.IsBooked;
}

bool Rebooking_Finish() { return Money_FinishCounted(MoneyFor::Payments, WritePaymentList); }
