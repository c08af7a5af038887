/*
 * Turns the rows of one bill into additions to a StatBatch. A single walk follows the order of the
 * rows: a sold line fills Now, and the condiments, modifiers and discounts behind it are booked on
 * that line, while discounts behind a subtotal are spread over the groups. Sums by waiter slot and
 * spread amounts by group reach the batch after the last row, because later rows can still change
 * them. Gifts bring no sales amount and are summed by VAT code in the caller's SettlementTotals.
 * Two smaller functions book a split part's own discount and its amount on the cover counters.
 */
#include "reports/booking/BookItems.h"

#include "bill/DrinkCards.h"
#include "bill/OfferShares.h"
#include "bill/TrackTotals.h"
#include "core/Money.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/RowLook.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/records/Discounts.h"
#include "data/records/Modifiers.h"
#include "data/records/Waiters.h"
#include "data/system/SetupRecord.h"
#include "reports/booking/GroupSales.h"

#include <algorithm>
#include <numeric>

namespace {

constexpr int CountersOfKind = 2; // of a cover charge: sold and offered
constexpr int AtCounter = 7;      // as a kind of track
constexpr uint16_t NoRecord = 9;  // as the quantity of a surcharge: it comes from no record
constexpr uint16_t BillDiscountRecord = 10;
constexpr uint8_t GroupOnly = 1; // the second counter of a group
constexpr uint8_t Offered = 1;   // and of a cover charge

// One who is no longer in the table counts as the last one.
uint16_t WaiterIn(const TrackRecord& bill, int slot) {
    // A slot of WaiterRoom means that no line has begun. It yields 0, which callers take as "no
    // waiter", and the slots of the bill are not read past their end.
    if (slot >= WaiterRoom) return 0;
    const uint16_t number = bill.WaiterSlots[slot];
    CWaiterCursor waiter;
    return number == 0 || waiter.Read(number) ? number : Table_Capacity<WaiterRecord>();
}

// Lives for one walk over one bill. The order of the rows carries meaning: Now and Subtotal tell
// what the next row applies to, so rows can't be booked singly or in another order.
class ItemWalk {
public:
    ItemWalk(StatBatch& batch, const TrackRecord& bill, bool isCounted, SettlementTotals& totals)
        : Batch(batch), Bill(bill), IsCounted(isCounted), Totals(totals) {}

    void Run() {
        for (const TrackRow& row : Rows(Bill)) {
            if (Is(row, RowType::FixedText)) break; // what follows changes only this part, whose total tells it
            if (Row_Counts(Bill, row)) Take(row);
        }
        // These steps need the finished walk: spread discounts went to Groups alone, promotions
        // may have lowered Sold of earlier slots, and BookCovers needs the complete OfferedInAll
        // and Covers.
        Groups.Book(Batch);
        BookSlots();
        BookCovers();
    }

private:
    // What the rows behind an item or a department belong to.
    struct Line {
        uint16_t Item = 0, Group = 0, Waiter = 0;
        // Stays at WaiterRoom until a line begins, and again behind a drink card. MoveGroup then
        // books amounts to no group.
        int Slot = WaiterRoom;
        int32_t Quantity = 0;
        int Vat = Untaxed;
        bool IsOffered = false;
        bool CountsModifiers = false;
    };

    // Departments and day menus must be asked for first: a day menu is among ItemRows too, and
    // Sell would look up its number as that of an item.
    void Take(const TrackRow& row) {
        if (Is(row, RowType::Department) || Is(row, RowType::DayMenu)) return SellGroup(row);
        if (ItemRows(row)) return Sell(row);
        if (Is(row, RowType::Covers)) return Cover(row);
        if (Is(row, RowType::Promotion)) return Promote(row);
        if (Is(row, RowType::Subtotal)) {
            Subtotal = static_cast<int32_t>(row.Amount);
            // The last line may have been a gift while the subtotal is not. Without this a
            // discount on the subtotal would be booked as part of that gift.
            Now.IsOffered = row.SecondTotal;
        } else if (AdjustmentRows(row)) {
            Adjust(row);
        } else if ((CondimentRows + ModifierRows)(row)) {
            Change(row);
        }
    }

    // A new line ends the reach of a subtotal: with Subtotal at 0 the adjustments that follow
    // apply to this line again.
    void Begin(const TrackRow& row) {
        Subtotal = 0;
        Now = {};
        Now.Slot = Row_BookedSlot(Bill, row);
        Now.Waiter = WaiterIn(Bill, Now.Slot);
        Now.IsOffered = row.SecondTotal;
        // A VAT code out of range becomes Untaxed, which OfferVat leaves out, so Totals.Offered is
        // indexed with valid codes only.
        Now.Vat = row.VatCode < VatCount ? row.VatCode : Untaxed;
        Now.Quantity = QuantityOf(row);
    }

    // When an earlier part has counted the shared items, those marked by ExtraSelection bring 0
    // pieces here, but still their amount.
    int32_t QuantityOf(const TrackRow& row) const { return IsCounted && row.ExtraSelection != 0 ? 0 : Row_Pieces(row); }

    void Sell(const TrackRow& row) {
        CPluCursor item;
        item.Read(row.Item);
        // A drink card is booked under its item number alone, for no group and no waiter. Now is
        // emptied so that rows behind it don't fall to the line before the card.
        if (item.Record.Type == PluType::DrinkCard) {
            Now = {};
            const int32_t worth = Row_IsFree(row) ? 0 : DrinkCard_Worth(Bill, row, item.Record);
            return Batch.Add(StatOf(StatKind::Item, row.Item), QuantityOf(row), worth);
        }
        Begin(row);
        Now.Item = row.Item;
        Now.Group = item.Record.GroupIndex;
        Now.CountsModifiers = item.Record.OnReporting;

        const auto amount = static_cast<int32_t>(row.Amount);
        // A gift still counts its pieces for the item and its group, but with amount 0. What it
        // was worth goes through Offer instead.
        const int32_t sold = Now.IsOffered ? 0 : amount;
        Batch.Add(StatOf(StatKind::Item, Now.Item), Now.Quantity, sold);
        Batch.Add(GroupCounter(Now.Group), Now.Quantity, sold);
        if (Now.IsOffered) {
            Offer(Now.Quantity, amount);
        } else {
            Groups.Add(Now.Group, amount);
            // A line with an OfferReason stays out of what its waiter sold. It is booked below as
            // wasted, with its OfferedAmount.
            if (row.OfferReason == 0) CountForWaiter(Now.Quantity, amount);
        }
        if (row.OfferReason != 0)
            Batch.Add(StatOf(Now.Waiter, Wasted_As(row.OfferReason)), Now.Quantity, row.OfferedAmount);
    }

    // Now.Item stays 0 here, so a gift gets no entry by waiter and item, and a sale gives the
    // waiter's slot an amount without pieces.
    void SellGroup(const TrackRow& row) {
        Begin(row);
        Now.Group = Row_BookedRecord(row);
        const auto amount = static_cast<int32_t>(row.Amount);
        if (Now.IsOffered) return Offer(Now.Quantity, amount);
        const StatPlace place = Now.Group ? StatOf(StatKind::Group, Now.Group, GroupOnly) : GroupCounter(0);
        Batch.Add(place, Now.Quantity, amount);
        Groups.Add(Now.Group, amount);
        if (Now.Waiter != 0) Sold[Now.Slot].Amount += amount;
    }

    // Keeps two sums in step: by waiter and item in the batch, and by slot in Sold. Changes of
    // price pass quantity 0, as Sell has already counted the pieces.
    void CountForWaiter(int32_t quantity, int32_t amount) {
        if (Now.Waiter == 0) return;
        Batch.Add({StatKind::WaiterSold, Now.Waiter, Now.Item}, quantity, amount);
        Sold[Now.Slot].Quantity += quantity;
        Sold[Now.Slot].Amount += amount;
    }

    // Takes signed amounts: a discount on a gift lowers both sums here, but not GivenAway, which
    // grows in GiveAway and Cover.
    void OfferVat(int32_t amount) {
        OfferedInAll += amount;
        if (Now.Vat != Untaxed) Totals.Offered[Now.Vat] += amount;
    }

    void Offer(int32_t quantity, int32_t amount) {
        if (Now.Waiter != 0 && Now.Item != 0)
            Batch.Add({StatKind::WaiterOffered, Now.Waiter, Now.Item}, quantity, amount);
        GiveAway(quantity, amount);
    }

    void GiveAway(int32_t quantity, int32_t amount) {
        OfferVat(amount);
        GivenAway += amount;
        if (Now.Waiter != 0) NameGiver(Now.Slot, quantity, amount);
    }

    void NameGiver(uint8_t slot, int32_t quantity, int32_t amount) {
        OfferedBy[slot].Quantity += quantity;
        OfferedBy[slot].Amount += amount;
    }

    // The guests may have paid a charge as well. A discount makes a gift worth nothing less.
    void OfferAdjustment(int32_t amount) { amount > 0 ? GiveAway(0, amount) : OfferVat(amount); }

    void MoveGroup(int32_t amount) {
        if (Now.Slot == WaiterRoom) return Groups.AddToNone(amount); // behind the covers
        ChangeGroup(Now.Group, amount);
    }

    // Needs both calls: the batch gets the amount at once, while Groups must know it as well,
    // since later discounts are spread over what the groups hold.
    void ChangeGroup(uint16_t group, int32_t amount) {
        Batch.Add(GroupCounter(group), 0, amount);
        Groups.Add(group, amount);
    }

    static int SignOf(const TrackRow& row) { return AddingRows(row) ? 1 : -1; }

    // Condiments and modifiers change the price of their item.
    void Change(const TrackRow& row) {
        const int32_t amount = SignOf(row) * static_cast<int32_t>(row.Amount);
        if (Now.IsOffered || row.SecondTotal) return Offer(0, amount);
        if (CondimentRows(row)) {
            // A condiment has a counter of its own, with the pieces of its item. A modifier has
            // its amount added to the item instead, with quantity 0. Both change the sums of the
            // waiter and the group.
            Batch.Add(StatOf(StatKind::Condiment, row.Item), Now.Quantity, amount);
        } else {
            Batch.Add(StatOf(StatKind::Item, Now.Item), 0, amount);
            if (Now.CountsModifiers) CountModifier(row);
        }
        CountForWaiter(0, amount);
        MoveGroup(amount);
    }

    void CountModifier(const TrackRow& row) {
        CModifierCursor modifier;
        if (!modifier.Read(row.Item) || !modifier.Record.OnReporting) return;
        const bool isMeasured = AddingRows(row) && modifier.Record.Type == ModifierType::Measure;
        const int64_t pieces = HasSumInExtra(row) ? 1 : Now.Quantity; // a scale weighs them together
        // Three pieces with a Measure of 500 give 3 * 500 / 1000 = 1, as the division drops the
        // rest. The product is formed in 64 bits so that it can't overflow.
        const int64_t quantity = isMeasured ? pieces * row.Measure / 1000 : pieces;
        Batch.AddModifier(Now.Item, row.Item, static_cast<int32_t>(quantity),
                          SignOf(row) * static_cast<int32_t>(row.Amount));
    }

    // Discounts and surcharges, on the line before them or on the subtotal.
    void Adjust(const TrackRow& row) {
        const auto amount = static_cast<int32_t>(row.Amount);
        if (Now.IsOffered || row.SecondTotal) return OfferAdjustment(SignOf(row) * amount);
        const uint16_t withoutRecord = DiscountRows(row) ? AdjustmentDiscount : AdjustmentSurcharge; // by such a key
        // A surcharge with quantity NoRecord gets no entry among the discounts, but its amount
        // still changes the groups below. The entry holds the amount without a sign; the groups
        // get it with one.
        if (DiscountRows(row) || row.Quantity != NoRecord)
            Batch.Add(StatOf(StatKind::Discount, row.Item ? row.Item : withoutRecord), 1, amount);
        // Behind a subtotal the amount belongs to all groups, else to the group of the current
        // line. Sold is left alone either way: these adjustments don't change what a waiter has
        // sold.
        if (Subtotal != 0)
            Spread(row, SignOf(row));
        else
            MoveGroup(SignOf(row) * amount);
    }

    void Spread(const TrackRow& row, int sign) {
        const auto amount = static_cast<int32_t>(row.Amount);
        // The journal gives percentages back as amounts. Each group must lose the very cents that it got.
        const bool wasPercent =
            row.Quantity > 1 && row.Item != BillDiscountRecord && amount == Amount_Percent(Subtotal, row.Quantity);
        // A percentage is spread by its rate, any other amount in relation to the subtotal. The
        // groups' sums depend on picking the same way here as when the discount was given.
        if (wasPercent || Is(row, RowType::PercentDiscount) || Is(row, RowType::PercentSurcharge))
            Groups.SpreadPercent(amount, row.Quantity, sign);
        else
            Groups.SpreadAmount(amount, Subtotal, sign);
    }

    void Cover(const TrackRow& row) {
        const auto amount = static_cast<int32_t>(row.Amount);
        const int32_t quantity = QuantityOf(row);
        Covers += quantity;
        IsShare |= row.ExtraSelection != 0;
        // With several rows of covers the first one names the record under which BookCovers books
        // the whole bill.
        if (CoverRecord == 0) CoverRecord = row.Item;
        Batch.Add(StatOf(StatKind::Discount, row.Item, row.SecondTotal ? Offered : 0), quantity, amount);
        if (row.SecondTotal) {
            OfferedInAll += amount;
            GivenAway += amount;
            // Covers begin no line, so the giver comes from the row's own slot and not from Now,
            // which may still describe an earlier line.
            NameGiver(row.WaiterSlot, quantity, amount);
            if (row.VatCode < VatCount) Totals.Offered[row.VatCode] += amount;
            return;
        }
        Batch.Add(StatOf(Track_CreditedWaiter(Bill), WaiterItem::Covers), quantity, 0);
    }

    void Promote(const TrackRow& row) {
        const auto amount = static_cast<int32_t>(row.Amount);
        // Item numbers from BillItem::Discount on are promotions for the whole bill. They stay
        // sales even when the last line was a gift, unless the row itself is offered.
        const bool isForBill = row.Item >= BillItem::Discount;
        if (row.SecondTotal || (Now.IsOffered && !isForBill))
            return OfferAdjustment(isForBill ? Row_BillSign(row) * amount : -amount);
        if (isForBill) return PromoteBill(row);
        if (row.Item >= BillItem::First || !LowersTotal(row.Promo)) return;
        Batch.Add(StatOf(StatKind::Promotion, row.Item), row.Promo == PromoKind::Extra ? row.Quantity : Now.Quantity,
                  amount);
        // Each line that earned the promotion bears its share: 300 split into 200 and 100 takes
        // 200 from the first line's group and waiter slot and 100 from the second's. The current
        // line doesn't matter then.
        const auto shares = Offer_Shares(Bill, row);
        for (const auto& [line, share] : shares) {
            ChangeGroup(Row_Group(line), -share);
            const uint8_t slot = Row_BookedSlot(Bill, line);
            if (WaiterIn(Bill, slot) != 0) Sold[slot].Amount -= share;
        }
        if (!shares.empty()) return;
        // Without shares the current line's waiter bears it all. The group of that line does too,
        // unless the promotion is on the total, which is spread over all groups.
        if (Now.Waiter != 0) Sold[Now.Slot].Amount -= amount;
        if (row.Promo != PromoKind::Total) return MoveGroup(-amount);
        Groups.SpreadAmount(amount, BillSoFar(), -1);
    }

    void PromoteBill(const TrackRow& row) {
        const auto amount = static_cast<int32_t>(row.Amount);
        // These two kinds carry the number of their discount record in Quantity. Others are
        // counted under BillDiscountRecord.
        const bool byRecord = row.Item == BillItem::RecordDiscount || row.Item == BillItem::RecordSurcharge;
        Batch.Add(StatOf(StatKind::Discount, byRecord ? row.Quantity : BillDiscountRecord), 1, amount);
        Groups.SpreadAmount(amount, BillSoFar(), Row_BillSign(row));
    }

    // Without a subtotal before it, a discount on the bill refers to what the groups hold up to
    // this row.
    int32_t BillSoFar() const { return Subtotal != 0 ? Subtotal : Groups.Total(); }

    void BookSlots() {
        // Slots are filled from the front, so the first empty one ends the list.
        for (int slot = 0; slot < WaiterRoom && Bill.WaiterSlots[slot] != 0; slot++) {
            const uint16_t waiter = WaiterIn(Bill, slot);
            const auto add = [&](WaiterItem item, int32_t quantity, int32_t amount) {
                Batch.Add(StatOf(waiter, item), quantity, amount);
            };
            add(WaiterItem::Sold, Sold[slot].Quantity, Sold[slot].Amount);
            add(WaiterItem::WaiterCommission, 0, Bill.WaiterShares[slot]);
            add(WaiterItem::ItemCommission, 0, Bill.ItemShares[slot]);
            // A bottle's last portions are no pieces, but the report doesn't list what has none.
            StatSum offered = OfferedBy[slot];
            if (offered.Amount != 0) offered.Quantity = std::max(offered.Quantity, 1);
            const bool isSelf = Bill.ServiceMode == BillOffer::Self;
            if (!Track_HasOneGiver(Bill))
                add(isSelf ? WaiterItem::SelfOffered : WaiterItem::RowsOffered, offered.Quantity, offered.Amount);
        }
        // If one waiter gave away the whole bill, it counts once for him with everything given, in
        // place of the sums by slot above.
        if (Track_HasOneGiver(Bill))
            Batch.Add(StatOf(WaiterIn(Bill, Bill.SecondTotalSlot), WaiterItem::BillsOffered), 1, GivenAway);
    }

    // What a guest leaves, by kind of track: covers and amounts, sold and offered.
    void BookCovers() {
        const bool isReopened = Bill.State == BillState::Reopened;
        // A sale at the counter counts as one guest, under record 1 and counter 7 * 2 = 14. A
        // reopened bill is treated like one of a table.
        if (!IsTableBill(Bill) && !isReopened) {
            if (Bill.ServiceMode != BillOffer::Self)
                Batch.Add(StatOf(StatKind::Cover, 1, AtCounter * CountersOfKind), 1, Bill.RunningTotal);
            return;
        }
        if (CoverRecord == 0) return;
        const int32_t least = IsShare ? 0 : 1; // another guest's share has counted them
        const int32_t covers = Bill.ClosedOnce ? Bill.Covers : std::max(Covers, least);
        // Each kind has a pair of counters: kind 2 books what was sold on 4 and what was offered
        // on 5.
        const auto part = static_cast<uint8_t>(Bill.Kind * CountersOfKind);
        if (Bill.ServiceMode == BillOffer::Whole && OfferedInAll > 0)
            Batch.Add(StatOf(StatKind::Cover, CoverRecord, part + Offered), covers, OfferedInAll);
        if (Bill.RunningTotal != 0) Batch.Add(StatOf(StatKind::Cover, CoverRecord, part), covers, Bill.RunningTotal);
    }

    StatBatch& Batch;
    const TrackRecord& Bill;
    const bool IsCounted;
    SettlementTotals& Totals;
    GroupSales Groups;
    Line Now;
    int32_t Subtotal = 0; // not 0: discounts apply to it
    int32_t OfferedInAll = 0;
    int32_t GivenAway = 0; // without discounts: whoever gives one first would hide what the rest was worth
    // The additional last entry belongs to slot WaiterRoom. BookSlots stops before it, so it is
    // never booked.
    std::array<StatSum, WaiterRoom + 1> Sold{}, OfferedBy{};
    int32_t Covers = 0;
    bool IsShare = false;
    uint16_t CoverRecord = 0;
};

} // namespace

void BookItems(StatBatch& batch, const TrackRecord& bill, bool isCounted, SettlementTotals& totals) {
    ItemWalk(batch, bill, isCounted, totals).Run();
}

void BookPartDiscount(StatBatch& batch, const TrackRecord& part) {
    // Above 0 the customer paid less than his rows cost. With 1000 and 900 a discount of 100 is
    // booked and group 0 loses 100; with 1000 and 1050 it is a surcharge of 50, and group 0 gains
    // it.
    int32_t discount = static_cast<int32_t>(part.PartsTotal) - part.RunningTotal;
    if (discount == 0) return;
    // With 1100 for the rows and 1080 to pay, an AddedVat of 100 and VAT amounts of 80 in all
    // explain the 20 between them. The discount becomes 0 and nothing is booked.
    if (Setup().TaxExcluded) // groups are counted without it, and who has a VAT of his own is given nothing
        discount -= part.AddedVat - std::accumulate(std::begin(part.VatAmount), std::end(part.VatAmount), 0);
    if (discount == 0) return;
    const uint16_t record = discount > 0 ? BillDiscountRecord : uint16_t{AdjustmentSurcharge};
    batch.Add(StatOf(StatKind::Discount, record), 1, std::abs(discount));
    batch.Add(GroupCounter(0), 0, -discount);
}

// Adds to the same counters as BookCovers, but with quantity 0, so that the average per guest is
// not lowered by guests counted twice. A table's part without covers books nothing.
void BookShareOfCovers(StatBatch& batch, const TrackRecord& part) {
    const int covers = FindRow(part, RowTypes{RowType::Covers});
    const bool isReopened = part.State == BillState::Reopened;
    if (!IsTableBill(part) && !isReopened) {
        batch.Add(StatOf(StatKind::Cover, 1, AtCounter * CountersOfKind), 0, part.RunningTotal);
    } else if (covers >= 0) {
        const auto counter = static_cast<uint8_t>(part.Kind * CountersOfKind);
        batch.Add(StatOf(StatKind::Cover, part.Row[covers].Item, counter), 0, part.RunningTotal);
    }
}
