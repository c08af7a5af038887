#include "bill/BillJoin.h"

#include "bill/DrinkCards.h"
#include "bill/KindCharge.h"
#include "bill/KitchenSplit.h"
#include "bill/PortionMasks.h"
#include "bill/RowOrder.h"
#include "bill/TrackTotals.h"
#include "bill/VoidLog.h"
#include "data/bill/Courses.h"
#include "data/bill/RowSearch.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "data/promotions/GivenPromotions.h"
#include "data/records/Cards.h"
#include "data/records/Discounts.h"
#include "data/system/SetupRecord.h"

#include <bit>
#include <numeric>

namespace {

// A discount on the whole bill was meant for that bill, not for the joined one, where all pay for service once.
void DropBillRows(TrackRecord& bill, const TrackRecord& target) {
    const bool isCharged = AnyRow(target, Row_IsKindCharge);
    DropRows(bill, [&](const TrackRow& row) {
        return IsFidelityDiscount(row) || (Row_IsKindCharge(row) && (isCharged || Row_BillSign(row) < 0));
    });
}

// Below the other bill's rows a percentage on a subtotal would be taken of them, too.
void FixSubtotalPercentages(TrackRecord& bill) {
    for (int subtotal = FindRow(bill, RowTypes{RowType::Subtotal}); subtotal >= 0;
         subtotal = FindRow(bill, RowTypes{RowType::Subtotal}, subtotal + 1)) {
        for (int i = subtotal + 1; i < bill.RowCount && AdjustmentRows(bill.Row[i]); ++i)
            Row_FixPercentage(bill.Row[i]);
    }
}

// What is taken off the whole bill, as for a regular, is now for what stands above it.
void EndBillPercentages(TrackRecord& bill) {
    for (int i = 1; i < bill.RowCount; ++i) {
        TrackRow &row = bill.Row[i], &before = bill.Row[i - 1];
        if (!Is(row, RowType::Promotion) || row.Item != BillItem::PercentDiscount) continue;
        row.Type = RowType::PercentDiscount;
        row.Item = PromotionDiscount;
        row.Extra = 0;
        row.OnPreBill = 1; // no waiter gives it now
        if (Is(before, RowType::Subtotal))
            before.Item = before.Extra = 0;
        else
            Row_FixPercentage(row);
    }
}

bool IsForRegular(const TrackRow& row) { return Is(row, RowType::PercentDiscount) && row.Item == PromotionDiscount; }

// Guests without a pre-bill got their discounts in time, also when others bring theirs. Of an older version's pre-bill
// nobody knows better.
void KeepEarlierDiscounts(TrackRecord& bill, const TrackRecord& other) {
    if (bill.Provisional ? bill.MarksDiscounts : !other.Provisional) return;
    for (TrackRow& row : Rows(bill)) row.OnPreBill |= DiscountRows(row);
}

// What a regular gets on his whole bill. It is no more for all of it since somebody else joined him.
uint16_t RegularPercentage(const TrackRecord& bill) {
    const int own = FindRow(bill, [](const TrackRow& row) {
        return Is(row, RowType::Promotion) && row.Item == BillItem::PercentDiscount && row.Extra == RowMark::Customer;
    });
    return own < 0 ? uint16_t{0} : bill.Row[own].Quantity;
}

// Each guest keeps what he was given. Regulars who get the same have it on the joined bill, and so has one with both.
void SettleBillPercentages(TrackRecord& target, TrackRecord& source) {
    const uint16_t percentage = RegularPercentage(target);
    if (percentage && percentage == RegularPercentage(source)) {
        DropRows(source, [](const TrackRow& row) {
            return RowTypes{RowType::Subtotal, RowType::Promotion}(row) && row.Extra == RowMark::Customer;
        });
    } else {
        EndBillPercentages(target);
        EndBillPercentages(source);
    }
}

// Covers of both tables are one row at the top, and what offers take off all goes to the end: a percentage on a
// subtotal of the bill would be of other rows than before.
bool ChangesSubtotals(const TrackRecord& bill, const TrackRecord& other) {
    const auto goesToEnd = [](const TrackRow& row) {
        return Is(row, RowType::Promotion) && row.Promo == PromoKind::Total;
    };
    const auto goesToTop = [](const TrackRow& row) { return Is(row, RowType::Covers) && row.Amount; };
    return AnyRow(bill, goesToEnd) || AnyRow(other, goesToTop);
}

// A row of which every part of a split bill has its share.
bool IsShared(const TrackRow& row) { return row.ExtraSelection != 0; }

// Each part has got some of the menus, and the parts of all.
bool IsDealt(const TrackRow& row) { return Is(row, RowType::ComboMenu) && std::popcount(+row.Parts) > row.Quantity; }

// The row that was one with a row of another part before the split.
int FindTwin(const TrackRecord& bill, const TrackRow& row) {
    return FindRow(bill, [&](const TrackRow& own) {
        if (own.Type != row.Type || own.Item != row.Item) return false;
        if (IsShared(row)) return own.ExtraSelection == row.ExtraSelection;
        if (Is(row, RowType::Covers)) return own.SecondTotal == row.SecondTotal; // some may have been given away
        return IsDealt(own) && IsDealt(row) && own.LinkGroup == row.LinkGroup;
    });
}

std::span<TrackRow> RowsBehind(TrackRecord& bill, int head) {
    return {bill.Row + head + 1, bill.Row + EndOfRun(bill, head, Row_IsOfLine)};
}

bool IsLike(const TrackRow& a, const TrackRow& b) {
    return a.Type == b.Type && a.Item == b.Item && a.Quantity == b.Quantity && a.ExtraSelection == b.ExtraSelection;
}

// What only one guest was given on rows that he shares would be taken of the others' shares, too.
void FixOwnPercentages(TrackRecord& bill, TrackRecord other) {
    for (int i = 0; i < bill.RowCount; ++i) {
        const TrackRow& head = bill.Row[i];
        const int twin = FindTwin(other, head);
        if (AttachedRows(head) || (twin < 0 && LineRows(head))) continue;
        if (twin < 0 || !std::ranges::equal(RowsBehind(bill, i), RowsBehind(other, twin), IsLike))
            std::ranges::for_each(RowsBehind(bill, i), Row_FixPercentage);
    }
}

void AddShare(TrackRow& to, const TrackRow& share) {
    constexpr RowTypes counted = LineRows + RowTypes{RowType::Covers, RowType::DayMenu};
    constexpr RowTypes fixed =
        CondimentRows + RowTypes{RowType::FixedDiscount, RowType::FixedSurcharge, RowType::ItemSurcharge,
                                 RowType::ItemDiscount, RowType::Promotion};
    if (counted(to)) Row_JoinNewPieces(to, share), to.Quantity += share.Quantity;
    if ((counted + fixed)(to)) to.Amount += share.Amount;
    if (counted(to) && IsShared(to)) to.MoreShares += share.MoreShares + 1;
    AddSumInExtra(to, share);
}

void AddShares(TrackRecord& target, TrackRecord& part) {
    constexpr RowTypes changes = AdjustmentRows + CondimentRows + ModifierRows;
    int head = -1; // of the rows in the target to which those that come now belong
    DropRows(part, [&](const TrackRow& row) {
        const int twin = FindTwin(target, row);
        if (twin >= 0) AddShare(target.Row[twin], row);
        if (!AttachedRows(row)) head = twin;
        if (twin >= 0 || head < 0 || !changes(row)) return twin >= 0;
        for (TrackRow& own : RowsBehind(target, head))
            if (IsLike(own, row)) return AddShare(own, row), true;
        return InsertRows(target, EndOfRun(target, head, AttachedRows), {&row, 1}, JoinedRows);
    });
}

void RenumberNewSetMenus(const TrackRecord& target, TrackRecord& part) {
    uint32_t next = std::max(Track_HighestMenuNumber(target), Track_HighestMenuNumber(part)) + 1;
    for (const TrackRow& menu : Rows(part)) {
        const uint32_t number = MenuNumber(menu);
        const auto isOfMenu = [&](const TrackRow& row) { return MenuNumber(row) == number; };
        if (!Is(menu, RowType::Menu) || number == 0 || !AnyRow(target, isOfMenu)) continue;
        for (TrackRow& row : Rows(part))
            if (isOfMenu(row)) row.Sequence += next - number;
        ++next;
    }
}

// Menus that were added after the split may have taken a number that the target gave to another menu.
bool RenumberNewMenus(const TrackRecord& target, TrackRecord& part) {
    RenumberNewSetMenus(target, part);
    int next = std::max(Track_HighestLink(target), Track_HighestLink(part)) + 1;
    for (const TrackRow& menu : Rows(part)) {
        const uint8_t group = menu.LinkGroup;
        const auto inGroup = [&](const TrackRow& row) { return row.LinkGroup == group; };
        if (!Is(menu, RowType::ComboMenu) || !AnyRow(target, inGroup)) continue;
        if (next > 255) return false;
        for (TrackRow& row : Rows(part)) {
            if (inGroup(row)) row.LinkGroup = static_cast<uint8_t>(next);
        }
        ++next;
    }
    return true;
}

// Each row goes above the shared subtotal that stood below it.
bool PlaceRows(TrackRecord& target, const TrackRecord& part) {
    for (const TrackRow& row : Rows(part)) {
        const int below = FindRow(target, [&](const TrackRow& own) {
            return Is(own, RowType::Subtotal) && IsShared(own) && own.ExtraSelection == row.WorkIndex;
        });
        if (!InsertRows(target, below >= 0 ? below : target.RowCount, {&row, 1}, JoinedRows)) return false;
    }
    return true;
}

// What each table is charged counts once for those who pay together. A part that has ordered has a row of its own.
void DropSecondCharge(TrackRecord& bill) {
    std::set<uint16_t> charged;
    DropRows(bill, [&](const TrackRow& row) {
        return Row_IsKindCharge(row) && !charged.insert(uint16_t{row.Quantity}).second;
    });
}

} // namespace

void Row_FixPercentage(TrackRow& row) {
    const bool isDiscount = Is(row, RowType::PercentDiscount);
    if (!isDiscount && !Is(row, RowType::PercentSurcharge)) return;
    row.Type = isDiscount ? RowType::FixedDiscount : RowType::FixedSurcharge;
    row.Quantity = std::min<uint16_t>(row.Quantity, 1);
}

// Of a bill that was given away whole.
static uint16_t GiverOf(const TrackRecord& bill) {
    return bill.SecondTotalSlot < WaiterRoom ? +bill.WaiterSlots[bill.SecondTotalSlot] : 0;
}

bool BillJoin::MapWaiterSlots() {
    if (Target.ServiceMode != Source.ServiceMode || GiverOf(Target) != GiverOf(Source))
        for (TrackRecord* bill : {&Target, &Source}) Track_NameGiver(*bill);
    std::array<uint8_t, 8> places; // rows have three bits for seven places
    std::iota(places.begin(), places.end(), uint8_t{0});
    for (int from = 0; from < WaiterRoom && Source.WaiterSlots[from] != 0; ++from) {
        const auto to = Track_SlotFor(Target, Source.WaiterSlots[from]);
        if (!to) return false;
        Track_CountVoided(Target, *to, Source.VoidQuantities[from], Source.VoidAmounts[from]);
        places[from] = *to;
    }
    const bool byOwner = Setup().ReportToOwner & 1; // orders count for the owner of the bill
    for (TrackRow& row : Rows(Source)) row.WaiterSlot = byOwner && !Row_NamesGiver(row) ? 0 : places[row.WaiterSlot];
    return true;
}

bool BillJoin::AppendTexts() {
    Track_CompactInfoTexts(Source); // its rows may be only a part of a bill
    if (Target.ExtraRecordCount + Source.ExtraRecordCount > TextRoom) return false;
    std::copy_n(Source.Texts, Source.ExtraRecordCount, Target.Texts + Target.ExtraRecordCount);
    for (TrackRow& row : Rows(Source)) {
        if (Is(row, RowType::Info)) row.Item += Target.ExtraRecordCount;
    }
    Target.ExtraRecordCount += Source.ExtraRecordCount;
    return true;
}

bool BillJoin::AppendLogs() {
    if (Target.EventCount + Source.EventCount > EventRoom || Target.VoidCount + Source.VoidCount > VoidRoom)
        return false;
    std::copy_n(Source.Events, Source.EventCount, Target.Events + Target.EventCount);
    std::copy_n(Source.Voids, Source.VoidCount, Target.Voids + Target.VoidCount);
    const uint8_t first = Target.EventCount;
    Target.EventCount += Source.EventCount;
    Target.VoidCount += Source.VoidCount;
    Track_KeepTextsOfEvents(Target, Source.Texts, first);
    return true;
}

bool BillJoin::ShiftMenus() {
    const int shift = Track_HighestLink(Target);
    if (shift + Track_HighestLink(Source) >= 255) return false;
    const uint32_t highest = Track_HighestMenuNumber(Target);
    for (TrackRow& row : Rows(Source)) {
        if (MenuNumber(row)) row.Sequence += highest;
        if (row.LinkGroup) row.LinkGroup += shift;
    }
    Promotions_RenumberGroups(Source, Target);
    return true;
}

// Those that were given away cost nothing at the other table either, and the others are still paid.
bool BillJoin::JoinCovers() {
    if (Track_FindCovers(Source) >= 0 && Target.Covers + Source.Covers > MostCovers) return false;
    for (int from = Track_FindCovers(Source); from >= 0; from = Track_FindCovers(Source)) {
        const TrackRow covers = Source.Row[from];
        const int to = FindRow(Target, [&](const TrackRow& row) {
            const bool hasSameGiver = !covers.SecondTotal || row.WaiterSlot == covers.WaiterSlot;
            return Is(row, RowType::Covers) && row.SecondTotal == covers.SecondTotal && hasSameGiver;
        });
        DropRow(Source, from);
        if (to < 0) {
            const int behindPaid = covers.SecondTotal ? Track_FindCovers(Target) + 1 : 0;
            if (!InsertRows(Target, behindPaid, {&covers, 1}, JoinedRows)) return false;
        } else {
            Target.Row[to].Quantity += covers.Quantity;
            Target.Row[to].Amount += covers.Amount;
        }
    }
    return true;
}

bool BillJoin::AddRows(bool atTop) {
    Target.MarkedCount += Source.MarkedCount;
    const int behindCovers = FindRowBack(Target, RowTypes{RowType::Covers}) + 1;
    return InsertRows(Target, atTop ? behindCovers : Target.RowCount, Rows(Source), JoinedRows);
}

void BillJoin::JoinHeader() {
    Target.KeepBill |= Source.KeepBill;
    Target.Provisional |= Source.Provisional; // these guests know what they owe
    Target.MarksDiscounts = Target.Provisional;
    Target.PreBillSavings += Source.PreBillSavings;
    Target.EndOfMeal |= Source.EndOfMeal;
    Target.OrderDue |= Source.OrderDue;
    Target.Ordered |= Source.Ordered;
    Target.HasStockItems |= Source.HasStockItems;
    Target.HasCardPayment |= Source.HasCardPayment;
    Target.PrintedMask |= Source.PrintedMask; // all of them hear where their guests sit now
    if (Target.ServiceMode != Source.ServiceMode) Target.ServiceMode = BillOffer::Rows;
    if (Target.ServiceMode == BillOffer::Rows) Track_SetServiceMode(Target); // both may have been given away whole
    CCardCursor card;
    card.Read(Source.PromotionCard);
    const bool isOfOther = Target.Customer && card.IsOfOther(Target.Customer);
    if (Target.PromotionCard == 0 && !isOfOther) { // its discount was for the other bill; it is offered anew
        Target.PromotionCard = Source.PromotionCard;
        Target.CardPoints = Source.CardPoints;
    }
    Target.State = BillState::Recalled;
    Target.Changed = 1;
    Target.ShortSignature[0] = 0; // no note tells of it yet
    Target.NextLinkGroup = static_cast<uint8_t>(Track_HighestLink(Target) + 1);
}

// The guests of a bill sit down at joined tables that have ordered nothing yet.
static TrackRecord TakePlaceOf(const TrackRecord& target, const TrackRecord& source) {
    TrackRecord bill = source;
    bill.Kind = target.Kind;
    bill.Number = target.Number;
    bill.Owner = target.Owner;
    bill.State = BillState::Recalled;
    bill.Changed = 1;
    bill.ShortSignature[0] = 0; // no note tells yet where it is
    return bill;
}

static int32_t ChargedForService(TrackRecord bill) {
    int32_t sum = 0;
    for (const TrackRow& row : Rows(bill))
        if (!row.SecondTotal) sum += Row_Service(row);
    return sum;
}

// Guests who pay together pay for service once, and drink up each other's cards. But what stood on a note may have been
// paid.
static void TellJoined(TrackRecord& joined, const TrackRecord& target, const TrackRecord& source,
                       int32_t (*charge)(TrackRecord)) {
    int32_t lost = 0;
    for (const TrackRecord* bill : {&target, &source})
        if (bill->Provisional) lost += charge(*bill);
    if (lost > 0) lost -= charge(joined);
    if (lost <= 0 || source.CurrentOperator == 0) return;
    const auto slot = Track_SlotFor(joined, source.CurrentOperator);
    Track_CountVoided(joined, slot.value_or(WaiterRoom - 1), 0, lost);
}

bool Track_Merge(TrackRecord& target, const TrackRecord& source) {
    if (target.PaidTotal != 0 || source.PaidTotal != 0 || target.PaysByParts || source.PaysByParts) return false;
    if (target.Owner && target.RowCount == 0 && target.EventCount == 0) {
        target = TakePlaceOf(target, source);
        return true;
    }
    TrackRecord joined = target, other = source;
    KeepEarlierDiscounts(joined, source);
    KeepEarlierDiscounts(other, target);
    DropBillRows(other, joined);
    SettleBillPercentages(joined, other);
    // A regular who joins others goes above them, if he can: his percentage is of his dishes alone, whatever he gives
    // back.
    const bool isTopFree = !AnyRow(joined, RowTypes{RowType::Subtotal}) && !ChangesSubtotals(other, joined);
    const bool atTop = isTopFree && AnyRow(other, IsForRegular);
    if (!atTop) FixSubtotalPercentages(other);
    if (ChangesSubtotals(joined, other)) FixSubtotalPercentages(joined);
    if (AnyRow(joined, Row_IsForCards)) DropRows(other, Row_IsForCards); // one charge for all
    Track_ExpandCalledCourses(joined);
    Track_ExpandCalledCourses(other);
    if (!Track_Append(joined, other, atTop)) return false;
    joined.KeepBill = target.KeepBill && source.KeepBill; // else they order more than they have on paper
    Track_GroupRowsByCourse(joined);
    Track_FoldCalledCourses(joined);
    Track_Recompute(joined);
    for (const auto charge : {ChargedForService, DrinkCards_Charge}) TellJoined(joined, target, source, charge);
    Track_RenewCardCharge(joined);
    target = joined;
    return true;
}

bool Track_Append(TrackRecord& target, const TrackRecord& source, bool atTop) {
    BillJoin join(target, source);
    if (target.RowCount + source.RowCount > JoinedRows) return false;
    if (!join.MapWaiterSlots() || !join.AppendTexts() || !join.AppendLogs() || !join.ShiftMenus()) return false;
    if (!join.JoinCovers() || !join.AddRows(atTop)) return false;
    join.JoinHeader();
    Track_Recompute(join.Target);
    target = join.Target;
    return true;
}

bool Track_MergeSplitPart(TrackRecord& target, const TrackRecord& part) {
    BillJoin join(target, part);
    KeepEarlierDiscounts(join.Target, part);
    KeepEarlierDiscounts(join.Source, target);
    if (target.Customer || part.Customer) SettleBillPercentages(join.Target, join.Source);
    FixOwnPercentages(join.Target, part);
    FixOwnPercentages(join.Source, target);
    if (!join.MapWaiterSlots()) return false;

    uint8_t subtotal = 0;
    for (int i = join.Source.RowCount - 1; i >= 0; --i) {
        TrackRow& row = join.Source.Row[i];
        if (Is(row, RowType::Subtotal) && IsShared(row)) subtotal = row.ExtraSelection;
        row.WorkIndex = subtotal;
    }
    AddShares(join.Target, join.Source);
    if (!join.AppendTexts() || !join.AppendLogs() || !RenumberNewMenus(join.Target, join.Source)) return false;
    if (!PlaceRows(join.Target, join.Source)) return false;

    join.JoinHeader();
    Track_FoldEqualLines(join.Target);
    DropSecondCharge(join.Target);
    Track_Recompute(join.Target);
    if (join.Target.Covers > MostCovers) return false;
    target = join.Target;
    return true;
}
