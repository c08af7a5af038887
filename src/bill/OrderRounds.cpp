/*
 * Turns rows whose quantity was lowered into events of the bill's log. RowsOfRound picks the
 * reduced lines with the rows behind them, BeginRound writes a head or goes on with the last
 * round, and RowEvent works out what was lost. RoundQuantity carries the earlier count until an
 * event is written, then goes back to 0; RoundHeader is not 0 while a round is open. Dishes to be
 * cooked anew take the same path, as if they were taken back. Undoing puts an event back into its
 * row, and folding shortens a log that has no open round.
 */
#include "bill/OrderRounds.h"

#include "bill/Chronology.h"
#include "bill/KindCharge.h"
#include "bill/TimedItems.h"
#include "bill/VoidLog.h"
#include "bill/stock/StockControl.h"
#include "core/DateTime.h"
#include "core/Money.h"
#include "data/bill/OrderEvents.h"
#include "data/bill/RowSearch.h"
#include "data/bill/RowStates.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/records/Modifiers.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"

static constexpr RowTypes KitchenLines = LineRows - RowTypes{RowType::DayMenu};
static constexpr RowTypes Heads = LineRows + RowTypes{RowType::Covers};
static constexpr RowTypes FollowingRows = CondimentRows + ModifierRows + RowTypes{RowType::Info, RowType::Instruction};

// What the kitchen has, or no kitchen printer prints. The rows behind an item go with it, and a menu with its parts.
static bool IsOrdered(const TrackRecord& bill, const TrackRow& row, bool before) {
    // One sent row of its link is enough for a menu to count as ordered, even if its own row was
    // not sent.
    const auto isPartThere = [&](const TrackRow& part) { return part.Sent && part.LinkGroup == row.LinkGroup; };
    if (row.Sent || (row.Type == RowType::ComboMenu && AnyRow(bill, isPartThere))) return true;
    // Rows that are no items take over the answer for the row before them, so whoever walks the
    // bill has to pass on the last result.
    if (!ItemRows(row) || row.Type == RowType::DayMenu) return before;
    CPluCursor item;
    if (!item.Read(row.Item)) return false;
    const uint32_t cooks = Item_Cooks(bill, item.Record);
    if (cooks) return (row.PrinterMask & cooks) != 0; // another may be out of paper
    // No printer cooks it: an item then counts as ordered, while another row goes by what came
    // before.
    return row.Type == RowType::Item || before;
}

static bool KitchenHearsOf(const TrackRow& row, bool ordered) { return KitchenLines(row) && ordered && !row.OnHold; }

static bool IsItem(const OrderEvent& event) {
    return !event.IsRound && event.Type == static_cast<uint32_t>(RowType::Item);
}

static bool IsExtra(const OrderEvent& event) {
    return !event.IsRound && FollowingRows(static_cast<RowType>(event.Type));
}

// Until the kitchen has it once more, nothing else tells how many were served. 0: it isn't made again.
static uint16_t PiecesMadeAgain(const TrackRecord& bill, const TrackRow& row) {
    uint16_t pieces = 0;
    // Events are appended, so the last match is the newest and overwrites the earlier ones. It
    // goes by the item number: two lines of one item get the same answer.
    for (const OrderEvent& event : std::span(bill.Events, bill.EventCount))
        if (IsItem(event) && event.Component == MadeAgain && event.Item == row.Item) pieces = event.Quantity;
    return Is(row, RowType::Item) ? pieces : uint16_t{0};
}

bool Row_GuestKnows(const TrackRecord& bill, const TrackRow& row) {
    // Stored only because its order was taken to this table, or waits
    const bool isNew = LineRows(row) && bill.MarksDiscounts && !row.OnPreBill && !row.Sent;
    // Whoever takes it back is asked why, for which the log of voids has no place.
    const bool hasReason = Setup().ReasonOnRefund && RowTypes{RowType::Item, RowType::ComboMenu}(row);
    // A row that was not saved is unknown to the guest, whatever else holds.
    return row.Saved && (hasReason || (bill.Provisional && !isNew) || PiecesMadeAgain(bill, row));
}

bool Row_IsOfRound(const TrackRecord& bill, int index) {
    const TrackRow& row = bill.Row[index];
    if (LineRows(row) && Row_GuestKnows(bill, row)) return true;
    // With false, a row that would have to go by the one before it counts as not ordered.
    return Row_IsStored(bill, index) && KitchenHearsOf(row, IsOrdered(bill, row, false));
}

bool Row_IsToBeMade(const TrackRecord& bill, const TrackRow& row) {
    // With RoundQuantity 2 and Quantity 3 the kitchen has two and lacks one, so the dish as a
    // whole is not to be made.
    const bool hasGrown = row.RoundQuantity && row.RoundQuantity < row.Quantity; // the kitchen has some
    CPluCursor item;
    if (!Is(row, RowType::Item) || row.Sent || hasGrown || !item.Read(row.Item)) return false;
    const uint32_t cooks = Item_Cooks(bill, item.Record);
    return cooks && !(row.PrinterMask & cooks);
}

uint16_t Row_PiecesOfRound(const TrackRecord& bill, int index) {
    const TrackRow& row = bill.Row[index];
    if (!Row_IsOfRound(bill, index)) return 0;
    // A count noted earlier wins, since Quantity may have been lowered by now. Without one, a dish
    // that no cook has gives the pieces served before it was made again or, on a pre-bill, those
    // that are not new: 5 pieces with 2 new ones give 3.
    if (row.RoundQuantity) return row.RoundQuantity;
    if (!Row_IsToBeMade(bill, row)) return row.Quantity;
    if (const uint16_t served = PiecesMadeAgain(bill, row)) return std::min<uint16_t>(served, row.Quantity);
    return row.Quantity - (row.OnPreBill ? row.NewPieces : 0);
}

struct TakenRow {
    int Index;
    bool KitchenHears;
};

// The items of which less is left than was sent or stood on the pre-bill, and the rows that belong to them.
static std::vector<TakenRow> RowsOfRound(const TrackRecord& bill, int count, bool onlyNew) {
    std::vector<TakenRow> taken;
    bool ordered = false, follows = false, kitchenHears = false;
    const int lastSaved = FindRowBack(bill, [](const TrackRow& row) { return row.Saved; });
    // The range then grows to the last saved row, and unsaved heads are passed over in the loop
    // instead.
    const bool isMixed = count > 0 && lastSaved >= count; // new rows of an earlier course push stored ones down
    if (isMixed) count = lastSaved + 1;
    if (count > 0) count = EndOfRun(bill, count - 1, FollowingRows); // with what was added to the last one
    for (int i = 0; i < count; ++i) {
        const TrackRow& row = bill.Row[i];
        ordered = IsOrdered(bill, row, ordered);
        if (Heads(row)) {
            const bool isNew = isMixed && !row.Saved;
            // Down from 3 to 1 is a reduction, but with onlyNew nothing may be left. A
            // RoundQuantity of 0 says that there is nothing to tell.
            const bool reduced = !isNew && row.Quantity < row.RoundQuantity && (!onlyNew || row.Quantity == 0);
            kitchenHears = KitchenHearsOf(row, ordered);
            // Both flags hold until the next head, so the rows behind an item share its fate and
            // are not judged on their own.
            follows = reduced && (kitchenHears || Row_GuestKnows(bill, row));
        }
        if (follows && (Heads + FollowingRows)(row)) taken.push_back({i, kitchenHears});
    }
    return taken;
}

static OrderEvent RoundHead(const TrackRecord& bill) {
    OrderEvent head{};
    head.IsRound = 1;
    // In a head, OnScale holds whether the bill was provisional. GoesOnWithLastRound and
    // JoinEvents compare it, to keep such rounds apart from the others.
    head.OnScale = bill.Provisional;
    head.RoundTime = static_cast<uint32_t>(Date_NowNumber() / 100);
    head.Operator = bill.CurrentOperator;
    return head;
}

// The place of its head; -1: it has none.
static int RoundOf(const TrackRecord& bill, int event) {
    while (event >= 0 && !bill.Events[event].IsRound) --event;
    return event;
}

static int LastRound(const TrackRecord& bill) { return RoundOf(bill, bill.EventCount - 1); }

// Once the log fills up, a waiter's next round goes on with his last one: heads would take half of the room.
static bool GoesOnWithLastRound(const TrackRecord& bill) {
    const int head = LastRound(bill);
    // Up to a third of the room, a new round gets a head of its own. Later, a head that names
    // printers is still not gone on with, as its PrintersTold applies to the whole round.
    if (head < 0 || bill.EventCount <= EventRoom / 3) return false;
    const OrderEvent& last = bill.Events[head];
    return last.Operator == bill.CurrentOperator && last.OnScale == bill.Provisional && last.PrintersTold == 0;
}

// A RoundHeader other than 0 means that the round is open and has its head.
static bool NeedsHead(const TrackRecord& bill) { return !bill.RoundHeader && !GoesOnWithLastRound(bill); }

// Of a dish that some of its cooks lack, for want of paper: they never had it.
static uint32_t WhoLacks(const TrackRecord& bill, const TrackRow& row) {
    CPluCursor item;
    if (!Is(row, RowType::Item) || row.Sent || !item.Read(row.Item)) return 0;
    // Cooks 0b011 with a PrinterMask of 0b001 leave 0b010: the second printer lacks the dish.
    return Item_Cooks(bill, item.Record) & ~row.PrinterMask;
}

// One round has the same printers to tell.
static void BeginRound(TrackRecord& bill, uint32_t toldAlready = 0) {
    const int last = LastRound(bill);
    // Another head is worth its place only while an event fits behind it, hence EventCount + 1.
    // For the first head of a round the callers check the room.
    const bool isOther = last >= 0 && bill.Events[last].PrintersTold != toldAlready && bill.EventCount + 1 < EventRoom;
    if (NeedsHead(bill) || isOther) {
        bill.Events[bill.EventCount++] = RoundHead(bill);
        bill.Events[bill.EventCount - 1].PrintersTold = toldAlready;
        bill.RoundHeader = 0;
    }
    // The index of the open round's first event. A head comes before it, so it can't be 0, which
    // stands for no open round.
    if (!bill.RoundHeader) bill.RoundHeader = bill.EventCount;
}

// All that an event has room for: the rest of a dearer line would pass for its worth.
static uint32_t EventAmount(int64_t amount) { return static_cast<uint32_t>(std::clamp<int64_t>(amount, 0, 0xFFFFFF)); }

// What belongs to an item has lost as much of its amount as the item of its pieces.
static OrderEvent RowEvent(const TrackRecord& bill, const TrackRow& row, const TrackRow& item) {
    // A head has lost the difference; a row behind it gives its own RoundQuantity as it stands.
    const uint16_t back = Heads(row) ? row.RoundQuantity - row.Quantity : row.RoundQuantity;
    const int lost = item.RoundQuantity - item.Quantity;
    OrderEvent event{};
    event.ForDispenser = row.CreditMode == Dispensed::Credited;
    event.OnScale = row.OnScale;
    event.Type = static_cast<uint32_t>(row.Type);
    event.Quantity = CondimentRows(row) && row.Quantity ? row.Quantity : back; // of a condiment its modifier
    event.Item = row.Item;
    event.VatCode = row.VatCode;
    event.Course = row.Course;
    event.Reason = bill.RoundReason;
    if (Row_IsPortion(row)) event.Component = row.PortionsTaken;
    event.Measured = Is(row, RowType::ItemSurcharge) && row.Weighed;
    // The amount is taken as that of the pieces left: 2 left for 2000 and 1 lost give 1000. With
    // none left there is nothing to divide by, and the whole amount counts.
    const auto lostOf = [&](int64_t all) { return item.Quantity ? Amount_DivRound(all * lost, item.Quantity) : all; };
    const int64_t measure = HasSumInExtra(row) ? lostOf(row.Measure) : +row.Measure;
    event.Amount = EventAmount(event.Measured ? measure : lostOf(row.Amount));
    return event;
}

static void LogEvent(const TrackRecord& bill, const OrderEvent& event) {
    // Quantity and amount are negated and wrap around as unsigned numbers: 2 pieces become 65534,
    // which is -2 in 16 bits.
    Chrono(bill, {ChronoCode::Sent, static_cast<uint16_t>(event.Type), event.Item,
                  static_cast<uint16_t>(-event.Quantity), -static_cast<uint32_t>(event.Amount), event.Reason});
}

bool Track_HasRoomForRound(const TrackRecord& bill, uint8_t rows) {
    const std::vector<TakenRow> taken = RowsOfRound(bill, std::min(rows, bill.RowCount), false);
    // Asks for room for all the rows and a head, where Track_RegisterOrderRound starts with less
    // and leaves the remainder.
    return taken.empty() || bill.EventCount + NeedsHead(bill) + std::ssize(taken) <= EventRoom;
}

RoundResult Track_RegisterOrderRound(TrackRecord& bill, uint8_t rows, bool onlyNew) {
    const std::vector<TakenRow> taken = RowsOfRound(bill, std::min(rows, bill.RowCount), onlyNew);
    if (taken.empty()) return RoundResult::NothingToSend;
    const int room = EventRoom - bill.EventCount - NeedsHead(bill);
    // Nothing has been changed here yet, so DoesNotFit leaves the bill as it was passed in.
    if (taken.size() >= EventRoom || room < 1) return RoundResult::DoesNotFit;

    bool stockChanged = false;
    TrackRow item{};
    for (const auto [index, kitchenHears] : taken) {
        if (bill.EventCount == EventRoom) break; // the others keep their quantities for the next round
        TrackRow& row = bill.Row[index];
        if (Heads(row)) {
            // A copy, because the row's RoundQuantity is cleared below, while RowEvent still needs
            // it to work out the share of the rows behind.
            item = row;
            BeginRound(bill, kitchenHears ? WhoLacks(bill, row) : 0);
        }
        OrderEvent event = RowEvent(bill, row, item);
        event.KitchenKnows = !kitchenHears;
        const bool hasMoved = ItemRows(row) && kitchenHears && Row_FormerPrinters(bill, row);
        if (hasMoved) bill.Events[LastRound(bill)].HasMoved = 1;
        bill.Events[bill.EventCount++] = event;
        // Cleared after RowEvent has read it. The row no longer looks reduced, so the next round
        // doesn't tell the same loss twice.
        row.RoundQuantity = 0;
        if (row.StockTracked && row.Quantity == 0 && !Row_IsPortion(row)) { // the others drink the rest
            stockChanged |= bool(StockControl_Book(bill, row.Item, -event.Quantity));
        }
        LogEvent(bill, event);
    }
    // Once for the whole round, however many rows have changed the stock.
    if (stockChanged) SystemData_NextSequence();
    bill.KeepBill = 0;
    bill.Ordered = 1;
    bill.OrderDue = 1;
    bill.Changed = 1;
    return RoundResult::Registered;
}

// Acts out a full take-back: the line is set to 0 pieces and registered like any other, then the
// new events are marked. Quantity stays 0 whatever the result, so the caller has to drop the row
// or restore it, as Track_OrderAnew does.
RoundResult Track_MakeAgain(TrackRecord& bill, int line, uint8_t end) {
    const int before = bill.EventCount;
    TrackRow& item = bill.Row[line];
    const bool hasGrown = item.RoundQuantity && item.RoundQuantity < item.Quantity; // it can't take back what is new
    // Grown from 2 to 3 pieces, the line keeps its RoundQuantity of 2, and two are taken back.
    if (hasGrown)
        item.Sent = 1; // each of its cooks has the others
    else
        item.RoundQuantity = item.Quantity;
    item.Quantity = 0;
    const RoundResult round = Track_RegisterOrderRound(bill, end, false);
    for (OrderEvent& event : std::span(bill.Events, bill.EventCount).subspan(before)) {
        if (event.IsRound) continue;
        event.Component = MadeAgain;
        // A measured event holds a measure in Amount, which has to survive. The others are worth
        // nothing, as the guest pays no less.
        if (!event.Measured) event.Amount = 0;
    }
    return round;
}

void Track_OrderAnew(TrackRecord& bill, int line, uint8_t end) {
    // The copy keeps the quantity and the stock flag, which the take-back alters. Once the round
    // is registered, the kitchen's marks are cleared in it, so that Row_IsToBeMade finds the dish
    // again; otherwise the line is put back as it was.
    TrackRow dish = bill.Row[line];
    bill.Row[line].StockTracked = 0; // as many are made
    if (Track_MakeAgain(bill, line, end) == RoundResult::Registered)
        dish.PrinterMask = dish.RoundQuantity = dish.Sent = 0;
    bill.Row[line] = dish;
}

uint32_t Row_MadeBy(const TrackRecord& bill, const TrackRow& row) {
    CPluCursor item;
    const uint32_t cooks = item.Read(row.Item) ? Item_Cooks(bill, item.Record) : 0;
    return row.Sent ? cooks : cooks & row.PrinterMask; // another may be out of paper
}

uint32_t Track_MakeAgainIf(TrackRecord& bill, bool (*isOtherwise)(const TrackRow&)) {
    const auto isSaid = [](const TrackRow& row) { return FollowingRows(row) && !row.Weighed; };
    int pair = -1; // that is made again: all its dishes are
    uint32_t unheard = 0;
    for (int line = 0; line < bill.RowCount; ++line) {
        const TrackRow dish = bill.Row[line];
        const bool isPair = PairRows(dish);
        const bool isWithCook = dish.Sent || Row_MadeBy(bill, dish);
        if (!(isPair || Is(dish, RowType::Item)) || !isWithCook || dish.Marked) continue;
        const int end = EndOfRun(bill, line, Row_IsOfLine);
        const auto behind = Rows(bill).subspan(line, end - line);
        // When the row of a pair is made again, the dishes priced by it follow without isOtherwise
        // being asked.
        const bool isOfPair = pair >= 0 && Track_PricedRow(bill, line) == pair;
        const auto isOther = [&](const TrackRow& row) { return isSaid(row) && isOtherwise(row); };
        if (!isOfPair && std::ranges::none_of(behind, isOther)) continue;
        // Half of the log is kept for what is really taken back. From there on the dish stays as
        // it is, and its printers are gathered for the caller to tell. A pair once begun is still
        // finished.
        if (!isOfPair && bill.EventCount >= EventRoom / 2) {
            unheard |= Row_MadeBy(bill, dish);
            continue;
        }
        if (isPair) pair = line;
        std::vector<TrackRow> added; // of which the kitchen has not heard
        // Unsaved extras are taken out while the old dish is taken back, so that no event tells of
        // them, and are put in again afterwards. The rows then stand where they stood, which keeps
        // line and pair valid.
        DropRows(bill, [&](const TrackRow& row) {
            const auto at = &row - bill.Row;
            const bool isAdded = at > line && at < end && isSaid(row) && !row.Saved;
            if (isAdded) added.push_back(row);
            return isAdded;
        });
        // The line's end without the removed rows: an end of 7 with 2 of them gives 5, where they
        // go in again.
        const auto rest = static_cast<uint8_t>(end - added.size());
        Track_OrderAnew(bill, line, rest);
        InsertRows(bill, rest, added);
    }
    return unheard;
}

bool Track_LogCheaperLine(TrackRecord& bill, const TrackRow& line, int32_t saved, uint16_t pieces) {
    const bool isTold = KitchenLines(line) || (bill.Provisional && Heads(line));
    // Where no round tells of the line, the count of voids does, and that takes no room in the
    // log.
    if (!isTold) return Track_CountVoided(bill, pieces, saved), true;
    // A missing head and the event both have to fit: with one place left and no head yet, it is
    // refused.
    if (bill.EventCount + NeedsHead(bill) >= EventRoom) return false;
    BeginRound(bill);
    OrderEvent event{};
    event.Type = static_cast<uint32_t>(line.Type);
    event.Item = line.Item;
    event.Quantity = pieces;
    event.Amount = EventAmount(saved);
    event.VatCode = line.VatCode;
    // StockBooked also tells Track_UndoLastRoundItem to pass over this event.
    event.KitchenKnows = event.StockBooked = 1; // the same dishes are cooked
    bill.Events[bill.EventCount++] = event;
    return true;
}

// A child's portion is a child's portion, however often it is keyed. The last row of the item is the new one.
static bool IsGivenAgain(const TrackRecord& bill, int item) {
    const int end = EndOfRun(bill, item, Row_IsOfLine);
    const TrackRow& added = bill.Row[end - 1];
    // The added row counts itself, so more than one means that its like was there before.
    return std::ranges::count_if(Rows(bill).subspan(item, end - item), [&](const TrackRow& row) {
               return row.Type == added.Type && row.Item == added.Item;
           }) > 1;
}

int64_t Track_LastItemWorth(const TrackRecord& bill) { return Track_LastItemNet(Track_AsIfStopped(bill)); }

void Track_TellCheaperItem(TrackRecord& bill, int64_t before, uint16_t modifier, bool isServed) {
    // The value in before has to stem from ahead of the change: 900 then and 700 now give 200
    // saved.
    const auto saved = static_cast<int32_t>(before - Track_LastItemWorth(bill));
    const int last = FindRowBack(bill, ItemRows);
    if (saved <= 0 || last < 0) return;
    const int priced = Track_PricedRow(bill, last);
    // If the log is full, the saving falls through to the count of voids. For a dish not served
    // yet, that count takes it only with a typed price or a repeated row.
    if (isServed && Track_LogCheaperLine(bill, bill.Row[priced], saved)) return;
    CModifierCursor typed;
    const bool isTyped = typed.Read(modifier) && typed.Record.FreePrice;
    if (isServed || isTyped || IsGivenAgain(bill, priced)) Track_CountVoided(bill, 1, saved);
}

// Moves the later events down by one and clears the freed place. Indexes behind it shift, so
// callers walk backwards or stay where they are, and RoundHeader is theirs to adjust.
static void DropEvent(TrackRecord& bill, int at) {
    std::copy(bill.Events + at + 1, bill.Events + bill.EventCount, bill.Events + at);
    bill.Events[--bill.EventCount] = {};
}

// By the piece, to a cent: a price may have been typed for all of them.
static bool CostsTheSame(const TrackRow& row, int pieces, const OrderEvent& event, int back) {
    // Multiplied crosswise, so that nothing is rounded: 3 pieces for 1000 against 1 for 333
    // compare 1000 with 999, and a gap of up to 3 is allowed.
    const int64_t left = int64_t{row.Amount} * back, taken = int64_t{event.Amount} * pieces;
    return std::abs(left - taken) <= int64_t{pieces} * back;
}

// An equal item with another sauce, or that is cooked otherwise, is another line.
static bool HasSameExtras(const TrackRecord& bill, int line, int event) {
    const uint16_t pieces = bill.Row[line].Quantity, back = bill.Events[event].Quantity;
    // Rows and events are walked side by side and have to agree in their order. Measured events
    // are passed over here, as weighed rows are in the loop below.
    const auto next = [&] {
        do ++event;
        while (event < bill.EventCount && IsExtra(bill.Events[event]) && bill.Events[event].Measured);
        return event < bill.EventCount && IsExtra(bill.Events[event]) ? &bill.Events[event] : nullptr;
    };
    for (const TrackRow& row : Rows(bill).first(EndOfRun(bill, line, Row_IsOfLine)).subspan(line + 1)) {
        if (!FollowingRows(row) || row.Weighed) continue;
        const OrderEvent* taken = next();
        const bool isIts = taken && taken->Type == static_cast<uint32_t>(row.Type) && taken->Item == row.Item;
        if (!isIts || !CostsTheSame(row, pieces, *taken, back)) return false;
    }
    // An extra left over in the log means that the dish taken back had more to it than this line.
    return !next();
}

// With what belongs to it, which was noted behind it.
static void GiveBack(TrackRecord& bill, int line, int event) {
    TrackRow& item = bill.Row[line];
    // Read before the increase, as the rows behind are still priced for the old count.
    const uint16_t pieces = item.Quantity, back = bill.Events[event].Quantity;
    item.Quantity += back;
    if (item.RoundQuantity) item.RoundQuantity += back; // the kitchen has them, too
    item.Amount = item.Amount + bill.Events[event].Amount;
    // From here on, event stands at what was noted behind the item, as the later events have moved
    // down.
    DropEvent(bill, event);
    const int end = EndOfRun(bill, line, Row_IsOfLine);
    // An Extra of 100 for 2 pieces becomes 150 for 3.
    for (TrackRow& row : Rows(bill).first(end).subspan(line + 1)) // the events don't tell what offers have replaced
        if (Is(row, RowType::Promotion) && HasSumInExtra(row))
            row.Extra = static_cast<int32_t>(Amount_DivRound(int64_t{row.Extra} * item.Quantity, pieces));
    // The index event isn't advanced: dropping a match brings up the next one, and a row without a
    // match leaves it waiting.
    for (int i = line + 1; i < end && event < bill.EventCount; ++i) {
        TrackRow& row = bill.Row[i];
        const OrderEvent& taken = bill.Events[event];
        const bool isIts = taken.Type == static_cast<uint32_t>(row.Type) && taken.Item == row.Item;
        if (!isIts || !(taken.Measured || CostsTheSame(row, pieces, taken, back))) continue;
        if (taken.Measured) {
            TrackRow weight{};
            weight.Measure = static_cast<int32_t>(taken.Amount);
            AddSumInExtra(row, weight);
        } else {
            row.Amount = row.Amount + taken.Amount;
        }
        DropEvent(bill, event);
    }
}

static bool IsDishAlone(const TrackRecord& bill, int at) {
    const bool hasExtras = at + 1 < bill.EventCount && IsExtra(bill.Events[at + 1]);
    return IsItem(bill.Events[at]) && !hasExtras;
}

// By the same waiter, at the same price.
static bool JoinEvents(TrackRecord& bill, int first, int second) {
    // Both need a head. Track_FoldFormerRounds has checked that event 0 is one, so RoundOf can't
    // give -1.
    const OrderEvent &round = bill.Events[RoundOf(bill, first)], &other = bill.Events[RoundOf(bill, second)];
    const OrderEvent& last = bill.Events[second];
    OrderEvent joined = bill.Events[first];
    // 2 for 600 and 1 for 300 agree, as 600 * 1 equals 300 * 2.
    const bool costsTheSame = int64_t{joined.Amount} * last.Quantity == int64_t{last.Amount} * joined.Quantity;
    const int64_t quantity = int64_t{joined.Quantity} + last.Quantity, amount = int64_t{joined.Amount} + last.Amount;
    // Quantity and amount are made equal in the copy, so that comparing the bytes judges the other
    // fields alone.
    joined.Quantity = last.Quantity;
    joined.Amount = last.Amount;
    const bool isAlike = std::ranges::equal(BytesOf(joined), BytesOf(last)) && costsTheSame &&
                         round.Operator == other.Operator && round.OnScale == other.OnScale;
    // What goes beyond 16 bits, or what EventAmount would cut off, stays in two events.
    if (!isAlike || quantity > 0xFFFF || amount > EventAmount(amount)) return false;
    bill.Events[first].Quantity = static_cast<uint16_t>(quantity);
    bill.Events[first].Amount = EventAmount(amount);
    DropEvent(bill, second);
    return true;
}

void Track_FoldFormerRounds(TrackRecord& bill) {
    const auto isTold = [](const OrderEvent& event) {
        return event.IsRound ? event.PrintersTold == 0 : event.KitchenKnows;
    };
    const auto isMadeAgain = [](const OrderEvent& event) { return !event.IsRound && event.Component == MadeAgain; };
    const auto events = [&] { return std::span(bill.Events, bill.EventCount); };
    // RoundHeader is an index into the log, which dropping events would upset, so an open round
    // forbids folding.
    if (bill.RoundHeader || bill.EventCount < EventRoom / 2 || RoundOf(bill, 0) < 0) return;
    if (!std::ranges::all_of(events(), isTold)) return;
    // Free extras go first, since a dish counts as alone only without extras behind it. Walking
    // backwards, a drop doesn't shift what is still to come.
    for (int at = bill.EventCount - 1; at > 0; --at) {
        const OrderEvent& event = bill.Events[at];
        if (IsExtra(event) && !event.Measured && event.Amount == 0) DropEvent(bill, at);
    }
    // PiecesMadeAgain reads the count from a single event: two of 2 pieces joined into one would
    // say 4.
    if (std::ranges::any_of(events(), isMadeAgain)) return;
    for (int at = bill.EventCount - 1; at > 0; --at) {
        // Joining takes the later event away, so a head reached after its events may have become
        // empty and goes, too. Event 0 is left out and remains the first head.
        const bool isEmptyRound = bill.Events[at].IsRound && (at + 1 == bill.EventCount || bill.Events[at + 1].IsRound);
        if (isEmptyRound) DropEvent(bill, at);
        if (isEmptyRound || !IsDishAlone(bill, at)) continue;
        for (int first = 1; first < at; ++first)
            if (IsDishAlone(bill, first) && JoinEvents(bill, first, at)) break;
    }
}

bool Track_UndoLastRoundItem(TrackRecord& bill) {
    const int marked = FindRow(bill, [](const TrackRow& row) { return row.Marked; });
    if (marked < 0 || bill.Row[marked].Type != RowType::Item || bill.EventCount == 0) return false;
    if (!Row_IsOfRound(bill, marked)) return false;           // what was taken back was another line's
    if (Row_IsToBeMade(bill, bill.Row[marked])) return false; // the kitchen has nothing of it that could stay
    if (bill.Events[bill.EventCount - 1].KitchenKnows) return false;

    const TrackRow& row = bill.Row[marked];
    // Without an open round, the last one is searched. The newest fitting event of the item
    // decides: if it doesn't match the line, older ones aren't tried.
    for (int i = bill.EventCount - 1; i >= std::max(+bill.RoundHeader, 1) && !bill.Events[i].IsRound; --i) {
        const OrderEvent& event = bill.Events[i];
        if (!IsItem(event) || event.Item != row.Item) continue;
        const bool isOfPrice = event.StockBooked; // no piece has left with it
        if (event.Component == MadeAgain || isOfPrice) continue;
        const bool isOfLine = CostsTheSame(row, row.Quantity, event, event.Quantity) && HasSameExtras(bill, marked, i);
        if (!isOfLine) return false;
        GiveBack(bill, marked, i);
        // As i was at least 1, event 0 is still there to be looked at. A head that has lost its
        // last event goes with it.
        if (bill.Events[bill.EventCount - 1].IsRound) DropEvent(bill, bill.EventCount - 1);
        // With a head at 4 and its one event at 5, both are gone and 4 events remain. RoundHeader
        // 5 then points behind the log, so the round counts as closed.
        if (bill.RoundHeader >= bill.EventCount) bill.RoundHeader = 0;
        return true;
    }
    return false;
}
