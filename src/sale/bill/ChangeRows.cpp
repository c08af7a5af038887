/*
 * Gives the marked rows of a bill a new quantity or price. Track_ChangeMarkedRows keeps a copy of
 * the bill and calls Change, which rules out what can't be done, tries whether the total stays
 * above zero, and lets RowChanger work on the rows. Promotions are taken off before that and given
 * again afterwards. The outcome decides whether the copy is put back or the bill is recomputed,
 * and last the bill is compared with the copy. The marks choose the rows throughout, so they must
 * stand until RowChanger clears them one by one.
 */
#include "sale/bill/ChangeRows.h"

#include "bill/Chronology.h"
#include "bill/DrinkCards.h"
#include "bill/OrderRounds.h"
#include "bill/PortionMasks.h"
#include "bill/TrackPayments.h"
#include "bill/TrackSplit.h"
#include "bill/TrackTotals.h"
#include "bill/VoidLog.h"
#include "bill/stock/StockControl.h"
#include "core/Money.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/records/Modifiers.h"
#include "data/system/Rights.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "sale/order/OrderLine.h"
#include "sale/promotions/Promotions.h"
#include "sale/screen/RegEntry.h"

namespace {

constexpr RowTypes Priced = LineRows + RowTypes{RowType::Covers};

// With AbsolutePriceChange the price is that of the whole row, else of one piece: 250 for 3 pieces
// gives 250 or 750. The product is made in 64 bits before RowAmount gets it.
uint32_t AmountAtPrice(const TrackRow& row, uint32_t price) {
    return RowAmount(Setup().AbsolutePriceChange ? price : int64_t{price} * row.Quantity);
}

// The parts of a set menu or a pair cost nothing more.
bool HasOwnPrice(const TrackRecord& bill, int row) {
    return Priced(bill.Row[row]) && Track_PricedRow(bill, row) == row;
}

// Walks the rows as if the marked ones had the new quantity. Without one they have their new price already.
class TotalAfterChange {
public:
    TotalAfterChange(const TrackRecord& bill, std::optional<uint16_t> quantity) : Bill(bill), Quantity(quantity) {}

    // Has to go through the rows in their order, since percentages are taken from the sum reached
    // so far.
    bool StaysAboveZero() {
        bool afterSubtotal = false;
        for (const TrackRow& row : Rows(Bill)) {
            // The first row after a subtotal that is neither a line nor an adjustment finds the
            // sum as the adjustments left it; it may not be negative there, even if later rows
            // would make up for it.
            if (afterSubtotal && !(LineRows + AdjustmentRows)(row) && Sum < 0) return false;
            afterSubtotal |= Is(row, RowType::Subtotal);
            if (row.Quantity == 0 || row.SecondTotal) continue;
            const int64_t effect = EffectOf(row);
            Sum += effect;
            // A priced row starts a new line sum, and the rows after it add to it or take from it.
            Line = Priced(row) ? effect + Menu_Supplements(Bill, row) : Line + effect;
            // Two pieces for 1000 with a fixed discount of 700: one piece leaves 500 - 700 = -200,
            // which is refused even if the whole bill stays positive. An empty Quantity is unequal
            // to 0, so price changes are tested here, too; a line that goes altogether is not.
            if (Changes && Quantity != 0 && Line < 0) return false; // other dishes would pay for its discount
        }
        return Sum >= 0;
    }

private:
    int64_t EffectOnBill(const TrackRow& row) const {
        if (row.Marked && Quantity == 0) return 0;
        // The Quantity of such a row is its percentage, not a number of pieces.
        if (row.Item == BillItem::PercentDiscount) return -Amount_Percent(Sum, row.Quantity);
        return row.Item == BillItem::Discount ? -int64_t{row.Amount} : 0;
    }

    // Also keeps track of the line that the walk is in. It reads Sum before the caller adds this
    // row to it.
    int64_t EffectOf(const TrackRow& row) {
        if (Is(row, RowType::Promotion)) return EffectOnBill(row);
        constexpr RowTypes percentages{RowType::PercentDiscount, RowType::PercentSurcharge};
        if (Is(row, RowType::Subtotal)) {
            OnSubtotal = true;
            Changes = false;
        }
        if (Priced(row)) {
            OnSubtotal = false;
            Changes = row.Marked;
            // Never 0, as rows without quantity are skipped before; it is the divisor below.
            Before = row.Quantity;
        }
        if (!(Priced + AddingRows + SubtractingRows)(row)) return 0;
        int64_t amount = row.Amount;
        // After a subtotal a percentage is worked out anew from the changed sum, until the next
        // priced row. Elsewhere it scales with its item.
        if (OnSubtotal && percentages(row)) amount = Amount_Percent(Sum, row.Quantity);
        const bool follows = Changes && !RowTypes{RowType::FixedDiscount, RowType::FixedSurcharge}(row);
        // 900 for 3 pieces becomes 900 * 2 / 3 = 600 for 2. Fixed discounts and surcharges keep
        // their amount, unless the new quantity is 0 and they go with the rest.
        if (Quantity && row.Marked && (follows || Quantity == 0)) amount = Amount_DivRound(amount * *Quantity, Before);
        return SubtractingRows(row) ? -amount : amount;
    }

    const TrackRecord& Bill;
    const std::optional<uint16_t> Quantity;
    int64_t Sum = 0, Line = 0;
    int32_t Before = 1;
    bool Changes = false, OnSubtotal = false;
};

// Works in two passes: Check looks at all marked rows and changes none of them, then Change is
// applied row by row. An item comes before the rows attached to it, which follow its Scale. First
// is found on construction, while the marks still stand.
class RowChanger {
public:
    RowChanger(TrackRecord& bill, RegEntry& entry, int undone)
        : Bill(bill), Entry(entry), SetsPrice(entry.PriceTaken && !entry.PlainEcho), First(Track_FirstMarkedRow(bill)),
          Undone(undone) {
        Waiter.Read(bill.CurrentOperator);
    }

    RowChange Run() {
        for (int i = 0; i < Bill.RowCount; ++i) {
            if (!Bill.Row[i].Marked) continue;
            const RowChange refusal = Check(i);
            if (refusal != RowChange::Done) return refusal;
        }
        // Comes after all the checks and before the first change, because the log compares the new
        // quantity with the old ones.
        if (Entry.QuantityTaken && !SetsPrice && !(FitsIntoRound() && LogWhatIsTakenBack())) return RowChange::Refused;
        bool changed = false;
        for (int i = 0; i < Bill.RowCount; ++i) {
            TrackRow& row = Bill.Row[i];
            // Other marked rows keep their mark and don't count as a change.
            if (!row.Marked || !(Changeable + RowTypes{RowType::Course})(row)) continue;
            Track_Mark(Bill, i, false);
            changed = true;
            // A course only loses its mark, yet that counts as changed.
            if (!Is(row, RowType::Course)) Change(row, i);
        }
        // A row that was refused in the second pass does not stop the rows after it; the last
        // refusal is what is told.
        if (Result != RowChange::Done) return Result;
        return changed ? RowChange::Done : RowChange::NothingChanged;
    }

private:
    static constexpr RowTypes Changeable =
        Priced + CondimentRows + ModifierRows + RowTypes{RowType::Payment, RowType::Instruction};
    static constexpr RowTypes Counted{RowType::Item, RowType::ComboMenu, RowType::Menu};

    // What cannot be done at all, before anything is changed.
    RowChange Check(int index) {
        const TrackRow& row = Bill.Row[index];
        // Stays set for the rows that follow, so dishes marked together with their menu may change
        // with it.
        if (Is(row, RowType::Menu)) InMenu = true;
        if (Is(row, RowType::Payment) && row.NoZeroPrice) return RowChange::Refused; // worth what its code says
        if (Is(row, RowType::Covers))
            return Entry.QuantityTaken && row.ExtraSelection ? RowChange::Refused : RowChange::Done;
        if (GivesMoreAway(row) && !May(Waiter.Record, Right::Offer)) return RowChange::GiftRefused;
        if (!Counted(row)) return RowChange::Done;
        // A dish of a menu has no quantity of its own, unless its menu is marked before it or it
        // has a LinkGroup. Timed rows never have one.
        const bool ownQuantity = !row.Timed && (InMenu || row.LinkGroup || MenuNumber(row) == 0);
        if (!ownQuantity || (Entry.QuantityTaken && Row_IsShare(row))) return RowChange::Refused;
        return Entry.QuantityTaken && !IsInStock(row) ? RowChange::NotInStock : RowChange::Done;
    }

    // A menu may have an item several times.
    bool IsInStock(const TrackRow& row) {
        int available = StockControl_LeftToSell(row.Item), lines = 0;
        for (const TrackRow& equal : Rows(Bill)) {
            if (!equal.Marked || !Counted(equal) || equal.Item != row.Item) continue;
            // What the marked lines hold already can be sold again. With 3 left and two lines of 2
            // pieces, 3 + 2 + 2 = 7 are there, and 7 / 2 = 3 for each line.
            available += PiecesHeld(equal);
            ++lines;
        }
        available /= lines;
        if (available >= Entry.Quantity) return true;
        // The entry now has the highest quantity that is possible. It stays so, as only the bill
        // is put back afterwards.
        Entry.Quantity = static_cast<uint16_t>(available);
        return false;
    }

    // Compares addresses, so it must be given the row in the bill and not a copy.
    int PiecesHeld(const TrackRow& row) const { return row.Quantity - (&row == &Bill.Row[First] ? Undone : 0); }

    static bool IsPart(const TrackRow& row) { return row.MenuPosition != 0; }

    // As if the line were given away by whoever adds to it.
    bool GivesMoreAway(const TrackRow& row) const {
        // Compares the entry with the row as it is, so it must be asked before the row takes the
        // new value.
        const bool grows = SetsPrice ? AmountAtPrice(row, Entry.Price) > row.Amount : Entry.Quantity > row.Quantity;
        return grows && !IsPart(row) && LineRows(row) && Row_IsGift(Bill, row);
    }

    bool MayTakeBack(int index) const { return !Row_IsStored(Bill, index) || May(Waiter.Record, Right::VoidRefund); }

    bool MayChangeQuantity(int index) const {
        const uint16_t known = Row_PiecesOfRound(Bill, index);
        // With 5 pieces of which 3 were known, going down to 3 or 4 only corrects the entry and
        // needs no right. Going down to 2 takes something back.
        const bool wasMistyped = known && Entry.Quantity >= known;
        if (Entry.Quantity < Bill.Row[index].Quantity && !wasMistyped && !MayTakeBack(index)) return false;
        return !Entry.PriceLast || May(Waiter.Record, Right::ChangePrice);
    }

    // Else nobody would ever hear of what was taken back.
    bool FitsIntoRound() const {
        if (Bill.State != BillState::Recalled) return true;
        // Tried on a copy; the bill itself is not touched.
        TrackRecord after = Bill;
        for (TrackRow& row : Rows(after)) {
            if (!row.Marked || !Priced(row)) continue;
            // 0 means that no earlier quantity is noted, so the present one is kept before it is
            // overwritten.
            if (row.RoundQuantity == 0) row.RoundQuantity = row.Quantity;
            row.Quantity = Entry.Quantity;
        }
        return Track_HasRoomForRound(after, after.SavedRowCount);
    }

    // What no round will tell of.
    bool LogWhatIsTakenBack() {
        return Track_LogQuantityReduction(Bill, Entry.Quantity, [&](int index) {
            const TrackRow& row = Bill.Row[index];
            return Entry.Quantity < row.Quantity && MayChangeQuantity(index) && !IsPart(row);
        });
    }

    void Change(TrackRow& row, int index) {
        // A part of a menu never takes the entered price or quantity itself; all it can lose is
        // its supplement.
        if (IsPart(row))
            DropSupplement(row, index);
        else if (SetsPrice)
            ChangePrice(row, index);
        else
            ChangeQuantity(row, index);
        Bill.Changed = 1;
        Bill.OrderDue = 1;
        if (!Is(row, RowType::Payment)) Bill.KeepBill = 0; // the guest owes something else now
    }

    void ChangeQuantity(TrackRow& row, int index) {
        const uint16_t before = row.Quantity, after = Entry.Quantity;
        const int held = PiecesHeld(row);
        if (!Priced(row) && !Is(row, RowType::Payment)) { // goes with its item
            // 300 on an item that goes from 2 to 3 pieces becomes 300 * 3 / 2 = 450.
            row.Amount = RowAmount(Amount_DivRound(int64_t{row.Amount} * Scale.After, Scale.Before));
            if (row.OnScale && row.Weighed) // they lay on it together
                row.Measure = static_cast<int32_t>(Amount_DivRound(int64_t{row.Measure} * Scale.After, Scale.Before));
            return;
        }
        // If the item is refused below, its attached rows are scaled by 1 / 1 and stay as they
        // are.
        Scale = {1, 1};
        if (before == CardPayment) return; // no quantity
        if (!MayChangeQuantity(index)) {
            Result = RowChange::NotAllowed;
            return;
        }
        const bool isPartlyHeard =
            Is(row, RowType::Item) && !row.Sent && row.RoundQuantity == 0 && Row_MadeBy(Bill, row);
        if (after > before && isPartlyHeard) // each of its cooks would lack other pieces
            Track_OrderAnew(Bill, index, static_cast<uint8_t>(EndOfRun(Bill, index, AttachedRows)));
        // Asked only now, since ordering anew may have changed the row's round.
        const uint16_t known = Row_PiecesOfRound(Bill, index);
        const bool isOrderedAnew = after > known ? Row_IsToBeMade(Bill, row) : after == known && row.Sent;
        row.RoundQuantity = isOrderedAnew ? uint16_t{0} : known;
        // Before is a divisor, for this row and for the attached ones, and so at least 1.
        Scale = {std::max<int32_t>(before, 1), after};
        // Kept within a byte: 1 new piece and a change from 5 to 2 give 0, not -2.
        if (row.OnPreBill)
            row.NewPieces = static_cast<uint8_t>(std::clamp(row.NewPieces + after - before, 0, UINT8_MAX));
        if (after > before) {
            const int end = EndOfRun(Bill, index, AttachedRows);
            Track_TellCheapPieces(Bill, Rows(Bill).subspan(index, end - index), after - before, SystemData.PriceLevel);
        }
        const TrackRow old = row;
        const uint32_t amount = RowAmount(Amount_DivRound(int64_t{row.Amount} * after, Scale.Before));
        if (Is(row, RowType::Payment)) {
            // Needs the row with its old amount, so it comes before the new one is set.
            Track_TellMoneyBack(Bill, row, amount);
            Payment_SetAmount(row, amount);
        } else {
            row.Amount = amount;
        }
        if (GivesMoreAway(row)) Track_TakeOverGift(Bill, row);
        row.Quantity = after;
        if (Is(row, RowType::Covers)) Track_LogFewerCovers(Bill, old, row);
        if (row.Shared) row.Portions = static_cast<uint8_t>(after);
        Entry.LastQuantity = after;
        Chrono(Bill, ChronoCode::RowChanged, row, before);
        // Booked against the pieces that the stock still counts as sold. If undoing brought the
        // row from 2 back to 5, a new quantity of 4 books 4 - 2 = 2 and not -1.
        if (row.StockTracked) StockControl_Book(Bill, row.Item, after - held);
    }

    bool LogLowerPrice(const TrackRow& row, int index, int32_t saved) {
        const bool isKnown = Row_IsStored(Bill, index) || Bill.Provisional; // to kitchen or guest
        // What neither kitchen nor guest knows of is only counted as voided, which can't fail. For
        // the rest the log may refuse, and the callers then leave the price as it was.
        return isKnown ? Track_LogCheaperLine(Bill, row, saved) : (Track_CountVoided(Bill, 1, saved), true);
    }

    // Of a dish that is taken back, or of a menu that gets another price.
    void DropSupplement(TrackRow& row, int index) {
        const bool isAllowed = SetsPrice ? May(Waiter.Record, Right::ChangePrice) : MayTakeBack(index);
        // A part without supplement has nothing to lose and passes without any right.
        if (row.Amount && !isAllowed)
            Result = RowChange::NotAllowed;
        else if (row.Amount && !LogLowerPrice(row, index, static_cast<int32_t>(row.Amount)))
            Result = RowChange::Refused;
        else
            row.Amount = 0;
    }

    void ChangePrice(TrackRow& row, int index) {
        const uint32_t price = Entry.Price, before = row.Amount;
        if (Is(row, RowType::Payment)) {
            // Raising a payment needs no right here; lowering a stored one needs that for voids.
            if (price < before && !MayTakeBack(index)) { // a deposit, which lies in the drawer
                Result = RowChange::NotAllowed;
                return;
            }
            Track_TellMoneyBack(Bill, row, price);
            Track_UpdateVoucherExcess(Bill);
            Payment_SetAmount(row, RowAmount(price));
            return Chrono(Bill, ChronoCode::RowRepriced, row, before);
        }
        // Rows priced through another one are passed over without a refusal.
        if (!HasOwnPrice(Bill, index)) return;
        if (IsTooDear(row, price)) {
            Result = RowChange::PriceTooHigh;
            return;
        }
        if (!May(Waiter.Record, Right::ChangePrice)) {
            Result = RowChange::NotAllowed;
            return;
        }
        // Only the price of a kilo is set here; the amount stays as it is.
        if (row.Weighed && Bill.Row[index + 1].Item == FreeModifier) { // that of a kilo
            row.Shared = row.PriceMissing = 0;
            row.UnitPrice = static_cast<int32_t>(price);
            return Chrono(Bill, ChronoCode::RowRepriced, row, before);
        }
        const uint32_t after = AmountAtPrice(row, price);
        // Logged before the price is taken, so that a refusal leaves the row untouched.
        if (after < before && !LogLowerPrice(row, index, static_cast<int32_t>(before - after))) {
            Result = RowChange::Refused;
            return;
        }
        if (GivesMoreAway(row)) Track_TakeOverGift(Bill, row);
        Row_TakeTypedPrice(Bill, row, after);
    }

    static bool IsTooDear(const TrackRow& row, uint32_t price) {
        CPluCursor item;
        // The limit has to be held against the same pieces that the price is for: all of the row,
        // or one.
        const uint16_t pieces = Setup().AbsolutePriceChange ? +row.Quantity : uint16_t{1}; // that it is for
        return Is(row, RowType::Item) && item.Read(row.Item) && Group_IsTooDear(item.Record.GroupIndex, price, pieces);
    }

    struct Pieces {
        int32_t Before, After;
    };

    TrackRecord& Bill;
    RegEntry& Entry;
    const bool SetsPrice;
    const int First, Undone; // of the first line so many pieces are on the bill again that its stock has got back
    TableCursor<WaiterRecord> Waiter;
    RowChange Result = RowChange::Done;
    Pieces Scale{1, 1}; // of the last item
    bool InMenu = false;
};

// Takes the bill by value, so the new prices are tried without changing the real one.
TrackRecord WithPrice(TrackRecord bill, const RegEntry& entry) {
    for (int i = 0; i < bill.RowCount; i++) {
        TrackRow& row = bill.Row[i];
        if (row.Marked && HasOwnPrice(bill, i)) row.Amount = AmountAtPrice(row, entry.Price);
    }
    Track_Recompute(bill); // percentages follow
    return bill;
}

RowChange NothingEntered(TrackRecord& bill, RegEntry& entry) {
    // Looks for marked rows, so it must come before the marks are cleared. The row's index is
    // handed on in entry.Number.
    const int unweighed = Track_FindUnweighed(bill);
    Track_ClearMarks(bill);
    if (unweighed < 0) return entry.PointTyped ? RowChange::NothingEntered : RowChange::NothingChanged;
    entry.Number = unweighed;
    return RowChange::NeedsWeight;
}

RowChange Change(TrackRecord& bill, RegEntry& entry) {
    if (AnyRow(bill, [](const TrackRow& row) { return row.Marked && row.OfferReason; })) {
        Track_ClearMarks(bill);
        return RowChange::NotAllowed;
    }
    const bool isInMenu = AnyRow(bill, [](const TrackRow& row) { return row.Marked && row.LinkGroup; });
    const bool setsPrice = entry.PriceTaken && !entry.PlainEcho;
    // Without a marked row this is row 0. As a reference it also shows what the undoing below does
    // to the quantity.
    const TrackRow& first = bill.Row[std::max(Track_FirstMarkedRow(bill), 0)];
    if (setsPrice && Is(first, RowType::Item) && first.MenuPosition)
        return RowChange::Refused; // its menu has the price
    const bool isMore = entry.QuantityTaken && !entry.PriceTaken && entry.Quantity > first.Quantity;
    if (isInMenu && (isMore || entry.PlainEcho)) return RowChange::Refused; // whose would it be?
    const int pieces = first.Quantity;
    if (entry.QuantityTaken && !isInMenu) Track_UndoLastRoundItem(bill); // the number before was a mistake
    const int undone = first.Quantity - pieces;
    if (!entry.QuantityTaken && !entry.PriceLast) return NothingEntered(bill, entry);
    // From here on exactly one of the two is done: a price is set, or a quantity is taken.
    entry.QuantityTaken |= !setsPrice; // a price that follows a quantity is none
    const bool isWholeMenu =
        AnyRow(bill, [](const TrackRow& row) { return row.Marked && Is(row, RowType::ComboMenu); });
    if (isWholeMenu && !setsPrice) return RowChange::Refused; // which dishes would the others get, or lose?
    // TotalAfterChange only refers to the bill it is given. The copy from WithPrice lives to the
    // end of this expression, so the object may not be kept longer.
    const bool paysForDiscounts = setsPrice ? TotalAfterChange(WithPrice(bill, entry), {}).StaysAboveZero()
                                            : Track_CheckTotalsAfterChange(bill, entry.Quantity);
    if (!paysForDiscounts) return RowChange::BelowZero;
    // Given again after every outcome of Run, refusals included. First is looked up after this
    // step, so it fits the rows as they are then.
    const auto lost = Promotions_FreeMarked(bill);
    const RowChange result = RowChanger(bill, entry, undone).Run();
    Promotions_GiveAgain(bill, lost);
    return result;
}

} // namespace

int Track_FindUnweighed(const TrackRecord& bill) {
    return FindRow(bill, [](const TrackRow& row) {
        return row.Marked && Is(row, RowType::Item) && row.Weighed && row.Amount == 0;
    });
}

void Row_TakeTypedPrice(const TrackRecord& bill, TrackRow& row, uint32_t amount) {
    const uint32_t before = row.Amount;
    const bool hasKiloPrice = (row.Weighed || row.OnScale) && !row.Shared && before;
    // The unit price moves in proportion: 2000 with an amount that goes from 500 to 750 becomes
    // 2000 * 750 / 500 = 3000. An old amount of 0 is left out, being the divisor.
    if (hasKiloPrice) row.UnitPrice = static_cast<int32_t>(Amount_DivRound(int64_t{row.UnitPrice} * amount, before));
    row.Amount = amount;
    row.PriceMissing = 0;
    Chrono(bill, ChronoCode::RowRepriced, row, before);
}

bool Track_CheckTotalsAfterChange(const TrackRecord& bill, uint16_t quantity) {
    return TotalAfterChange(bill, quantity).StaysAboveZero();
}

RowChange Track_ChangeMarkedRows(TrackRecord& bill, RegEntry& entry) {
    // Serves twice: to undo a refused change, and to compare with at the end.
    const TrackRecord before = bill;
    const RowChange result = Change(bill, entry);
    switch (result) {
    case RowChange::Refused:
    case RowChange::GiftRefused:
    case RowChange::BelowZero:
    // Puts everything back, the marks and the last round included.
    case RowChange::NotInStock: bill = before; break;
    case RowChange::PriceTooHigh:
    // These can come up when other rows have changed already. Those changes stay, so the bill must
    // be recomputed as after a success.
    case RowChange::NotAllowed: bill.KeepBill = 0; [[fallthrough]];
    default: Track_SplitOffNewPieces(bill); Track_Recompute(bill);
    }
    // After a bill was put back these two find no difference.
    Track_TellLowerCharges(bill, before);
    Track_TellLostCards(bill, before);
    Track_RenewCardCharge(bill);
    return result;
}
