// The vocabulary of bill rows: their classes, and how they are found, ordered, added and dropped.
// The rows in use are always packed; the slots behind them are empty.
#pragma once

#include "data/bill/TrackRecord.h"

#include <algorithm>
#include <array>
#include <initializer_list>
#include <optional>

struct RowTypes {
    uint32_t Bits = 0;

    constexpr RowTypes() = default;
    constexpr RowTypes(std::initializer_list<RowType> types) {
        for (RowType type : types) Bits |= 1u << static_cast<int>(type);
    }
    constexpr bool operator()(RowType type) const {
        return static_cast<int>(type) < 32 && Bits >> static_cast<int>(type) & 1;
    }
    constexpr bool operator()(const TrackRow& row) const { return (*this)(row.Type); }
    constexpr RowTypes operator+(RowTypes other) const { return FromBits(Bits | other.Bits); }
    constexpr RowTypes operator-(RowTypes other) const { return FromBits(Bits & ~other.Bits); }

private:
    static constexpr RowTypes FromBits(uint32_t bits) {
        RowTypes types;
        types.Bits = bits;
        return types;
    }
};

inline constexpr RowTypes ItemRows{RowType::Item,       RowType::Menu,      RowType::PairItem,
                                   RowType::TripleItem, RowType::ComboMenu, RowType::DayMenu};
inline constexpr RowTypes PairRows{RowType::PairItem, RowType::TripleItem}; // and what has three parts
// Rows with a price of their own. What follows, up to the next of them, applies to them.
inline constexpr RowTypes LineRows = ItemRows + RowTypes{RowType::Department};
inline constexpr RowTypes DiscountRows{RowType::PercentDiscount, RowType::FixedDiscount};
inline constexpr RowTypes SurchargeRows{RowType::PercentSurcharge, RowType::FixedSurcharge};
inline constexpr RowTypes AdjustmentRows = DiscountRows + SurchargeRows;
inline constexpr RowTypes CondimentRows{RowType::Addition, RowType::Deduction};
inline constexpr RowTypes ModifierRows{RowType::ItemSurcharge, RowType::ItemDiscount, RowType::PercentOff,
                                       RowType::PercentOn};
// What belongs to the row before it and goes where that goes.
inline constexpr RowTypes AttachedRows =
    AdjustmentRows + CondimentRows + ModifierRows + RowTypes{RowType::Info, RowType::Instruction, RowType::Promotion};
// What a condiment, modifier or discount does to the amount of the item before it.
inline constexpr RowTypes AddingRows =
    SurchargeRows + RowTypes{RowType::Addition, RowType::ItemSurcharge, RowType::PercentOn};
inline constexpr RowTypes SubtractingRows =
    DiscountRows + RowTypes{RowType::Deduction, RowType::ItemDiscount, RowType::PercentOff};

constexpr bool Is(const TrackRow& row, RowType type) { return row.Type == type; }

// What the points of a card are worth.
constexpr bool IsFidelityDiscount(const TrackRow& row) {
    return Is(row, RowType::Promotion) && row.Item == BillItem::Discount;
}

constexpr bool LowersTotal(PromoKind kind) {
    return kind == PromoKind::Extra || kind == PromoKind::Saving || kind == PromoKind::Total;
}

// Its points or the price before, which are shared and added up like an amount. So is what a gift is worth, or what
// several pieces weighed together.
constexpr bool HasSumInExtra(const TrackRow& row) {
    if (LineRows(row)) return row.OfferReason;
    if (Is(row, RowType::ItemSurcharge)) return row.OnScale && row.Weighed;
    return Is(row, RowType::Promotion) && (row.Promo == PromoKind::Points || row.Promo == PromoKind::Replaced);
}
constexpr void AddSumInExtra(TrackRow& row, const TrackRow& more) { // a bill from the network may hold any numbers
    constexpr int64_t most = INT32_MAX;
    if (HasSumInExtra(row)) row.Extra = static_cast<int32_t>(std::clamp(row.Extra + int64_t{more.Extra}, -most, most));
}
// Of a line that was cut: so many of its pieces have stayed, the others are in its copy.
constexpr void ShareSumInExtra(TrackRow& rest, TrackRow& cut, int32_t left, int32_t before) {
    if (!HasSumInExtra(rest)) return;
    rest.Extra = rest.Extra / before * left;
    cut.Extra -= rest.Extra;
}

// A menu that is sold as one row and its parts carry a number of their own, 0: none. In combo menus, payments and timed
// items the same place means something else.
constexpr uint32_t MenuNumber(const TrackRow& row) {
    const bool isOther = row.LinkGroup || row.Timed || Is(row, RowType::Payment);
    return isOther ? 0 : row.Sequence & 0x7FFFFFFF;
}

inline std::span<TrackRow> Rows(TrackRecord& bill) { return {bill.Row, bill.RowCount}; }
inline std::span<const TrackRow> Rows(const TrackRecord& bill) { return {bill.Row, bill.RowCount}; }

// Its guest has gone with his receipt, while others at his table haven't paid yet.
constexpr bool IsSeatPaid(const TrackRecord& bill, const TrackRow& row) { return row.Seat < bill.SeatFilter; }

// The first row from there on that fits, -1: none.
template<class P> int FindRow(const TrackRecord& bill, P fits, int from = 0) {
    for (int i = from; i < bill.RowCount; ++i) {
        if (fits(bill.Row[i])) return i;
    }
    return -1;
}

// The last row up to and with that one that fits, -1: none.
template<class P> int FindRowBack(const TrackRecord& bill, P fits, int from = RowRoom) {
    for (int i = std::min<int>(from, bill.RowCount - 1); i >= 0; --i) {
        if (fits(bill.Row[i])) return i;
    }
    return -1;
}

template<class P> bool AnyRow(const TrackRecord& bill, P fits) { return FindRow(bill, fits) >= 0; }

void EndRows(TrackRecord&, int count); // so many rows are in use; the slots behind them are emptied
void CutRows(TrackRecord&, int count); // drops all rows from there on
void DropRow(TrackRecord&, int row);
bool InsertRows(TrackRecord&, int at, std::span<const TrackRow>, int most = RowRoom); // all or none
bool SetRows(TrackRecord&, std::span<const TrackRow>); // in place of all; false: too many

// Gives the number of rows dropped.
template<class P> int DropRows(TrackRecord& bill, P drop) {
    int kept = 0;
    for (int i = 0; i < bill.RowCount; ++i) {
        if (drop(bill.Row[i])) {
            if (bill.Row[i].Marked && bill.MarkedCount > 0) --bill.MarkedCount;
        } else {
            bill.Row[kept++] = bill.Row[i];
        }
    }
    const int dropped = bill.RowCount - kept;
    EndRows(bill, kept);
    return dropped;
}

// By ascending key; rows of equal keys keep their order. The keys are asked for once, row by row.
template<class K> void OrderRows(TrackRecord& bill, K key) {
    using Key = std::decay_t<decltype(key(bill.Row[0]))>;
    std::array<std::pair<Key, uint8_t>, RowRoom> order;
    for (uint8_t i = 0; i < bill.RowCount; ++i) order[i] = {key(bill.Row[i]), i};
    const auto end = order.begin() + bill.RowCount;
    if (std::is_sorted(order.begin(), end)) return;

    std::sort(order.begin(), end);
    std::array<TrackRow, RowRoom> rows;
    std::copy_n(bill.Row, bill.RowCount, rows.begin());
    std::transform(order.begin(), end, bill.Row, [&](const auto& place) { return rows[place.second]; });
}

// The row behind the rows that belong to this one.
template<class P> int EndOfRun(const TrackRecord& bill, int row, P belongs) {
    int end = row + 1;
    while (end < bill.RowCount && belongs(bill.Row[end])) ++end;
    return end;
}

constexpr uint32_t RowAmount(int64_t amount) { return std::clamp<int64_t>(amount, 0, MostAmount); } // as a row holds it
int32_t UnitAmount(const TrackRow&); // the amount itself when the quantity is 0
int32_t Row_Worth(const TrackRow&);  // its amount, also when it was given away
inline bool Row_IsFree(const TrackRow& row) { return row.SecondTotal || row.OfferReason; } // given away, or lost
inline bool Row_IsOfPromotion(const TrackRow& row) { // the others of its type are discounts on the bill
    return Is(row, RowType::Promotion) && row.Item < BillItem::First;
}
// Whoever let the guest pay less answers for it, also where orders count for the owner of the bill.
inline bool Row_NamesGiver(const TrackRow& row) { return Row_IsFree(row) || DiscountRows(row); }
std::optional<uint32_t> Row_ModifierPercentage(const TrackRow&); // nothing: it is an amount, or nobody knows any more
bool Row_IsPortion(const TrackRow&);                             // of a bottle that several guests pay
bool Row_IsShare(const TrackRow&); // that, or of what the guests of a divided table had together
// Of a line that was cut: the first pieces are those of its pre-bill.
void Row_ShareNewPieces(TrackRow& first, TrackRow& rest);
void Row_MakeNew(TrackRow&);                             // neither bill, kitchen nor stock has it yet
void Row_JoinNewPieces(TrackRow&, const TrackRow& more); // before its pieces are added: a guest may know either line
int32_t Row_Pieces(const TrackRow&); // that leave the stock: of a bottle the first portion that is paid counts
