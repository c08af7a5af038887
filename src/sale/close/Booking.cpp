#include "bill/TrackStore.h"
#include "bill/VatTotals.h"
#include "bill/VoidLog.h"
#include "bill/stock/StockControl.h"
#include "customers/cards/TicketCheck.h"
#include "data/accounts/Accounts.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/Rows.h"
#include "data/cards/CardBalances.h"
#include "data/cards/CardPoints.h"
#include "data/records/DrawerLabels.h"
#include "data/records/Payments.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "journal/store/JournalFile.h"
#include "reports/booking/BookBill.h"
#include "reports/stats/TrainingData.h"
#include "sale/close/CloseMessages.h"
#include "sale/close/Closing.h"
#include "sale/close/Commissions.h"

namespace {

Lock OneBill; // at a time: whatever the power does, at most one is in some books and not in others

// The medium of training can be taken away. Then what was practised is in no book, and holds up no true sale.
std::optional<Journal> JournalFor(const TrackRecord& bill) {
    const bool isKept = Setup().TrainingJournal && TrainingData_HasJournal();
    if (bill.Training) return isKept ? std::optional(Journal::Training) : std::nullopt;
    return Setup().JournalKind != JournalType::None ? std::optional(Journal::Main) : std::nullopt;
}

JournalMode ModeOf(const TrackRecord& bill) {
    if (bill.PaysByParts) return JournalMode::Settled;
    if (bill.ReasonIndex) return JournalMode::Refund;
    return bill.HotelOrderNumber ? JournalMode::HotelCharge : JournalMode::Bill;
}

// A bill that is paid in parts is booked part by part. The first one brings the items of all.
bool BringsItems(const TrackRecord& bill) { return !bill.PaysByParts || bill.PartsClosed == 1; }

// What a customer gives back comes to his account.
bool WriteCredit(const TrackRecord& bill, Journal journal, bool again) {
    if (!bill.ReasonIndex || !bill.AccountCharge || bill.Training) return true;
    if (again && Journal_HasCreditOf(bill, journal)) return true;
    const int32_t before = CustomerAccount_Find(bill.Customer).value_or(AccountRecord{}).Balance;
    return Journal_WriteAccountOperation({.Period = SystemData_GetCounter32(ReportPeriod::Day) + 1,
                                          .Balance = before + bill.RunningTotal,
                                          .Customer = bill.Customer,
                                          .Operator = bill.CurrentOperator,
                                          .Amount = bill.RunningTotal,
                                          .Payment = PaymentAccount},
                                         journal);
}

bool WriteWinnings(const TrackRecord& bill, Journal journal, bool again) {
    if (!bill.ExcludedPayments || (again && Journal_HasWinningsOf(bill, journal))) return true;
    return Journal_WriteCashRecord(
        {bill.Terminal, bill.CurrentOperator, bill.StampDate, bill.StampTime, bill.ExcludedPayments, GameRefundLabel},
        journal);
}

bool WriteItems(TrackRecord items, const TrackRecord& closed, Journal journal, bool again) {
    items.PaidTotal = items.SlipChange = items.VoucherExcess = 0; // its change and tips come with the parts
    items.StampDate = closed.StampDate;
    items.StampTime = closed.StampTime;
    return (again && Journal_HasItemsOf(items, closed, journal)) ||
           Journal_WriteTrack(items, JournalMode::SettledCopy, journal, 0);
}

// The parts of a table that was divided equally bring their shares. What the table had goes before the first of them,
// without its money.
bool WriteUndivided(const TrackRecord& part, Journal journal, bool again) {
    constexpr RowTypes sold = LineRows + AdjustmentRows + CondimentRows + ModifierRows + RowTypes{RowType::Promotion};
    TrackRecord table{};
    if (!Till_IsServer() || !IsSplitPart(part) || !Track_Load(part.Kind, TableOfPart(part.Number), table) ||
        table.SplitId != part.SplitId || table.Paid)
        return true;
    TrackRecord items = table;
    Track_ForgetTakenBack(items); // the first part tells of it
    for (TrackRow& row : Rows(items))
        if (sold(row)) row.Amount = 0;
    if (!WriteItems(items, part, journal, again)) return false;
    if (!Track_Load(table.Kind, table.Number, table)) return true; // another part may have called a course meanwhile
    table.Paid = 1;
    Track_Save(table.Kind, table.Number, table);
    return true;
}

bool WriteJournal(TrackRecord& bill, bool again) {
    const auto journal = JournalFor(bill);
    if (!journal || (again && Journal_HasTrack(bill, *journal))) return true;
    if (!WriteCredit(bill, *journal, again) || !WriteUndivided(bill, *journal, again)) return false;
    if (bill.PaysByParts && BringsItems(bill) && !WriteItems(bill, bill, *journal, again)) return false;
    return WriteWinnings(bill, *journal, again) && Journal_WriteTrack(bill, ModeOf(bill), *journal, 0);
}

// Between the bill and what its parts were charged
int32_t DifferenceOf(const TrackRecord& bill) {
    if (!bill.HasPartVat) return 0;
    return std::accumulate(std::begin(bill.PartGross), std::end(bill.PartGross), +bill.RunningTotal, std::minus<>());
}

bool WriteStatistics(TrackRecord& bill, bool again) {
    if (bill.Voided) return Statistics_BookVoidedBill(bill, again);
    return Statistics_BookBill(bill, {.Settled = bill.PaysByParts != 0,
                                      .CountsItems = BringsItems(bill),
                                      .Difference = DifferenceOf(bill),
                                      .MayBeBookedYet = again});
}

bool ChargeCards(const TrackRecord& bill, bool again) {
    if (bill.Training || Till_IsClient()) return true;
    const bool hasPoints = bill.PromotionCard && BringsItems(bill);
    return (!hasPoints || Card_TakePointsOf(bill, again)) && (!bill.CardIndex || CardLog_DebitBill(bill, again));
}

bool ChargeAccount(const TrackRecord& bill, bool again) {
    return bill.Training || !bill.AccountCharge || Till_IsClient() ||
           CustomerAccount_ChargeTrack(bill, bill.ReasonIndex ? MovementKind::Credit : MovementKind::Charge, again);
}

bool JournalIsReady(Journal journal) {
    const Held held(JournalLock);
    return Journal_NextNumber(held, journal).has_value();
}

} // namespace

bool BookBill(TrackRecord& bill, bool again) {
    const Held held(OneBill);
    if (bill.DocumentType == VoidedBill) {
        bill.Voided = 1;
        bill.DocumentType = 0;
        if (IsCounterSale(bill)) bill.Number = 0; // the server knows it by its waiter
    }
    Track_StoreVatTotals(bill);
    Bill_ComputeCommissions(bill);
    if (!WriteJournal(bill, again)) return false;
    const bool keepsTickets = !bill.Voided && !Till_IsClient();
    if (keepsTickets && bill.Training) Ticket_WithdrawPayments(bill); // the guest still has his voucher
    if (keepsTickets && !bill.Training) Ticket_SettlePayments(bill);
    if (!bill.Voided && !(ChargeAccount(bill, again) && ChargeCards(bill, again))) return false;
    // Last: they know only one bill again, and others are counted while an account can't be written.
    return WriteStatistics(bill, again);
}

const char* Books_Missing(const TrackRecord& bill) {
    const bool needsFiles = bill.Training && Setup().TrainingFilesRequired;
    if (needsFiles && Setup().TrainingJournal && !TrainingData_HasJournal()) return "EJ Training File";
    const auto journal = JournalFor(bill);
    if (journal && !JournalIsReady(*journal)) return bill.Training ? "EJ Training File" : "EJ File";
    return needsFiles && Setup().TrainingStatistics && !TrainingData_HasReports() ? "Report Training File" : nullptr;
}

bool Books_AreReady(const TrackRecord& bill) {
    const char* missing = Books_Missing(bill);
    if (missing) Tell(CloseSays::NotFound, {Word(missing)});
    return !missing;
}
