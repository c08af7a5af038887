#include "sale/promotions/Promotions.h"

#include "bill/DrinkCards.h"
#include "bill/KitchenSplit.h"
#include "bill/TrackTotals.h"
#include "bill/VoidLog.h"
#include "core/Money.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/RowMarks.h"
#include "data/bill/Rows.h"
#include "data/system/SystemData.h"
#include "sale/promotions/HintDialog.h"
#include "sale/promotions/PromotionEngine.h"
#include "sale/screen/KeyMessages.h"
#include "sale/screen/SaleMessages.h"

#include <map>
#include <set>

namespace {

struct {
    TrackRecord Entered, Promoted;
} LastRun, LastTold; // told: at the counter, where it isn't on the bill yet

bool HasSameRows(const TrackRecord& a, const TrackRecord& b) {
    return a.Kind == b.Kind && a.Number == b.Number && a.RowCount == b.RowCount && a.SavedRowCount == b.SavedRowCount &&
           memcmp(a.Row, b.Row, a.RowCount * sizeof(TrackRow)) == 0;
}

void TakeRows(TrackRecord& bill, const TrackRecord& from) {
    SetRows(bill, Rows(from));
    bill.SavedRowCount = from.SavedRowCount;
    bill.MarkedCount = from.MarkedCount;
    Track_Recompute(bill);
}

// What is taken off the whole bill can't be more than was left of it by discounts.
void LimitTotals(TrackRecord& bill) {
    for (int i = bill.RowCount - 1; i >= 0 && bill.RunningTotal < 0; --i) {
        TrackRow& row = bill.Row[i];
        if (!Is(row, RowType::Promotion) || row.Promo != PromoKind::Total || row.Item >= BillItem::First) continue;
        row.Amount -= std::min<int32_t>(row.Amount, -bill.RunningTotal);
        Track_Recompute(bill);
    }
}

void TakeBack(TrackRecord& bill) {
    Promotions_KeepEnded(bill);
    Track_DropPromotionRows(bill);
    Track_Recompute(bill); // discounts on what has its price back
}

constexpr int MostPromoted = RowRoom - 4; // the rest is for service, rounding and a payment

// On a long bill equal lines become one, when there is no room for what each of them earns.
template<class F> std::optional<PromotionRuleList> GiveFolding(TrackRecord& bill, F evaluate, bool mayFold = true) {
    PromotionEngine engine(bill);
    evaluate(engine);
    if (engine.Apply(bill, mayFold ? JoinedRows : MostPromoted)) return std::move(engine.Offers);
    if (!mayFold) return std::nullopt;
    Track_FoldEqualLines(bill);
    return GiveFolding(bill, evaluate, false);
}

std::optional<PromotionRuleList> Give(TrackRecord& bill) { // nothing: no room, all costs its full price
    TakeBack(bill);
    auto offers = GiveFolding(bill, [](PromotionEngine& engine) { engine.EvaluateAuto(); });
    if (bill.SeatFilter) Promotions_Keep(bill); // each guest takes his own along when he has paid
    Track_Recompute(bill);
    LimitTotals(bill);
    return offers;
}

std::optional<PromotionRuleList> Reckon(TrackRecord& bill) {
    if (bill.PaysByParts || bill.KeepBill) return PromotionRuleList(); // the guest has it on paper what he owes
    Promotions_Lift(bill);
    const TrackRecord entered = bill;
    auto offers = Give(bill);
    if (bill.ServiceMode < BillOffer::Whole) Track_RenewCardCharge(bill); // or the next key would find another bill
    LastRun = {entered, bill};
    return offers;
}

void TakeOffNewPieces(TrackRow& line) {
    const int told = line.OnPreBill ? std::max(line.Quantity - line.NewPieces, 0) : 0;
    line.Amount = RowAmount(Amount_DivRound(int64_t{line.Amount} * told, std::max<int32_t>(line.Quantity, 1)));
    line.Quantity = static_cast<uint16_t>(told);
}

TrackRecord LinesOfPreBill(TrackRecord bill) {
    bool wasTold = true;
    DropRows(bill, [&](TrackRow& row) {
        if (LineRows(row)) TakeOffNewPieces(row);
        if (!AttachedRows(row)) wasTold = !LineRows(row) || row.Quantity != 0;
        return !wasTold;
    });
    Track_Recompute(bill);
    return bill;
}

int64_t TakenOffItem(const TrackRecord& bill, int item) {
    int64_t taken = 0;
    for (const TrackRow& row : Rows(bill).first(EndOfRun(bill, item, AttachedRows)).subspan(item + 1))
        if (SubtractingRows(row)) taken += row.Amount;
    return taken;
}

struct WorthOfGroup {
    int64_t TakenOff = 0;
    std::set<std::pair<uint16_t, int32_t>> Prices; // of its items: taken away, they cost something else
    bool operator==(const WorthOfGroup&) const = default;
};

std::map<uint8_t, WorthOfGroup> WorthOfGroups(const TrackRecord& bill) {
    std::map<uint8_t, WorthOfGroup> worth;
    for (int i = 0; i < bill.RowCount; i++) {
        const TrackRow& row = bill.Row[i];
        if (!LineRows(row) || !row.UsedByGroup) continue;
        worth[row.UsedByGroup].TakenOff += TakenOffItem(bill, i);
        worth[row.UsedByGroup].Prices.emplace(row.Item, UnitAmount(row));
    }
    return worth;
}

// Nobody can tell which of three beers has gone back: the odd one takes its place beside the other of the pair.
void TakeOthersLikeLost(TrackRecord& bill, const LostPromotion& lost) {
    const auto isLeft = [&](const TrackRow& row) { return LineRows(row) && row.UsedByGroup == lost.Group; };
    if (!lost.Pieces || !AnyRow(bill, isLeft)) return;
    for (TrackRow& row : Rows(bill))
        if (LineRows(row) && !row.UsedByGroup && !row.Locked && row.InPromoHour && lost.Pieces->contains(row.Item))
            row.UsedByGroup = lost.Group;
}

bool HasNoRule(const TrackRow& row) {
    return Row_IsOfPromotion(row) && std::ranges::count(*PromotionRules(), row.Item, &PromotionRule::Number) == 0;
}

bool IsForMembers(const TrackRow& row, uint8_t level) { // and not for those of this level
    CPromotionCursor promotion;
    return Row_IsOfPromotion(row) && row.Promo != PromoKind::Points && promotion.Read(row.Item) &&
           promotion.Record.CardLevel > level;
}

// What the guest earns with others is his: they are taken back here.
int32_t SavedOnPreBill(TrackRecord bill) {
    for (TrackRow& row : Rows(bill)) row.Marked = LineRows(row) && (!row.OnPreBill || row.NewPieces);
    const auto lost = Promotions_FreeMarked(bill);
    bill = LinesOfPreBill(bill);
    Promotions_GiveAgain(bill, lost);
    Give(bill);
    return Promotions_Saved(bill);
}

// More than stood on the pre-bill.
void TellSavings(TrackRecord& bill, const TrackRecord& given) {
    const int32_t taken = Promotions_SavedOnTold(given); // nothing since, if the pre-bill still holds
    const int64_t lost = int64_t{std::min(taken, SavedOnPreBill(given))} - bill.PreBillSavings;
    if (lost <= 0) return;
    Track_CountVoided(bill, 1, Track_WithService(bill, static_cast<int32_t>(lost)));
    bill.PreBillSavings += lost; // he may ask again
}

// What this hour gives all the same may grow with what is added.
void LeaveOpen(TrackRecord& kept, TrackRecord anew) {
    if (Promotions_CountEnded(anew) || !Give(anew)) return;
    if (anew.RunningTotal == kept.RunningTotal && anew.SecondTotal == kept.SecondTotal) kept = anew;
}

} // namespace

bool Promotions_RunAutomatic(Sale& sale, bool pays) {
    const auto offers = Reckon(sale.Bill);
    if (!offers) return Refuse(sale, SaleSays::BillFull) || !pays; // paid in parts, it has room
    return offers->empty() || PromotionHintDialog_Run(*offers);
}

bool Promotions_Reckon(TrackRecord& bill) { return Reckon(bill).has_value(); }

bool Promotions_AreShownAtOnce(const TrackRecord& bill) { return IsTableBill(bill) || SystemData.PendingTable; }

bool Promotions_GiveUnseen(TrackRecord& bill) { return bill.PaysByParts || bill.KeepBill || Give(bill).has_value(); }

// An order may have been paid by the offer of last week.
void Promotions_KeepChanged(TrackRecord& bill) {
    if (!Promotions_AreGiven(bill)) return;
    TrackRecord anew = bill;
    if (Promotions_GiveUnseen(anew) && Promotions_Saved(anew) < Promotions_Saved(bill)) Promotions_KeepPrices(bill);
}

bool Promotions_KeepTold(TrackRecord& bill) {
    const bool isTold = LastTold.Entered.RowCount && HasSameRows(bill, LastTold.Entered);
    if (!isTold || Promotions_CountEnded(LastTold.Promoted) == 0) return false;
    TakeRows(bill, LastTold.Promoted);
    return true;
}

// His promotions become lines with the subtotal or the money, but he counts his coins by what he is told before.
void Promotions_TellAtCounter(TrackRecord& bill) {
    if (Promotions_KeepTold(bill)) return;
    LastTold.Entered.RowCount = 0;
    if (bill.RowCount == 0 || bill.PaidTotal || Promotions_AreGiven(bill) || PromotionRules()->empty()) return;
    TrackRecord given = bill;
    if (!Promotions_GiveUnseen(given)) return;
    if (given.ServiceMode < BillOffer::Whole) Track_RenewCardCharge(given);
    LastTold = {bill, given};
    bill = given;
}

int32_t Promotions_SavedOnTold(const TrackRecord& bill) { return Promotions_Saved(LinesOfPreBill(bill)); }

void Promotions_TellLost(TrackRecord& bill, bool isPaid) {
    if (!bill.Provisional || bill.PaysByParts) return;
    if (isPaid) Track_TellLateDiscounts(bill); // until then their line may go, which is told at its full price
    TellSavings(bill, bill);
}

void Promotions_FollowPreBill(TrackRecord& bill) {
    if (TrackRecord given = bill; bill.PaidTotal == 0 && Promotions_GiveUnseen(given)) bill = given;
    if (bill.ServiceMode >= BillOffer::Whole) return;
    Promotions_TellLost(bill, false);
    Track_SettleDrinkCards(bill);
}

void Promotions_GivePoints(TrackRecord& bill) {
    if (bill.PaysByParts) return;
    const TrackRecord before = bill;
    Promotions_KeepPrices(bill);
    TakeBack(bill);
    PromotionEngine engine(bill);
    engine.EvaluateAuto(PromotionEngine::Gifts::Points);
    engine.Apply(bill);
    Promotions_KeepNoMoreThan(bill, before); // the next card may give other prices
    Track_Recompute(bill);
}

bool Promotions_TellsOffersForMembers(const TrackRecord& bill, uint8_t level) {
    return AnyRow(bill, [=](const TrackRow& row) { return IsForMembers(row, level); });
}

bool Promotions_HasOffersForMembers(TrackRecord bill) { return Give(bill) && Promotions_TellsOffersForMembers(bill); }

bool Promotions_EarnsOffersForMembers(const TrackRecord& bill) {
    return !bill.PaysByParts && !Promotions_TellsOffersForMembers(bill) && Promotions_HasOffersForMembers(bill);
}

void Promotions_KeepPaid(TrackRecord& bill) {
    const TrackRecord before = bill;
    Promotions_KeepPrices(bill);
    Promotions_GivePoints(bill);
    LeaveOpen(bill, before);
}

void Promotions_Divide(TrackRecord& part, TrackRecord& rest) {
    const TrackRecord before = rest;
    Promotions_KeepApart(part, rest); // what they were given for is no longer all there
    for (TrackRecord* bill : {&part, &rest}) Promotions_GivePoints(*bill); // to each guest for what he pays
    if (!rest.KeepBill && !rest.PaysByParts) LeaveOpen(rest, before);
}

// Unless an hour is over since: nobody could give again what the guest has had within it.
void Promotions_Lift(TrackRecord& bill) {
    const bool isLast = LastRun.Promoted.RowCount && HasSameRows(bill, LastRun.Promoted);
    if (isLast && Promotions_CountEnded(bill) <= Promotions_CountEnded(LastRun.Entered))
        TakeRows(bill, LastRun.Entered);
    LastRun.Promoted.RowCount = 0;
}

void Promotions_TakeSubtotal(const TrackRecord& bill) {
    TrackRecord told = bill;
    const int last = bill.RowCount - 1;
    EndRows(told, last);
    if (!HasSameRows(told, LastRun.Promoted)) return;
    for (TrackRecord* run : {&LastRun.Entered, &LastRun.Promoted}) {
        run->Row[run->RowCount] = bill.Row[last];
        EndRows(*run, run->RowCount + 1);
    }
}

void Promotions_TakeBack(TrackRecord& bill) {
    Promotions_Lift(bill);
    TakeBack(bill);
}

void Promotions_GiveAgain(TrackRecord& bill, const std::vector<LostPromotion>& lost) {
    for (const LostPromotion& one : lost) {
        TakeOthersLikeLost(bill, one);
        PromotionEngine engine(bill, one.Group, one.Pieces);
        engine.EvaluateKey(one.Number);
        engine.Apply(bill);
        for (TrackRow& row : Rows(bill))
            if (LineRows(row) && row.UsedByGroup == one.Group) row.UsedByGroup = 0; // they earn nothing any more
    }
    if (lost.empty()) return;
    Track_Recompute(bill);
    LimitTotals(bill);
}

void Promotions_GiveAnew(TrackRecord& bill, const std::vector<uint8_t>& groups) {
    for (TrackRow& row : Rows(bill)) row.Marked = row.UsedByGroup && std::ranges::count(groups, row.UsedByGroup);
    const auto lost = Promotions_FreeMarked(bill);
    Track_ClearMarks(bill);
    Promotions_GiveAgain(bill, lost);
}

void Promotions_FollowDiscounts(TrackRecord& bill, const TrackRecord& before) {
    std::vector<uint8_t> changed;
    const auto was = WorthOfGroups(before);
    for (const auto& [group, worth] : WorthOfGroups(bill))
        if (was.contains(group) && was.at(group) != worth) changed.push_back(group);
    if (changed.empty() || AnyRow(bill, HasNoRule)) return; // else he would lose what nobody can give him again
    Promotions_GiveAnew(bill, changed);
    Reckon(bill); // those of this hour
}

bool Promotions_RunChosen(TrackRecord& bill, uint16_t promotion) {
    const TrackRecord before = bill;
    Promotions_TakeBack(bill);
    if (!GiveFolding(bill, [&](PromotionEngine& engine) { engine.EvaluateKey(promotion); })) {
        bill = before;
        return false;
    }
    Track_Recompute(bill);
    LimitTotals(bill);
    bill.KeepBill = 0; // the guest owes something else now, and gets those of this hour again
    // In the name of who chose it: others may close the bill, or nobody.
    if (TrackRecord given = bill; bill.Provisional && !bill.PaysByParts && Give(given)) TellSavings(bill, given);
    return true;
}
