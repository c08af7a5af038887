/*
 * Starts and stamps bills, and repairs what refers to waiters, texts and rows by place. Rows name
 * a waiter by slot, and Info rows and events name a text by its index, so whatever moves an entry
 * must renumber those who point to it. Track_CompactInfoTexts therefore passes the old texts on to
 * Track_KeepTextsOfEvents. The functions that order modifiers share PlaceBefore and differ in the
 * rows that a modifier may pass.
 */
#include "data/bill/RowUpkeep.h"

#include "core/DateTime.h"
#include "data/bill/Rows.h"
#include "data/records/Waiters.h"
#include "data/system/SetupRecord.h"

namespace {

// Who has only looked at the bill makes room for an eighth waiter. The owner keeps the first place.
void ReplaceIdleWaiter(TrackRecord& bill, uint16_t waiter) {
    for (uint8_t slot = WaiterRoom - 1; slot > 0; --slot) {
        const auto isHis = [&](const TrackRow& row) { return row.WaiterSlot == slot; };
        // A slot with voids, the second total or a row of its own still counts for its waiter and
        // can't be given away.
        const bool isUsed = bill.VoidQuantities[slot] || bill.VoidAmounts[slot] || bill.SecondTotalSlot == slot;
        if (isUsed || AnyRow(bill, isHis)) continue;
        bill.WaiterSlots[slot] = waiter;
        return;
    }
}

// The first place names the owner; who had it moves to a free one, else to the last, with what he has taken back or
// given away.
void PutOwnerFirst(TrackRecord& bill, uint16_t owner) {
    auto& slots = bill.WaiterSlots;
    // An owner who is in the first place already is found there; the swaps below then change
    // nothing.
    const auto isPlace = [&](uint16_t waiter) { return waiter == owner || waiter == 0; };
    auto* place = std::ranges::find_if(slots, isPlace);
    if (place == std::end(slots)) --place;
    *place = +slots[0];
    slots[0] = owner;
    const auto other = static_cast<uint8_t>(place - std::begin(slots));
    // With slots 5, 7, 9 and new owner 9 they become 9, 7, 5: what pointed to slot 0 now points to
    // 2, and the reverse.
    const auto follow = [=](uint8_t slot) { return slot == 0 ? other : slot == other ? uint8_t{0} : slot; };
    for (TrackRow& row : Rows(bill))
        if (Row_NamesGiver(row)) row.WaiterSlot = follow(row.WaiterSlot);
    bill.SecondTotalSlot = follow(bill.SecondTotalSlot);
    bill.CurrentWaiterSlot = follow(bill.CurrentWaiterSlot);
    // Voids are kept by slot, so they have to move along with their waiters.
    std::swap(bill.VoidQuantities[0], bill.VoidQuantities[other]);
    std::swap(bill.VoidAmounts[0], bill.VoidAmounts[other]);
}

} // namespace

void Track_New(TrackRecord& bill) {
    // Must be read before the reset below, which clears the operator too.
    const uint16_t waiter = bill.CurrentOperator;
    bill = {};
    bill.VatOverride = NoVat;
    bill.SplitCovers = 1;
    // Groups count from 1, since 0 means that a row is in none.
    bill.NextLinkGroup = 1;
    bill.Terminal = Setup().PosNumber;
    bill.CurrentOperator = bill.Waiter = bill.Operator = waiter;
    bill.WaiterSlots[0] = waiter;
    CWaiterCursor learner;
    bill.Training = learner.Read(waiter) && learner.Record.Training;
}

std::optional<uint8_t> Track_SlotFor(TrackRecord& bill, uint16_t waiter) {
    // Waiter 0 gets no slot, because 0 is the sign of a free one.
    for (uint8_t slot = 0; waiter != 0 && slot < WaiterRoom; ++slot) {
        if (bill.WaiterSlots[slot] != 0 && bill.WaiterSlots[slot] != waiter) continue;
        bill.WaiterSlots[slot] = waiter;
        return slot;
    }
    return std::nullopt;
}

bool Track_SetWaiterSlot(TrackRecord& bill) {
    if (bill.CurrentOperator == 0) return false;
    if (!Track_SlotFor(bill, bill.CurrentOperator)) ReplaceIdleWaiter(bill, bill.CurrentOperator);
    // Asked again, as the replacement may have made room. If every slot was in use, the answer is
    // false and CurrentWaiterSlot stays.
    const auto slot = Track_SlotFor(bill, bill.CurrentOperator);
    if (slot) bill.CurrentWaiterSlot = *slot;
    return slot.has_value();
}

void Track_GiveTo(TrackRecord& bill, uint16_t owner) {
    if (owner && Setup().ReportToOwner & 1) PutOwnerFirst(bill, owner); // until there is one, the last keeps his sales
    bill.Waiter = owner;
}

void Track_StampNow(TrackRecord& bill) {
    const uint64_t now = Date_NowNumber();
    // The last six digits are the time as hhmmss, those before them the date as yymmdd.
    bill.StampDate = static_cast<uint32_t>(now / 1'000'000);
    bill.StampTime = static_cast<uint32_t>(now % 1'000'000);
}

void Track_StampOpening(TrackRecord& bill) {
    // A bill that is open keeps both its opening and its last stamp.
    if (bill.OpenDate != 0) return;
    Track_StampNow(bill);
    bill.OpenDate = bill.StampDate;
    bill.OpenTime = bill.StampTime;
}

bool Track_IsStampedAfter(const TrackHeader& bill, uint32_t yymmdd, uint32_t hhmm) {
    constexpr int mostMinutes = 10; // by which the clocks of two tills may differ
    // The seconds are cut off, 183005 becoming 1830, and a difference of exactly 10 minutes is not
    // enough.
    return Date_DiffMinutes(yymmdd, static_cast<int>(hhmm), bill.StampDate, bill.StampTime / 100) > mostMinutes;
}

void Track_ClearOrderEvents(TrackRecord& bill) {
    std::fill(std::begin(bill.Events), std::end(bill.Events), OrderEvent{});
    bill.EventCount = 0;
}

void Track_DropLeadingSubtotal(TrackRecord& bill) {
    int left = 0; // its guests may have been told the sum more than once
    // The first subtotal goes in any case, a further one directly behind it unless it is a row for
    // the whole bill.
    while (left < bill.RowCount && Is(bill.Row[left], RowType::Subtotal) &&
           (left == 0 || !Row_IsForBill(bill.Row[left])))
        left = EndOfRun(bill, left, AdjustmentRows);
    if (left == 0) return;
    // Has to come before the rows are dropped, since the lambda there counts left down. With 3
    // rows to drop and 2 saved, 2 are taken off and the count ends at 0.
    bill.SavedRowCount -= std::min<int>(left, bill.SavedRowCount);
    DropRows(bill, [&](const TrackRow&) { return left-- > 0; });
}

void Track_CompactInfoTexts(TrackRecord& bill) {
    ExtraRecord texts[TextRoom]{};
    int count = 0;
    for (TrackRow& row : Rows(bill)) {
        if (!Is(row, RowType::Info) || count == TextRoom) continue;
        // Texts are gathered in the order of the rows: Items 4 and 1 become 0 and 1. An Item out
        // of range gets a place with an empty text.
        if (row.Item < TextRoom) texts[count] = bill.Texts[row.Item];
        row.Item = static_cast<uint16_t>(count++);
    }
    // After the swap texts holds the old places, by which the events still go.
    std::swap(texts, bill.Texts);
    bill.ExtraRecordCount = count;
    Track_KeepTextsOfEvents(bill, texts);
}

void Track_KeepTextsOfEvents(TrackRecord& bill, std::span<const ExtraRecord, TextRoom> before, uint8_t firstEvent) {
    for (int i = firstEvent; i < std::min<int>(bill.EventCount, EventRoom); i++) {
        OrderEvent& event = bill.Events[i];
        // The Item of other events is no place in Texts and must stay as it is.
        const bool hasText = !event.IsRound && event.Type == static_cast<uint32_t>(RowType::Info);
        if (!hasText || event.Item >= TextRoom) continue;
        const Stringx text = Text(before[event.Item].Text);
        uint16_t slot = 0;
        while (slot < bill.ExtraRecordCount && Text(bill.Texts[slot].Text) != text) slot++;
        // TextRoom means no text: what the kitchen knows needs no place of its own, and a full
        // table ends at the same number.
        if (slot == bill.ExtraRecordCount && event.KitchenKnows) slot = TextRoom;
        if (slot == bill.ExtraRecordCount && slot < TextRoom) {
            bill.Texts[slot] = before[event.Item];
            bill.ExtraRecordCount = slot + 1;
        }
        event.Item = slot;
    }
}

// The others stay where they are: a till whose answer was lost looks for the rows that it has sent.
void Track_DropTextsBehindRows(TrackRecord& bill) {
    int count = 0;
    for (const TrackRow& row : Rows(bill))
        if (Is(row, RowType::Info)) count = std::max(count, std::min<int>(row.Item + 1, TextRoom));
    bill.ExtraRecordCount = count;
}

// The first of the rows before the modifier that it passes, whatever notes stand between; its own place: there is none.
static int PlaceBefore(const TrackRecord& bill, int modifier, RowTypes passed) {
    constexpr RowTypes notes{RowType::Info, RowType::Instruction};
    int place = modifier;
    // For item, Addition, Info, modifier, with condiments to pass, the Info is crossed, the
    // Addition gives place 1 and the item ends the walk. Notes alone don't move the modifier.
    for (int at = modifier - 1; at >= 0 && (passed + notes)(bill.Row[at]); --at)
        if (passed(bill.Row[at])) place = at;
    return place;
}

bool Track_PutBeforeCondiments(TrackRecord& bill, int modifier) {
    const int place = PlaceBefore(bill, modifier, CondimentRows);
    // Puts the modifier at its new place and shifts the passed rows back by one, in their old
    // order.
    std::rotate(bill.Row + place, bill.Row + modifier, bill.Row + modifier + 1);
    return place != modifier;
}

void Track_OrderAdditionsAfterModifiers(TrackRecord& bill) {
    for (int i = 1; i < bill.RowCount; ++i)
        if (ModifierRows(bill.Row[i])) Track_PutBeforeCondiments(bill, i);
}

bool Track_OrderModifiersAfterItems(TrackRecord& bill) {
    // Info is passed here in its own right, so a modifier also moves before a text with no
    // condiment ahead of it.
    constexpr RowTypes passed = AdjustmentRows + CondimentRows + RowTypes{RowType::Info};
    bool moved = false;
    for (int i = 1; i < bill.RowCount; ++i) {
        if (!ModifierRows(bill.Row[i])) continue;
        const int to = PlaceBefore(bill, i, passed);
        if (to == i) continue;
        std::rotate(bill.Row + to, bill.Row + i, bill.Row + i + 1);
        moved = true;
    }
    return moved;
}
