#include "reports/booking/BookBill.h"

#include "bill/BillName.h"
#include "bill/TrackPayments.h"
#include "bill/TrackStore.h"
#include "bill/TrackTotals.h"
#include "core/Checksum.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/records/CashMovement.h"
#include "data/system/Coupons.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "reports/booking/BookItems.h"
#include "reports/booking/Settlement.h"
#include "reports/stats/ReportDay.h"
#include "reports/stats/TrainingData.h"

namespace {

// The stored bill that this one is a part of. Its shared items are counted with the first part.
class SharedBill {
public:
    explicit SharedBill(const TrackRecord& part) {
        IsThere = part.SplitId != 0 && Track_Load(part.Kind, TableOfPart(part.Number), Stored) &&
                  Stored.SplitId == part.SplitId;
    }
    bool IsCounted() const { return IsThere && Stored.PartMoved; }
    void MarkCounted() {
        if (!IsThere || Stored.PartMoved) return;
        if (!Track_Load(Stored.Kind, Stored.Number, Stored)) return; // another part may have called a course meanwhile
        Stored.PartMoved = 1;
        Track_Save(Stored.Kind, Stored.Number, Stored);
    }

private:
    TrackRecord Stored{};
    bool IsThere;
};

// By which the last bill is known again after a power cut. Printing has changed its rows since then, but not what was
// sold.
uint32_t MarkOf(const TrackRecord& bill) {
    std::vector<uint32_t> marks{bill.DocumentType, bill.CloseStamp, bill.EntryTerminal,
                                bill.Kind,         bill.Number,     bill.OpenTime};
    for (const TrackRow& row : Rows(bill))
        marks.insert(marks.end(), {static_cast<uint32_t>(row.Type), row.Item, row.Quantity, row.Amount});
    const uint32_t mark = Crc32_Compute({RoomOf(marks[0]).data(), marks.size() * sizeof marks[0]});
    return mark ? mark : 1;
}

bool MarkSale() {
    return SystemData_Change([](SystemDataRecord& data) {
        data.SaleRegistered = 1;
        data.AutoZNotice = ZNotice::None;
    });
}

// Games that were paid out are no turnover. They leave the drawer like any other movement, and only its till lists it.
void ListGames(StatBatch& batch, const TrackRecord& bill, uint8_t till, bool comeBack) {
    if (bill.ExcludedPayments == 0 || bill.Training || till != Setup().PosNumber) return;
    const int32_t moved = comeBack ? -bill.ExcludedPayments : bill.ExcludedPayments; // the list is never negated
    batch.AddCashLog(StatSite::Till, BytesOf(CashMovement_Make(bill.CurrentOperator, moved, GameRefundLabel)));
}

// Nobody has paid the waiter what went on an account or a room: he couldn't hand it in.
void BookCashedIn(StatBatch& batch, const TrackRecord& bill, int32_t bills) {
    if (bill.AccountCharge || bill.HotelOrderNumber) return;
    const uint16_t waiter = Track_CreditedWaiter(bill);
    const auto firstTrack = static_cast<int>(WaiterItem::FirstTrack);
    if (IsTableBill(bill) || bill.ClosedOnce)
        batch.Add(StatOf(waiter, static_cast<WaiterItem>(firstTrack + bill.Kind)), bills, bill.RunningTotal);
    else if (bill.ServiceMode != BillOffer::Self && (bill.ReasonIndex == 0 || bill.Customer == 0))
        batch.Add(StatOf(waiter, WaiterItem::CounterSales), bills, bill.RunningTotal);
}

// The first part of a bill counts it, and each its own money.
void BookClosing(StatBatch& batch, const TrackRecord& bill, int32_t bills = 1) {
    const uint16_t waiter = Track_CreditedWaiter(bill);
    if (bill.VoucherExcess != 0) batch.Add(StatOf(waiter, WaiterItem::Tips), 1, bill.VoucherExcess);
    if (bill.HotelOrderNumber != 0) batch.Add(StatOf(waiter, WaiterItem::HotelCharge), bills, bill.RunningTotal);
    BookCashedIn(batch, bill, bills);
}

constexpr uint8_t CountedAlready = 255; // in place of the till that took a payment

bool IsCashOfAnother(const TrackRow& row, uint8_t till) {
    const bool isCash = row.Sent && !row.OnHold; // what games have won pays, but lies in no drawer
    return Is(row, RowType::Payment) && isCash && row.Till && row.Till != till;
}

// Who has taken the last payment, though another till prints the receipt. The journal doesn't tell who closed the bill.
uint8_t GiverOfChange(const TrackRecord& bill, uint8_t till) {
    const int last = FindRowBack(bill, RowTypes{RowType::Payment});
    const uint8_t taker = last < 0 || bill.Row[last].Till == CountedAlready ? uint8_t{0} : bill.Row[last].Till;
    return taker && (bill.ClosingRecord || taker == bill.Terminal) ? taker : till;
}

// A server counts the sales of all tills, but each has its own drawer: cash that was taken before the bill was closed
// lies at the till that took it.
void BookDrawer(StatBatch& batch, const TrackRecord& bill, const SettlementTotals& totals, uint8_t till) {
    if (bill.Training) return;
    int32_t cash = totals.Cash + bill.ExcludedPayments;
    if (const uint8_t giver = GiverOfChange(bill, till); giver != till) {
        batch.AddDeposit(giver, -totals.Change);
        cash += totals.Change;
    }
    for (const TrackRow& row : Rows(bill)) {
        if (!IsCashOfAnother(row, till)) continue;
        if (row.Till != CountedAlready) batch.AddDeposit(row.Till, static_cast<int32_t>(row.Amount));
        cash -= static_cast<int32_t>(row.Amount);
    }
    if (till == Setup().PosNumber) batch.AddDrawer(cash);
}

bool LowersBill(const TrackRow& row) {
    const bool isForBill = Is(row, RowType::Promotion) && row.Item >= BillItem::Discount;
    return DiscountRows(row) || (isForBill && Row_BillSign(row) < 0);
}

// What was given away on a bill, or taken off it, is no longer told as that when the bill is cancelled. A refund lowers
// these counters, too: one of a gift would hide another gift.
int32_t WorthWithGifts(const TrackRecord& bill) {
    constexpr RowTypes priced = LineRows + AddingRows + SubtractingRows - DiscountRows + RowTypes{RowType::Covers};
    int32_t worth = bill.RunningTotal;
    for (const TrackRow& row : Rows(bill)) {
        const bool isGift = Row_IsFree(row);
        if (isGift && priced(row)) worth += SignedWorth(row);
        if (isGift) worth += Row_Service(row);
        if (!isGift && LowersBill(row)) worth += static_cast<int32_t>(row.Amount);
    }
    return worth;
}

// His voucher pays again when a bill is taken back, and the slip that he got for its rest still does.
int32_t SlipThatStillPays(const TrackRecord& bill) { return Coupons_ArePayments() ? +bill.SlipChange : 0; }

// Whoever takes a bill back gives the guest all his money, also what lies elsewhere.
TrackRecord OutOfOneDrawer(TrackRecord bill) {
    for (TrackRow& row : Rows(bill)) row.Till = 0;
    return bill;
}

// The sale is in the books of the till that was away, but not what its guests had paid before.
bool BookSettledAlone(StatBatch& batch, const TrackRecord& bill) {
    bool isSettled = false;
    for (const TrackRow& row : Rows(bill)) {
        if (!Payment_IsMoney(row) || row.Till != CountedAlready) continue;
        const auto [payment, sum] = TenderOf(row);
        batch.Add(StatOf(StatKind::DepositSettledAlone, payment), sum.Quantity, sum.Amount);
        isSettled = true;
    }
    return isSettled;
}

// Between drawers. Its mark tells whether it was counted before the power went.
bool CommitMoney(StatBatch& batch, uint32_t mark, uint8_t till) {
    batch.MarkMoney(mark);
    return Statistics_HaveMoney(mark) || batch.Commit(CSetupList::Of(false), till);
}

// The shop may want no figures of practice, or their disk was taken out: it goes on without them.
bool IsLeftOut(const TrackRecord& bill) {
    return bill.Training && !(Setup().TrainingStatistics && TrainingData_HasReports());
}

StatBatch BatchOf(const TrackRecord& bill, const BillStatistics& how, bool isCounted,
                  const TakingBack* back = nullptr) {
    const bool isRefund = bill.ReasonIndex != 0, isTakenBack = back != nullptr;
    StatBatch batch;
    SettlementTotals totals = Settlement_Of(bill);
    if (how.CountsItems)
        BookItems(batch, bill, isCounted, totals);
    else
        BookShareOfCovers(batch, bill);
    BookClosing(batch, bill, how.CountsItems ? 1 : 0);
    if (how.Settled) BookPartDiscount(batch, bill);
    const uint8_t till = back ? back->Till : bill.EntryTerminal;
    if (bill.ExcludedPayments)
        batch.Add(StatOf(bill.CurrentOperator, WaiterItem::GameRefunds), 1, -bill.ExcludedPayments);
    ListGames(batch, bill, till, isRefund != isTakenBack);
    if (bill.HotelOrderNumber == 0) {
        // The parts of a bill have brought their payments already.
        if (how.Settled || !bill.PaysByParts) BookTenders(batch, bill, totals);
        BookDrawer(batch, bill, totals, till);
        BookSettlement(batch, bill, totals, how);
    }
    if (isRefund) {
        batch.Negate();
        BookRefund(batch, bill, WorthWithGifts(bill));
    }
    if (isTakenBack)
        batch.Negate();
    else if (how.CountsItems)
        BookTakenBack(batch, bill);
    return batch;
}

} // namespace

uint8_t Payment_Drawer(const TrackRow& payment, uint8_t closedAt) {
    return payment.Till && payment.Till != CountedAlready ? +payment.Till : closedAt;
}

bool Statistics_BookBill(TrackRecord& bill, const BillStatistics& how) {
    if (IsLeftOut(bill)) return true;
    const CSetupList list = CSetupList::Of(bill.Training);
    SharedBill shared(bill);
    const uint32_t mark = MarkOf(bill);
    if (!how.MayBeBookedYet || !Statistics_Have(mark)) {
        const StatBatch batch = BatchOf(Bill_AtItsTable(bill), how, shared.IsCounted());
        if (!MarkSale() || !batch.Commit(list, bill.EntryTerminal, mark)) return false;
    }
    shared.MarkCounted();
    ReportDays_Begin(list, bill.EntryTerminal);
    return true;
}

bool Statistics_BookVoidedBill(const TrackRecord& bill, bool mayBeBookedYet) {
    if (IsLeftOut(bill)) return true;
    const uint32_t marks[] = {bill.Number, bill.OpenDate, bill.OpenTime, static_cast<uint32_t>(bill.RunningTotal)};
    const uint32_t mark = Crc32_Compute(BytesOf(marks));
    if (mayBeBookedYet && Statistics_Have(mark)) return true;
    StatBatch batch;
    BookVoidedBill(batch, bill);
    return batch.CommitNews(CSetupList::Of(bill.Training), bill.Terminal, mark);
}

bool Statistics_BookTakenBack(const TrackRecord& bill) {
    if (IsLeftOut(bill)) return true;
    const uint32_t marks[] = {bill.Kind, bill.Number, bill.OpenDate, bill.OpenTime};
    const uint32_t mark = Crc32_Compute(BytesOf(marks)) | 1;
    if (Statistics_HaveSeats(mark)) return true;
    StatBatch batch;
    batch.MarkSeats(mark);
    BookTakenBack(batch, bill);
    return batch.CommitNews(CSetupList::Of(bill.Training), bill.Terminal, 0);
}

bool Statistics_TakeBackBill(const TrackRecord& sold, uint16_t waiter, const TakingBack& how) {
    if (IsLeftOut(sold)) return true;
    TrackRecord bill = OutOfOneDrawer(sold);
    bill.CloseStamp = how.Number;
    StatBatch batch = BatchOf(bill, {}, how.IsShareCounted, &how);
    const int32_t worth = (bill.Reopened ? +bill.RunningTotal : WorthWithGifts(bill)) + SlipThatStillPays(bill);
    BookCause(batch, bill, worth);
    if (bill.Reopened) {
        batch.Add(StatOf(StatKind::LastBillResumed, 1), 1, worth);
        batch.Add(StatOf(waiter, WaiterItem::LastBillResumed), 1, worth);
    } else {
        batch.Add(StatOf(StatKind::LastBillVoided, 1), 1, worth);
        batch.Add(StatOf(waiter, WaiterItem::LastBillVoided), 1, worth);
    }
    return batch.CommitNews(CSetupList::Of(bill.Training), bill.EntryTerminal, how.Mark);
}

bool Statistics_PayBack(const TrackRecord& sold) {
    const uint32_t mark = ~MarkOf(sold); // its sale has the other
    if (sold.HotelOrderNumber != 0 || IsLeftOut(sold) || Statistics_Have(mark)) return true;
    StatBatch money;
    BookDrawer(money, OutOfOneDrawer(sold), Settlement_Of(sold), Setup().PosNumber);
    if (sold.ReasonIndex == 0) money.Negate();
    ListGames(money, sold, Setup().PosNumber, sold.ReasonIndex == 0);
    return money.Commit(CSetupList::Of(sold.Training), sold.EntryTerminal, mark);
}

std::optional<std::vector<uint8_t>> Statistics_BookDeposits(TrackRecord& bill, uint8_t payer) {
    StatBatch batch;
    std::vector<uint8_t> tills;
    for (TrackRow& row : Rows(bill)) {
        if (!Is(row, RowType::Payment) || !row.Till || row.Till == CountedAlready) continue;
        if (IsCashOfAnother(row, payer)) batch.AddDeposit(row.Till, static_cast<int32_t>(row.Amount));
        tills.push_back(std::exchange(row.Till, CountedAlready));
    }
    if (tills.empty() || bill.Training) return std::vector<uint8_t>();
    if (!CommitMoney(batch, ~MarkOf(bill), payer) || !Track_Save(bill.Kind, bill.Number, bill)) return std::nullopt;
    return tills;
}

std::optional<std::vector<uint8_t>> Statistics_BookGivenBack(const TrackRecord& before, const TrackRecord& now,
                                                             uint8_t giver) {
    std::map<uint8_t, int32_t> gone;
    for (const auto& [bill, sign] : {std::pair(&before, 1), std::pair(&now, -1)})
        for (const TrackRow& row : Rows(*bill))
            if (IsCashOfAnother(row, giver) && row.Till != CountedAlready)
                gone[row.Till] += sign * static_cast<int32_t>(row.Amount);
    StatBatch batch;
    std::vector<uint8_t> tills;
    const bool isSettled = now.RowCount == 0 && BookSettledAlone(batch, before);
    for (const auto& [till, amount] : gone) {
        if (amount <= 0) continue;
        batch.AddDeposit(till, amount);
        batch.AddDeposit(giver, -amount);
        tills.push_back(till);
    }
    if ((tills.empty() && !isSettled) || before.Training) return std::vector<uint8_t>();
    tills.push_back(giver);
    // The guest may have paid the same once more since: what was taken back tells.
    const uint32_t marks[] = {MarkOf(before), MarkOf(now), Crc32_Compute(BytesOf(before.VoidAmounts))};
    return CommitMoney(batch, Crc32_Compute(BytesOf(marks)) | 1, giver) ? std::optional(tills) : std::nullopt;
}

bool Statistics_ChangePayments(const TrackRecord& before, const TrackRecord& after, uint32_t mark) {
    if (IsLeftOut(after)) return true;
    StatBatch batch;
    for (TrackRecord bill : {before, after}) {
        bill.CloseStamp = 0; // no number is used, and an old one must not become the last
        batch.Negate();
        const SettlementTotals totals = Settlement_Of(bill);
        BookClosing(batch, bill);
        BookTenders(batch, bill, totals);
        BookDrawer(batch, bill, totals, bill.EntryTerminal);
        BookSettlement(batch, bill, totals, {});
    }
    return batch.Commit(CSetupList::Of(after.Training), after.EntryTerminal, mark);
}
