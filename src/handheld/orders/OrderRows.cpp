/*
 * Turns a bill into the order that a handheld shows, finds out which rows of the bill the rows of
 * an order stand for, and cuts pieces off a line. RunsOf divides the bill into heads with the rows
 * that go with them, and ShownRows leaves out what a terminal can't see; both the way out and the
 * matching on the way back build on these two. An order is sent without row numbers of the bill,
 * so MatchRows has to find them by type, number and likeness. Nothing is kept between calls, and
 * CutPieces alone changes the rows it is given.
 */
#include "handheld/orders/OrderRows.h"

#include "bill/DrinkCards.h"
#include "bill/ItemPrices.h"
#include "bill/KindCharge.h"
#include "core/Money.h"
#include "data/bill/Rows.h"

#include <cstring>

namespace {

constexpr RowTypes Following = CondimentRows + ModifierRows + RowTypes{RowType::Info, RowType::Instruction};
// Course rows are not among these: each row of the order carries the number of its course instead.
constexpr RowTypes Carried = Following + RowTypes{RowType::Item, RowType::Payment,   RowType::Covers,
                                                  RowType::Menu, RowType::ComboMenu, RowType::OpenCombo};

HxuOrderRow OrderRowOf(const TrackRow& row, uint8_t course) {
    HxuOrderRow shown{};
    shown.Type = row.Type;
    shown.Index = row.Item;
    shown.Quantity = row.Quantity;
    shown.Seat = row.Seat;
    shown.LastCourse = row.LastCourse;
    shown.Amount = row.Amount;
    shown.Weighed = row.Weighed;
    shown.PriceMissing = row.PriceMissing;
    shown.NoZeroPrice = row.NoZeroPrice;
    shown.CreditMode = row.CreditMode;
    shown.MenuPosition = row.MenuPosition;
    shown.PriceLevel = row.VatCode;
    shown.SecondTotal = row.SecondTotal;
    shown.PrinterMask = Is(row, RowType::Menu) ? row.Sent : Is(row, RowType::OpenCombo) ? 0 : row.PrinterMask;
    shown.LinkGroup = row.LinkGroup;
    shown.Course = course;
    shown.CallState = row.CallState;
    shown.Saved = row.Saved;
    shown.Parts = row.Parts;
    if (Is(row, RowType::ItemSurcharge) && HasSumInExtra(row)) {
        shown.Amount = row.Measure;
        // Quantity 1 goes out as 3, which sets a surcharge with its sum in Measure apart from one
        // that shows its own Amount.
        shown.Quantity += 2;
    } else if (Is(row, RowType::ItemSurcharge) && row.Weighed) {
        shown.Amount = row.Measure / 1000;
    }
    return shown;
}

// The course after the first one found called, else the first course on the bill, else 0. The
// number has four bits, so 15 is followed by 0.
uint8_t CourseToGoOnWith(const TrackRecord& bill) {
    const auto isCalled = [](const TrackRow& row) { return Is(row, RowType::Course) && row.Amount == CourseCalled; };
    if (const int called = FindRow(bill, isCalled); called >= 0) return (bill.Row[called].Item + 1) & 15;
    const int first = FindRow(bill, RowTypes{RowType::Course});
    return first < 0 ? 0 : bill.Row[first].Item & 15;
}

// The number of an Info row is a place among the texts, which may differ between order and bill,
// so the texts themselves are compared. A place beyond TextRoom matches nothing.
bool IsSameLine(const HxuOrder& order, const HxuOrderRow& asked, const TrackRecord& bill, const TrackRow& row) {
    if (asked.Type != row.Type) return false;
    if (!Is(row, RowType::Info)) return asked.Index == row.Item;
    return row.Item < TextRoom &&
           !std::strncmp(order.Notes[asked.Index].Text, bill.Texts[row.Item].Text, sizeof(ExtraRecord));
}

// Of equal items that one is meant which has the same quantity and menu. The terminal may have changed one of the rest.
int Likeness(const HxuOrderRow& asked, const TrackRow& row) {
    // The weights make a ranking. The same quantity (16) outweighs all the rest together: 8 + 3,
    // and 1 that MatchRows adds for equal notes, make 12. The same menu (8) outweighs seat, both
    // amounts and notes, which make 4.
    return ((asked.Before ? asked.Before : asked.Quantity) == row.Quantity) * 16 +
           (asked.LinkGroup == row.LinkGroup) * 8 + (asked.Seat == row.Seat) + (asked.Amount == row.Amount) +
           (asked.SecondTotal == row.SecondTotal);
}

// And modifiers, but for those that are added now.
bool HasSameNotes(const HxuOrder& order, int asked, const TrackRecord& bill, RowRun run,
                  bool (*mayBeOnBill)(const HxuOrderRow&)) {
    int at = run.First;
    // Starts from the head, so the first step leads to its first note. Rows of other types within
    // the run are passed over.
    const auto goesOn = [&] {
        do ++at;
        while (at < run.End && !Following(bill.Row[at]));
        return at < run.End;
    };
    for (int i = asked + 1; i < order.RowCount && FollowsInOrder(order.Row[i]); ++i) {
        const HxuOrderRow& note = order.Row[i];
        // A note that can't be on the bill yet is skipped before goesOn() moves, so the next one
        // is still compared with the right row.
        if (mayBeOnBill(note) && !(goesOn() && IsSameLine(order, note, bill, bill.Row[at]))) return false;
    }
    return !goesOn();
}

} // namespace

bool FollowsInOrder(const HxuOrderRow& row) { return Following(row.Type); }

// Each run begins where the last one ended, so every row is in exactly one. An attached row that
// begins a run has no head before it and stands alone.
std::vector<RowRun> RunsOf(const TrackRecord& bill) {
    std::vector<RowRun> runs;
    for (int first = 0; first < bill.RowCount; first = runs.back().End) {
        const bool standsAlone = Is(bill.Row[first], RowType::Course) || AttachedRows(bill.Row[first]);
        runs.push_back({first, standsAlone ? first + 1 : EndOfRun(bill, first, Row_IsOfLine)});
    }
    return runs;
}

// With 2 pairs of 2 + 2 dishes, one piece of each dish gives 2 * 2 / 4 = 1 pair. It rounds down: 3
// pieces are still 1 pair. Without dishes it is 0.
int PairsOf(const TrackRecord& bill, int pair, const std::function<int(int dish)>& pieces) {
    int all = 0, some = 0;
    for (const int dish : DishesOfPair(bill, pair)) {
        all += bill.Row[dish].Quantity;
        some += pieces(dish);
    }
    return all ? bill.Row[pair].Quantity * some / all : 0;
}

// What belongs to a row that the terminal can't see would seem to belong to the item before that.
std::vector<uint8_t> ShownRows(const TrackRecord& bill) {
    std::vector<uint8_t> shown;
    for (const auto [first, end] : RunsOf(bill)) {
        for (int i = first; i < end && Carried(bill.Row[first]); ++i) {
            if (Carried(bill.Row[i])) shown.push_back(static_cast<uint8_t>(i));
        }
    }
    return shown;
}

std::optional<HxuOrder> HxuOrder_FromTrack(const TrackRecord& bill) {
    // Counts hidden rows too, so those shown are sure to fit.
    if (bill.RowCount > JoinedRows) return {};
    HxuOrder order{};
    order.Number = bill.Number;
    order.Waiter = static_cast<uint8_t>(bill.Waiter);
    order.RunningTotal = Bill_Owed(bill);
    order.Replaces = 1;
    order.Kind = bill.Kind;
    // The top one of the four bits: course 10 gives 1, course 7 gives 0.
    order.CourseHigh = CourseToGoOnWith(bill) >> 3;
    order.CourseLow = CourseToGoOnWith(bill);
    order.NoteCount = bill.ExtraRecordCount;
    // Texts keep their places, because an Info row names its text by index.
    std::ranges::copy(bill.Texts, order.Notes);
    for (const uint8_t at : ShownRows(bill)) {
        const int head = FindRowBack(bill, RowTypes{RowType::Course}, at);
        HxuOrderRow& row = order.Row[order.RowCount++] =
            OrderRowOf(bill.Row[at], head < 0 ? 0 : bill.Row[head].Item & 15);
        if (row.Type == RowType::Info) row.Quantity = 1;
    }
    return order;
}

// Rows of the order choose in turn, and a row of the bill that is taken is not offered again. The
// result points into the order, which must outlive it.
RowMatches MatchRows(const HxuOrder& order, const TrackRecord& bill, bool (*mayBeOnBill)(const HxuOrderRow&)) {
    RowMatches matches;
    // Stays 0 for a row that is no head; an end is at least 1, so this also tells heads from
    // followers.
    std::array<int, RowRoom> endOfRun{};
    for (const uint8_t at : ShownRows(bill)) matches.IsShown[at] = true;
    for (const auto [first, end] : RunsOf(bill)) endOfRun[first] = end;

    const auto match = [&](int index, int from, int to, bool amongHeads) {
        const HxuOrderRow& asked = order.Row[index];
        const auto likeness = [&](int at) {
            const bool hasSameNotes = amongHeads && HasSameNotes(order, index, bill, {at, endOfRun[at]}, mayBeOnBill);
            return Likeness(asked, bill.Row[at]) + hasSameNotes;
        };
        int best = -1;
        for (int at = from; at < to && mayBeOnBill(asked); ++at) {
            const bool isFree = matches.IsShown[at] && !matches.OfBillRow[at] && (endOfRun[at] != 0) == amongHeads;
            if (!isFree || !IsSameLine(order, asked, bill, bill.Row[at])) continue;
            // Of equally like rows the first one wins.
            if (best < 0 || likeness(at) > likeness(best)) best = at;
        }
        if (best >= 0) matches.OfBillRow[best] = &asked;
        matches.IsOnBill[index] = best >= 0;
        return best;
    };
    int head = -1;
    for (int index = 0; index < order.RowCount; ++index) {
        if (!FollowsInOrder(order.Row[index]))
            head = match(index, 0, bill.RowCount, true);
        else if (head < 0 || match(index, head + 1, endOfRun[head], false) < 0)
            match(index, 0, bill.RowCount, true); // one that stands alone
    }
    return matches;
}

bool HxuOrder_KnowsAll(const HxuOrder& order, const TrackRecord& bill) {
    const RowMatches matches = MatchRows(order, bill, [](const HxuOrderRow& row) { return !row.IsNew(); });
    // A shown row that no row of the order claims has come since. The next loop looks the other
    // way, for heads that have left.
    for (int i = 0; i < bill.RowCount; ++i)
        if (matches.IsShown[i] && !matches.OfBillRow[i]) return false;
    for (int i = 0; i < order.RowCount; ++i)
        if (!order.Row[i].IsNew() && !FollowsInOrder(order.Row[i]) && !matches.IsOnBill[i]) return false;
    return true;
}

// Needs a head with a quantity above 0 and no more pieces than that, since rest is unsigned. The
// caller's run keeps the rest; fixed discounts and surcharges stay there whole, so the cut may
// have fewer rows.
std::vector<TrackRow> CutPieces(std::span<TrackRow> run, uint16_t pieces) {
    constexpr RowTypes once{RowType::FixedDiscount, RowType::FixedSurcharge}; // for as long as there is a piece
    std::vector<TrackRow> cut;
    const uint16_t all = run[0].Quantity, rest = all - pieces, heard = run[0].RoundQuantity;
    for (TrackRow& row : run) {
        if (once(row)) continue;
        TrackRow& share = cut.emplace_back(row);
        // The rest is found by subtraction, so both add up again: one piece of three at 1000 takes
        // 333 and leaves 667.
        share.Amount = RowAmount(Amount_DivRound(int64_t{row.Amount} * pieces, all));
        row.Amount -= share.Amount;
        ShareSumInExtra(row, share, rest, all);
    }
    cut[0].Quantity = pieces;
    run[0].Quantity = rest;
    cut[0].RoundQuantity = run[0].RoundQuantity = 0;
    Row_ShareNewPieces(run[0], cut[0]);
    if (heard == 0 || heard >= all) return cut;
    // The kitchen has not got all yet: those that it lacks go first.
    if (heard < rest) run[0].RoundQuantity = heard;
    // Of 5 pieces 4 are heard and 2 leave: 3 stay, all heard, and the cut has 4 - 3 = 1 heard.
    // With 1 heard, that one stays and the cut counts as not sent at all.
    if (heard > rest) cut[0].RoundQuantity = heard - rest;
    for (TrackRow& row : cut)
        if (heard <= rest) row.Sent = row.PrinterMask = 0;
    return cut;
}
