/*
 * Finds the item on a bill whose choices are to change, reads those choices and writes the bill
 * again with new ones. ChosenItem::Of fixes the item's row and the run of rows that belong to it,
 * and OnBill turns these into choices. Write groups the pieces with equal choices into blocks and
 * has ItemWriter build a new bill row by row. That happens in copies, and the sale gets the result
 * only when everything fitted. At and End are positions in the bill that Of was given, so they
 * don't outlast a change to its rows.
 */
#include "sale/selection/ChosenItem.h"

#include "bill/Chronology.h"
#include "bill/ItemPrices.h"
#include "bill/KindCharge.h"
#include "bill/OrderRounds.h"
#include "bill/PortionMasks.h"
#include "bill/TimedItems.h"
#include "bill/TrackTotals.h"
#include "bill/VoidLog.h"
#include "core/Money.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowSearch.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "data/system/Dictionary.h"
#include "data/system/SystemData.h"
#include "gui/screen/EventRecord.h"
#include "sale/order/LineKeys.h"

#include <bit>

namespace {

constexpr RowTypes Additions = CondimentRows + ModifierRows + RowTypes{RowType::Info, RowType::Instruction};
constexpr RowTypes Percentages{RowType::PercentDiscount, RowType::PercentSurcharge};

Stringx ModifierName(uint16_t number) {
    CModifierCursor modifier;
    modifier.Read(number);
    return Text(modifier.Record.Name);
}

// The Quantity of a condiment row is the number of a modifier, not a count.
bool IsLeftOut(const TrackRow& condiment) {
    CModifierCursor modifier;
    return modifier.Read(condiment.Quantity) && modifier.Record.ReducePrice;
}

Choice ChoiceOf(const TrackRecord& bill, const TrackRow& row, int pieces) {
    Choice choice{.Number = row.Item, .Row = row};
    // For one piece and with a sign: a subtracting row of 600 for 3 pieces gives -200. Pieces must
    // not be 0, which Of makes sure of by refusing an item without quantity.
    choice.Amount = static_cast<int32_t>(Amount_DivRound(row.Amount, pieces)) * (SubtractingRows(row) ? -1 : 1);
    if (CondimentRows(row)) {
        choice.Kind = ChoiceKind::Condiment;
        choice.Modifier = row.Quantity;
        choice.Text = Stringx("|t |t", {ModifierName(row.Quantity), Choice_Name(ListKind::Condiments, row.Item)});
    } else if (ModifierRows(row)) {
        choice.Kind = ChoiceKind::Modifier;
        // The number moves over to Modifier and leaves 0 behind in Number.
        choice.Modifier = std::exchange(choice.Number, 0);
        choice.Text = ModifierName(row.Item);
    } else if (Is(row, RowType::Instruction)) {
        choice.Kind = ChoiceKind::Instruction;
        choice.Text = Choice_Name(ListKind::Cooks, row.Item);
    } else {
        choice.Kind = ChoiceKind::Text;
        choice.Number = 0;
        choice.Text = row.Item < TextRoom ? Text(bill.Texts[row.Item].Text) : "";
    }
    return choice;
}

// Pieces of the item that have the same choices.
struct Block {
    std::vector<Choice> Choices;
    int Pieces = 0;
    uint32_t Parts = 0; // of combo menus
};

// Step, Piece and Row are left out on purpose of the comparison: pieces with equal choices share a
// block even if the choices came from different lists.
bool AreSame(const Choice& a, const Choice& b) {
    return a.Kind == b.Kind && a.Number == b.Number && a.Modifier == b.Modifier && a.Amount == b.Amount &&
           a.Text == b.Text;
}

bool HasEntry(const CPluCursor& item, int step, ListKind kind, uint16_t number) {
    const ChoiceList list = ChoiceList_Step(item, step);
    return list.Kind == kind && std::ranges::count(list.Entries, number, &ChoiceEntry::Number);
}

std::vector<Block> BlocksOf(const TrackRow& item, std::span<const Choice> choices, bool byPiece) {
    std::vector<Block> blocks;
    uint32_t parts = item.Parts;
    // Each round clears the lowest bit of parts, so each piece has a bit of its own. Parts 1011 in
    // binary gives the pieces 1, 10 and 1000; if the first and third are alike, their block gets
    // 1001.
    for (int piece = 0; piece < item.Quantity; ++piece, parts &= parts - 1) {
        std::vector<Choice> own;
        std::ranges::copy_if(choices, std::back_inserter(own), [&](const Choice& choice) {
            // Without byPiece each piece gets the same choices, and one block results.
            return (!byPiece || choice.Piece == piece) && !choice.Deleted && choice.Kind != ChoiceKind::Nothing;
        });
        auto block =
            std::ranges::find_if(blocks, [&](Block& b) { return std::ranges::equal(b.Choices, own, AreSame); });
        // New blocks go to the end, so they stand in the order of their first piece. Of 3 pieces
        // where the first and last are alike, the blocks have 2 and 1.
        if (block == blocks.end()) block = blocks.insert(block, {own});
        ++block->Pieces;
        block->Parts |= parts & -parts;
    }
    return blocks;
}

// Discounts stand in the report by themselves.
int64_t FullPrice(const TrackRecord& bill, int from, int end) {
    int64_t sum = 0;
    for (const TrackRow& row : Rows(bill).subspan(from, end - from)) {
        // Must come before the sums, which would count an adjustment that also adds or subtracts.
        if (AdjustmentRows(row)) continue;
        if (LineRows(row) || AddingRows(row)) sum += row.Amount;
        if (SubtractingRows(row)) sum -= row.Amount;
    }
    return sum;
}

// The price list that the item is sold by: that of its last modifier of the kind, else the till's.
int PriceLevelOf(const TrackRow& item, std::span<const Choice> choices) {
    int level = item.MenuPosition ? SupplementLevel : SystemData.PriceLevel;
    for (const Choice& choice : choices)
        if (choice.Kind == ChoiceKind::Modifier) level = Modifier_PriceLevel(choice.Modifier).value_or(level);
    return level;
}

// Counts what additions put on the price. What a left-out condiment takes off isn't in the sum.
int64_t Extras(const TrackRecord& bill, int from, int end) {
    int64_t sum = 0;
    for (const TrackRow& row : Rows(bill).subspan(from, end - from))
        if (Additions(row) && AddingRows(row)) sum += row.Amount;
    return sum;
}

// Those that include their supplements cost more without them.
int64_t PriceOfMenus(const TrackRecord& bill) {
    int64_t sum = 0;
    for (const TrackRow& row : Rows(bill)) sum += Is(row, RowType::ComboMenu) ? row.Amount : 0;
    return sum;
}

} // namespace

// Builds the bill anew from the item on, in a copy.
class ItemWriter {
public:
    // Copy is declared before LevelBefore, which is worked out from it. That level belongs to the
    // old choices, so that AddBlock can see whether the new ones change it.
    ItemWriter(const TrackRecord& bill, const ChosenItem& item)
        : Bill(bill), Old(bill), Chosen(item), Copy(bill.Row[item.At]),
          LevelBefore(PriceLevelOf(Copy, item.OnBill(bill))) {}

    // Cuts the bill off at First and appends everything again: for each block its share of the
    // pair's rows before the item, the item with its choices, and the rows after it, then the rest
    // of the old bill. After false, Bill is half written and must be thrown away.
    bool Write(std::span<const Block> blocks) {
        if (!TakeBackFromKitchen()) return false;
        if (blocks.size() > 1) TakeWholePair();
        CutRows(Bill, First);
        // Texts must have one entry for each Info row, in the order of the rows, because Finish
        // numbers them that way. Hence the rows that stay are noted before new ones follow.
        for (const TrackRow& row : Rows(Bill)) NoteText(row);
        for (const Block& block : blocks) {
            if (!AddOfPair(First, Chosen.At, block.Pieces) || !AddBlock(block, &block == &blocks.back()) ||
                !AddOfPair(Chosen.End, End, block.Pieces))
                return false;
            // Raised after the block is written, since ShareOf takes Done as the place where the
            // block begins.
            Done += block.Pieces;
        }
        for (int i = End; i < Old.RowCount; ++i) {
            if (!AddOld(Old.Row[i], Old.Row[i])) return false;
        }
        return Finish();
    }

    TrackRecord Bill;

private:
    // The kitchen hears that the item is taken back, and gets it anew.
    bool TakeBackFromKitchen() {
        if (!(Copy.Sent || Row_MadeBy(Bill, Copy)) || Bill.NoChronology) return true;
        if (Track_MakeAgain(Bill, Chosen.At, static_cast<uint8_t>(Chosen.End)) == RoundResult::DoesNotFit) return false;
        // Copy was taken before the item went back, so it still has the old marks. Without this it
        // would be written as already sent.
        Copy.PrinterMask = Copy.RoundQuantity = Copy.Sent = Copy.StockBooked = 0;
        Bill.OrderDue = 1;
        return true;
    }

    // Of equal pairs those with another choice are a line of their own: else none could be paid or taken back alone.
    void TakeWholePair() {
        const int pair = Track_PricedRow(Old, Chosen.At);
        const std::vector<int> dishes = DishesOfPair(Old, pair);
        // No pair, or a bill that keeps its places: the item alone is written again.
        if (dishes.empty() || Old.KeepsPlaces) return;
        const int end = EndOfRun(Old, dishes.back(), Row_IsOfLine);
        // The pair can be divided only if each of its lines has as many pieces as the item and
        // none of them is partly new. A pair of 2 and 2 can become two of 1 and 1.
        const auto isEven = [&](const TrackRow& row) {
            return !LineRows(row) || (row.Quantity == Chosen.Row.Quantity && !row.RoundQuantity && !row.NewPieces);
        };
        if (!std::ranges::all_of(Rows(Old).subspan(pair, end - pair), isEven)) return;
        First = pair;
        End = end;
    }

    // For an item without a pair, from equals end and nothing is added.
    bool AddOfPair(int from, int end, int pieces) {
        for (int i = from; i < end; ++i) {
            TrackRow row = Old.Row[i];
            row.Amount = RowAmount(ShareOf(row.Amount, pieces));
            if (HasSumInExtra(row)) row.Extra = static_cast<int32_t>(ShareOf(row.Extra, pieces));
            if (LineRows(row)) row.Quantity = static_cast<uint16_t>(pieces);
            if (!AddOld(Old.Row[i], row)) return false;
        }
        return true;
    }

    int64_t ShareOf(int64_t all, int pieces) const {
        // Rounds the running total instead of each share, so that the shares add up to the whole:
        // 1000 over 3 single pieces gives 333, then 667 - 333 = 334, then 1000 - 667 = 333.
        const auto upTo = [&](int piece) { return Amount_DivRound(all * piece, Chosen.Row.Quantity); };
        return upTo(Done + pieces) - upTo(Done);
    }

    bool AddBlock(const Block& block, bool isLast) {
        Item = Copy;
        Item.Quantity = static_cast<uint16_t>(block.Pieces);
        TrackRow rest = Copy;
        // What is left for later blocks. Of 3 pieces in blocks of 2 and 1, rest is 3 - (0 + 2) = 1
        // and then 3 - (2 + 1) = 0. The new pieces are divided between Item and rest, and Copy
        // carries the remainder on to the next block.
        rest.Quantity -= Done + block.Pieces;
        Row_ShareNewPieces(Item, rest);
        Copy.NewPieces = rest.NewPieces;
        Item.Amount = RowAmount(ShareOf(Copy.Amount, block.Pieces));
        // The parts can be dealt out only when there is one bit for each piece. Otherwise each
        // block keeps them all.
        if (Copy.LinkGroup && std::popcount(+Copy.Parts) == Copy.Quantity) Item.Parts = block.Parts;
        if (Copy.Shared && block.Pieces != Copy.Quantity) Item.Portions = static_cast<uint8_t>(block.Pieces);
        const int at = Bill.RowCount;
        bool fits = Append(Item);
        const auto followers = std::span(Old.Row).subspan(Chosen.At + 1, Chosen.End - Chosen.At - 1);
        for (const TrackRow& row : followers) {
            // Rows that the block's choices bring back are skipped here, or they would stand on
            // the bill twice. Other additions, such as a weight, are shared out among the blocks.
            const bool isReplaced = Chosen.IsReplaced(row) || IsChosenAnew(row, block);
            if (Additions(row) && !isReplaced) fits = fits && AddShare(row, block.Pieces);
        }
        // Once fits is false, the remaining calls are skipped, so no row is added behind one that
        // failed.
        for (const Choice& choice : block.Choices) fits = fits && Add(choice, block.Pieces);
        for (const TrackRow& row : followers) {
            if (Is(row, RowType::Promotion))
                fits = fits && AddShare(row, block.Pieces);
            else if (!Additions(row) && (isLast || Percentages(row)))
                fits = fits && AddOld(row, row); // given once
        }
        const int level = PriceLevelOf(Copy, block.Choices);
        // Done after the choices have been added, because a modifier among them may have set the
        // level. The variable at still points to the block's item.
        if (fits && level != LevelBefore) fits = LineAdded(Item_SellAtLevel(Bill, at, level));
        return fits;
    }

    // Needed for an item that isn't marked: IsReplaced is false for its rows then, yet an old
    // instruction must go when the block has a choice for the same step.
    bool IsChosenAnew(const TrackRow& row, const Block& block) const {
        const uint8_t step = Is(row, RowType::Instruction) ? Chosen.StepOf(row) : Choice::NoStep;
        return step != Choice::NoStep && std::ranges::count(block.Choices, step, &Choice::Step);
    }

    bool Append(TrackRow row) {
        row.Marked = 0;
        // The limit rises to the old length, so a bill that is already longer than JoinedRows can
        // still be written again.
        return InsertRows(Bill, Bill.RowCount, {&row, 1}, std::max<int>(JoinedRows, Old.RowCount));
    }

    void NoteText(const TrackRow& row) {
        // A row whose number is out of range gets an empty text, which keeps Texts in step with
        // the rows.
        if (Is(row, RowType::Info)) Texts.push_back(row.Item < TextRoom ? Old.Texts[row.Item] : ExtraRecord{});
    }

    bool AddOld(const TrackRow& old, const TrackRow& row) {
        NoteText(old);
        return Append(row);
    }

    bool AddShare(const TrackRow& old, int pieces) {
        TrackRow row = old;
        row.Amount = RowAmount(ShareOf(old.Amount, pieces));
        if (HasSumInExtra(row)) row.Extra = static_cast<int32_t>(ShareOf(old.Extra, pieces));
        // Ties the row to the item of the block in hand, not to the old one.
        Row_JoinItem(row, Item);
        // The two differ when TakeBackFromKitchen has cleared the mark. Then the additions have to
        // go to the kitchen again along with their item.
        if (Item.Sent != Chosen.Row.Sent) row.PrinterMask = row.Sent = 0;
        return AddOld(old, row);
    }

    bool Add(const Choice& choice, int pieces) {
        // A choice that was on the bill already is copied with its share of the amount. A new one
        // is entered as a line below.
        if (choice.Row) return AddShare(*choice.Row, pieces);
        if (choice.Kind == ChoiceKind::Item) // beside the item, at its own price, also in a combo menu
            return AddLine(LineKind::Item, {.Record = choice.Number,
                                            .Quantity = static_cast<uint16_t>(pieces),
                                            .RowType = static_cast<uint8_t>(RowType::Item)});

        const int owner = Track_FindTypeBackward(Bill, RowType::Item), at = Bill.RowCount;
        const TrackRow item = Bill.Row[owner];
        Bill.ExtraRecordCount = 0; // the texts get their places in the end
        const LineOrder line{.Record = choice.Number,
                             .Quantity = 1,
                             .Price = static_cast<uint32_t>(std::abs(choice.Amount)),
                             .Modifier = choice.Modifier};
        // Taken before the line is added, to be compared with the worth afterwards.
        const int64_t before = Track_LastItemWorth(Bill);
        if (!AddLine(LineOf(choice.Kind), line)) return false;
        const uint16_t alone = choice.Kind == ChoiceKind::Modifier ? choice.Modifier : 0;
        // For an item that is known already, TellWhatIsSaved reports the difference in the end.
        // Telling it here as well would count it twice.
        if (!IsKnown()) Track_TellCheaperItem(Bill, before, alone, false);
        // Noted after the line was accepted, so a refused one leaves no text without a row.
        if (choice.Kind == ChoiceKind::Text) choice.Text.CopyTo(Texts.emplace_back().Text, '\0');
        Row_JoinItem(Bill.Row[at], item);
        Bill.Row[at].Step = choice.Step;
        return true;
    }

    static LineKind LineOf(ChoiceKind kind) {
        switch (kind) {
        case ChoiceKind::Item: return LineKind::Item;
        case ChoiceKind::Modifier: return LineKind::Modifier;
        case ChoiceKind::Condiment: return LineKind::Condiment;
        case ChoiceKind::Instruction: return LineKind::CookingInstruction;
        case ChoiceKind::Text:
        case ChoiceKind::Nothing: break;
        }
        return LineKind::InfoLine;
    }

    // As if it had been keyed behind the last item.
    bool AddLine(LineKind kind, const LineOrder& line) {
        if (Bill.RowCount >= JoinedRows) return false;
        // An event and an entry of its own, so that the lines entered here don't disturb the entry
        // of the real sale.
        EventRecord unseen;
        RegEntry entry;
        static_cast<LineOrder&>(entry) = line;
        entry.Number = line.Modifier; // is typed where it is a line of its own
        Reg_RecallLastItem(Bill, entry);
        Sale sale{unseen, Bill, entry};
        return LineAdded(Order_AddLineChecked(sale, kind));
    }

    bool Finish() {
        // Checked before the copy below, which would run past the end of Bill.Texts.
        if (Texts.size() > TextRoom) return false;
        uint16_t slot = 0;
        std::ranges::fill(Bill.Texts, ExtraRecord{});
        std::ranges::copy(Texts, Bill.Texts);
        for (TrackRow& row : Rows(Bill)) {
            // Rows and Texts have the same order, so counting is enough: the third Info row gets
            // 2.
            if (Is(row, RowType::Info)) row.Item = slot++;
        }
        Bill.ExtraRecordCount = slot;
        Track_KeepTextsOfEvents(Bill, Old.Texts);
        if (Chosen.At < Old.SavedRowCount) // with all that belongs to it, also what is new
            Bill.SavedRowCount = std::max(+Old.SavedRowCount, End) + Bill.RowCount - Old.RowCount;
        Track_KeepMenuPrices(Bill, Old);
        // Works by row positions, so it has to come before the rows are put in another order
        // below.
        const bool fits = TellWhatIsSaved();
        Bill.Changed = 1;
        Track_ClearMarks(Bill);
        Track_OrderAdditionsAfterModifiers(Bill);
        Track_Recompute(Bill);
        if (IsKnown()) Track_TellLowerCharges(Bill, Old);
        return fits;
    }

    // Sent or stored before the change, judged by the old row and bill. It decides how a lower
    // price is reported.
    bool IsKnown() const { return Chosen.Row.Sent || Row_IsStored(Old, Chosen.At); }

    // The guest may know the price that it had. What the shop itself takes off a new line is part of the order.
    bool TellWhatIsSaved() {
        // The rows behind the pair are the same in both bills, so the end moves by the difference
        // in length: End 8, grown from 10 to 12 rows, gives 10.
        const int end = End + Bill.RowCount - Old.RowCount;
        const auto price = IsKnown() ? FullPrice : Extras;
        const int64_t less = price(Track_AsIfStopped(Old), First, End) - price(Track_AsIfStopped(Bill), First, end);
        // A fall from 1200 to 1000 is 200 less. If the menus went up by 50 at the same time, 150
        // is what was saved.
        const auto saved = static_cast<int32_t>(less - (PriceOfMenus(Bill) - PriceOfMenus(Old)));
        // Nothing is reported when the price stayed the same or rose.
        if (saved <= 0) return true;
        if (IsKnown()) return Track_LogCheaperLine(Bill, Chosen.Row, saved);
        Track_CountVoided(Bill, 1, saved);
        return true;
    }

    const TrackRecord& Old;
    const ChosenItem& Chosen;
    TrackRow Copy; // of the item, as it is written again
    const int LevelBefore;
    int First = Chosen.At, End = Chosen.End; // what is written again: the item, or its pair
    TrackRow Item{};                         // of the block in hand
    int Done = 0;                            // pieces
    std::vector<ExtraRecord> Texts;
};

std::optional<ChosenItem> ChosenItem::Of(const TrackRecord& bill) {
    ChosenItem chosen;
    chosen.IsMarked = bill.MarkedCount != 0;
    // A marked row comes first; without marks it is the last item on the bill. A mark on something
    // other than an item is refused below.
    chosen.At = chosen.IsMarked ? Track_FirstMarkedRow(bill) : Track_FindTypeBackward(bill, RowType::Item);
    if (chosen.At < 0) return {};
    chosen.Row = bill.Row[chosen.At];
    if (!Is(chosen.Row, RowType::Item) || chosen.Row.Quantity == 0 || !chosen.Item.Read(chosen.Row.Item)) return {};
    // A marked item takes in its whole line. One that was just keyed takes the additions directly
    // behind it, up to the first other row.
    chosen.End = chosen.IsMarked ? EndOfRun(bill, chosen.At, Row_IsOfLine) : EndOfRun(bill, chosen.At, Additions);
    return chosen;
}

int32_t ChosenItem::UnitAmount() const { return static_cast<int32_t>(Amount_DivRound(Row.Amount, Row.Quantity)); }

// Its weight is no choice.
bool ChosenItem::IsReplaced(const TrackRow& row) const { return IsMarked && Additions(row) && !row.Weighed; }

// Keys and the journal leave step 0 in their rows: the list that has it tells, unless it has given its choice.
uint8_t ChosenItem::StepOf(const TrackRow& row, std::span<const Choice> others) const {
    const bool isInstruction = Is(row, RowType::Instruction);
    // A condiment that is left out answers no step.
    if (!isInstruction && (!CondimentRows(row) || IsLeftOut(row))) return Choice::NoStep;
    const auto fits = [&](uint8_t step) {
        // A list that one of the others has claimed is passed over, so two rows with step 0 end up
        // in different lists, if a second one has the entry.
        return !std::ranges::count(others, step, &Choice::Step) &&
               HasEntry(Item, step, isInstruction ? ListKind::Cooks : ListKind::Condiments, row.Item);
    };
    if (fits(row.Step)) return row.Step;
    for (uint8_t step = 1; row.Step == 0 && step < ItemLinks; ++step)
        if (fits(step)) return step;
    return Choice::NoStep;
}

// Takes the first list that has the instruction, whether or not a choice was already made from it.
uint8_t ChosenItem::ListOf(uint16_t instruction) const {
    for (uint8_t step = 0; step < ItemLinks; ++step)
        if (HasEntry(Item, step, ListKind::Cooks, instruction)) return step;
    return Choice::NoStep;
}

std::vector<Choice> ChosenItem::OnBill(const TrackRecord& bill) const {
    std::vector<Choice> choices;
    // Without a mark the existing rows aren't up for change: they stay as they are, and new
    // choices are added to them.
    if (!IsMarked) return choices;
    const auto hasStep = [&](uint8_t step) { return std::ranges::count(choices, step, &Choice::Step) != 0; };
    for (int i = At + 1; i < End; ++i) {
        if (!IsReplaced(bill.Row[i])) continue;
        Choice choice = ChoiceOf(bill, bill.Row[i], Row.Quantity);
        // The choices found so far are passed along, so the order of the rows on the bill decides
        // which one claims a list first.
        choice.Step = StepOf(bill.Row[i], choices);
        choices.push_back(choice);
    }
    for (uint8_t step = 0, steps = static_cast<uint8_t>(Item_Steps(Item)); step < steps; ++step) {
        // A step without an answer gets an entry of its own, so that it can be seen and changed.
        // Steps that choose items are left out.
        if (Item_StepKind(Item, step) != ListKind::Items && !hasStep(step))
            choices.push_back({.Text = Word("Nothing"), .Step = step});
    }
    // Stable, so choices of the same step keep their order on the bill.
    std::ranges::stable_sort(choices, {}, &Choice::Step);
    return choices;
}

bool ChosenItem::Write(Sale& sale, std::span<const Choice> choices, bool byPiece) const {
    ChronoList history;
    {
        const ChronoAside trial;      // a full bill stays as it was, and its history tells of nothing
        TrackRecord told = sale.Bill; // what was taken back before is really gone
        if (Track_RegisterOrderRound(told, static_cast<uint8_t>(End), false) == RoundResult::DoesNotFit) return false;
        // Read before the bill is written anew, and applied again to the result.
        const bool isGiven = told.ServiceMode == BillOffer::Whole;
        Track_NameGiver(told); // of all lines, before one of them may get another
        // The writer refers to told as the old bill, so told must not change while the writer is
        // at work.
        ItemWriter writer(told, *this);
        if (!writer.Write(BlocksOf(Row, choices, byPiece))) return false;
        sale.Bill = writer.Bill;
        if (isGiven) Track_SetServiceMode(sale.Bill);
        // Taken while the trial still lasts, then told for good below, when the sale already has
        // the new bill.
        history = Chrono_TakePending();
    }
    for (const ChronoRecord& event : history) Chrono(sale.Bill, event);
    // The entry may still describe the item from before the change.
    Reg_RecallLastItem(sale.Bill, sale.Entry);
    return true;
}

void ChosenItem::Drop(TrackRecord& bill) const {
    // From the last row to the first, because dropping a row moves those behind it up and the
    // lower positions stay valid.
    for (int i = End - 1; i >= At; --i) DropRow(bill, i);
    Track_CompactInfoTexts(bill);
    Track_Recompute(bill);
}
