/*
 * Moves marked rows from one bill to another, working on copies so that a transfer that fails
 * halfway changes neither. A first pass takes the pieces of marked items out of the source, and
 * what is attached to them follows in the same proportion. A second pass divides what stands on
 * subtotals, which needs the items in their final bills. Emptied rows stay with a quantity of 0
 * until Tidy drops them, so indexes hold during both passes.
 */
#include "bill/TrackTransfer.h"

#include "bill/OfferShares.h"
#include "bill/PortionMasks.h"
#include "bill/TrackTotals.h"
#include "core/Money.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowSearch.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"

#include <bit>

namespace {

// Discounts, surcharges and promotions on a subtotal
bool IsOnSubtotal(const TrackRow& row) {
    return AdjustmentRows(row) || (Is(row, RowType::Promotion) && row.Promo == PromoKind::Total);
}

// An offer of which nothing is left here
bool IsOfOthers(const TrackRow& row) {
    return Is(row, RowType::Promotion) && row.Promo == PromoKind::Total && row.Amount == 0;
}

// With the subtotal that stood there for it alone
void DropOffersOfOthers(TrackRecord& bill) {
    // The predicate looks at rows behind the one it is asked about, so these must still be in
    // place then. A subtotal with nothing behind it is kept.
    DropRows(bill, [&](const TrackRow& row) {
        const int end = EndOfRun(bill, static_cast<int>(&row - bill.Row), IsOnSubtotal);
        const std::span<const TrackRow> run(&row + 1, bill.Row + end);
        return IsOfOthers(row) || (Is(row, RowType::Subtotal) && !run.empty() && std::ranges::all_of(run, IsOfOthers));
    });
}

constexpr RowTypes Heads = LineRows + RowTypes{RowType::OpenCombo, RowType::Covers};

class Transfer {
public:
    Transfer(const TrackRecord& target, const TrackRecord& source, const TransferOrder& order)
        : Target(target), Source(source), Order(order) {}

    bool Run() {
        Track_Recompute(Source); // from now on its rows keep their places
        // Both passes can start here: no item above it leaves, so the subtotals up there keep what
        // they sum.
        const int first = Track_FirstMarkedRow(Source);
        if (first < 0) return true;
        for (int i = first; i < Source.RowCount; ++i) {
            if (!Move(i)) return false;
        }
        Track_ClearMarks(Source);
        for (int i = first; i < Source.RowCount; ++i) {
            if (Is(Source.Row[i], RowType::Subtotal) && Source.Row[i].WorkIndex && !ShareSubtotal(i)) return false;
        }
        Tidy();
        return true;
    }

    TrackRecord Target, Source;
    int Lost = 0;

private:
    bool Move(int index) {
        TrackRow& row = Source.Row[index];
        if (Is(row, RowType::Payment) && row.Marked) {
            const TrackRow payment = row;
            row.Quantity = 0;
            return Give(payment);
        }
        if (Heads(row)) {
            Before = std::max<int32_t>(row.Quantity, 1);
            Moved = row.Marked ? PiecesOf(row) : 0;
            return Moved == 0 || Give(TakeItem(row, index));
        }
        if (!AttachedRows(row) || Row_IsForBill(row)) {
            Moved = 0; // a subtotal or course: what follows belongs to no item
            return true;
        }
        // An attached row needs no mark of its own: Moved and Before still hold the values of the
        // item above it.
        return Moved == 0 || Give(TakeAttached(row));
    }

    // For a menu taken by its parts, the chosen parts still in the row are counted: bits 0111
    // against an order of 0101 give 2. In the last case an order of 0 counts as 1. The row's
    // quantity is the upper limit throughout.
    int32_t PiecesOf(const TrackRow& row) const {
        if (row.LinkGroup && row.Parts && !Row_IsPortion(row))
            return std::min<int>(std::popcount(row.Parts & Order.Parts), row.Quantity);
        if (Order.Whole[row.WorkIndex]) return row.Quantity;
        if (Row_IsPortion(row) && Order.Shared[row.WorkIndex])
            return std::min<int>(Order.Quantity * row.Portions, row.Quantity);
        const uint16_t asked = Is(row, RowType::Covers) && Order.Covers ? Order.Covers : Order.Quantity;
        return std::min<int32_t>(std::max<uint16_t>(asked, 1), row.Quantity);
    }

    TrackRow TakeItem(TrackRow& row, int index) {
        TrackRow part = row;
        part.Quantity = static_cast<uint16_t>(Moved);
        // Divides first, so the remainder stays behind: of 1000 for 3 pieces, 2 take 666 and leave
        // 334. When all pieces go, the copy already has the full amount.
        if (Moved < Before && !Is(row, RowType::OpenCombo)) part.Amount = row.Amount / Before * Moved;
        if (row.LinkGroup && row.Parts) {
            part.Parts = row.Parts & Order.Parts;
            if (Moved < Before && Menu_IncludesItems(row) && !Row_IsPortion(row))
                part.Amount = Track_AmountOfParts(Source, index, part.Parts);
            row.Parts &= ~Order.Parts;
        }
        row.Quantity -= Moved;
        Row_ShareNewPieces(part, row);
        // The amount of an open combo is not divided: both bills carry the same one, and Give does
        // not add it up either.
        if (!Is(row, RowType::OpenCombo)) row.Amount -= part.Amount;
        ShareSumInExtra(row, part, Before - Moved, Before);
        return part;
    }

    TrackRow TakeAttached(TrackRow& row) const {
        TrackRow part = row;
        // Rounding by the piece can exceed what is there: 3 for 5 pieces is 1 each, so 4 pieces
        // would take 4. The limit keeps the rest from falling below 0.
        if (Moved < Before) part.Amount = std::min<uint32_t>(Amount_DivRound(row.Amount, Before) * Moved, row.Amount);
        row.Amount -= part.Amount;
        ShareSumInExtra(row, part, Before - Moved, Before);
        return part;
    }

    // Adds to the row that it was once a part of, or finds its place among the others.
    bool Give(TrackRow part) {
        part.Marked = 0;
        const int own = Find(part.WorkIndex);
        if (own >= 0) {
            TrackRow& row = Target.Row[own];
            if (Heads(row)) Row_JoinNewPieces(row, part), row.Quantity += part.Quantity;
            if (!Is(row, RowType::OpenCombo)) row.Amount += part.Amount;
            row.Parts |= part.LinkGroup ? part.Parts : 0;
            AddSumInExtra(row, part);
            return true;
        }
        if (Is(part, RowType::Info) && !GiveText(part)) return false;
        const auto slot = Track_SlotFor(Target, Source.WaiterSlots[part.WaiterSlot % WaiterRoom]);
        if (slot) part.WaiterSlot = *slot;
        Target.HasStockItems |= part.StockTracked;
        // Keeps the target in the order of WorkIndex, so an attached row lands behind the item
        // that went before it.
        const int next = FindRow(Target, [&](const TrackRow& row) { return row.WorkIndex > part.WorkIndex; });
        return InsertRows(Target, next >= 0 ? next : Target.RowCount, {&part, 1});
    }

    // The row refers to its text by index, so the text is copied and the index changed to its
    // place in the target.
    bool GiveText(TrackRow& info) {
        if (Target.ExtraRecordCount >= TextRoom || info.Item >= TextRoom) return false;
        Target.Texts[Target.ExtraRecordCount] = Source.Texts[info.Item];
        info.Item = Target.ExtraRecordCount++;
        return true;
    }

    // Percentages on a subtotal hold in both bills; a fixed amount is shared by what each bill comes to, and what
    // chosen items have earned by who has them.
    bool ShareSubtotal(int subtotal) {
        const int end = EndOfRun(Source, subtotal, IsOnSubtotal);
        // Starts with the subtotal itself, and does nothing when no adjustment follows it. The
        // copies begin at 0, because ShareAmount adds up both sides and would count the amount
        // twice.
        for (int i = subtotal; i < end && end > subtotal + 1; ++i) {
            TrackRow row = Source.Row[i];
            row.Amount = 0;
            if (Find(row.WorkIndex) < 0 && !Give(row)) return false;
        }
        for (int i = subtotal + 1; i < end; ++i) {
            if (RowTypes{RowType::FixedDiscount, RowType::FixedSurcharge, RowType::Promotion}(Source.Row[i]))
                ShareAmount(subtotal, i);
        }
        return true;
    }

    // Adds up both sides before dividing, so what an earlier transfer has split is divided anew
    // and the sum stays the same. If the worths come to 0, the subtotals decide: a discount of
    // 1000 with 3000 in the target and 7000 in the source becomes 300 and 700.
    void ShareAmount(int subtotal, int adjustment) {
        Track_Recompute(Target);
        Track_Recompute(Source);
        TrackRow &rest = Source.Row[adjustment], &share = Target.Row[Find(rest.WorkIndex)];
        int64_t own = Offer_Worth(Target, rest), both = own + Offer_Worth(Source, rest);
        if (both == 0) {
            own = Target.Row[Find(Source.Row[subtotal].WorkIndex)].Amount;
            both = own + Source.Row[subtotal].Amount;
        }
        const int32_t whole = rest.Amount + share.Amount;
        share.Amount = Amount_DivRound(whole * own, both);
        rest.Amount = whole - share.Amount;
    }

    int Find(uint8_t workIndex) const { return Track_FindRowId(Target, workIndex); }

    // Attached rows take none of the branches below and keep the answer given for their head, so
    // the rows must be asked about in order. A subtotal or a row for the whole bill goes when
    // nothing but courses is left above it.
    void Tidy() {
        bool gone = false, anyBefore = false;
        DropRows(Source, [&](const TrackRow& row) {
            if (Heads(row) || Is(row, RowType::Payment))
                gone = row.Quantity == 0;
            else if (Is(row, RowType::Subtotal) || Row_IsForBill(row))
                gone = !anyBefore;
            else if (!AttachedRows(row))
                gone = false;
            anyBefore |= !gone && !Is(row, RowType::Course);
            Lost += gone && row.Fresh;
            return gone;
        });
        DropOffersOfOthers(Source);
        DropOffersOfOthers(Target);
        Track_CompactInfoTexts(Source);
        Track_Recompute(Source);
        Track_Recompute(Target);
    }

    const TransferOrder& Order;
    int32_t Before = 1, Moved = 0; // pieces of the last item
};

} // namespace

int Track_FindRowId(const TrackRecord& bill, uint8_t workIndex) {
    return FindRow(bill, [=](const TrackRow& row) { return row.WorkIndex == workIndex; });
}

// Walks upwards, so a subtotal is met before the rows it sums. With beer, a subtotal, wine and a
// marked subtotal, wine is marked and beer is not, because the unmarked subtotal ends the stretch.
void Track_ExtendSubtotalMarks(TrackRecord& bill) {
    bool covered = false;
    for (int i = bill.RowCount - 1; i >= 0; --i) {
        if (Is(bill.Row[i], RowType::Subtotal)) {
            covered = bill.Row[i].Marked;
            const int end = covered ? EndOfRun(bill, i, AdjustmentRows) : i;
            for (int row = i + 1; row < end; ++row) Track_Mark(bill, row, true);
        } else if (covered) {
            Track_Mark(bill, i, true);
        }
    }
}

int Track_TransferMarked(TrackRecord& target, TrackRecord& source, const TransferOrder& order) {
    TrackRecord marked = source;
    Track_ExtendSubtotalMarks(marked);
    Transfer transfer(target, marked, order);
    if (!transfer.Run()) return -1;
    target = transfer.Target;
    source = transfer.Source;
    return transfer.Lost;
}
