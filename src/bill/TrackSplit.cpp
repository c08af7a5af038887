/*
 * Takes the lines of a bill apart: splits pieces off, keeps the chosen ones, turns combo menus
 * into single ones, and gathers what was added since the bill was stored. A line is a head row
 * with the rows behind it for which Row_IsOfLine holds; they move together and share amounts in
 * the head's proportion. RoundQuantity in a head is the quantity from before a change, and 0 if
 * none is pending. Track_TakeOutOfMenu and Track_TakeDearerPrices leave the totals as they were,
 * so Track_Recompute has to follow them.
 */
#include "bill/TrackSplit.h"

#include "bill/ItemPrices.h"
#include "bill/KindCharge.h"
#include "bill/OrderRounds.h"
#include "bill/PortionMasks.h"
#include "bill/TrackTotals.h"
#include "core/Money.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowSearch.h"
#include "data/bill/RowStates.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/promotions/GivenPromotions.h"
#include "data/system/SystemData.h"

#include <bit>
#include <optional>
#include <set>

namespace {

// One combo menu, taken apart into menus of one part each.
struct MenuParts {
    // One entry for each new menu: the bit of the part it comes from, or 0 if the menu had more
    // pieces than bits. The new menus take link groups in a row from FirstGroup on.
    std::vector<uint32_t> Bits;
    uint8_t FirstGroup;
};

// Builds the new rows beside the bill and only reads it, so a failed run changes nothing. Run
// hands its rows over and is meant for one call.
class MenuExpander {
public:
    explicit MenuExpander(const TrackRecord& bill) : Bill(bill) {}

    bool HasMenus() const { return AnyRow(Bill, RowTypes{RowType::ComboMenu}); }

    // Nothing: there aren't enough rows or numbers for so many menus.
    std::optional<std::vector<TrackRow>> Run() {
        // All menus get their numbers first, so an item finds its menu wherever it stands in the
        // bill.
        if (!NumberMenus()) return std::nullopt;
        for (int i = 0; i < Bill.RowCount;) {
            const int end = EndOfRun(Bill, i, Row_IsOfLine);
            const TrackRow& row = Bill.Row[i];
            if (Is(row, RowType::ComboMenu))
                ExpandMenu(i, end);
            else if (RowTypes{RowType::Item, RowType::OpenCombo}(row) && Menus[row.LinkGroup])
                ExpandItem(i, end);
            else
                Rows.insert(Rows.end(), Bill.Row + i, Bill.Row + end);
            if (Rows.size() > JoinedRows) return std::nullopt;
            i = end;
        }
        // Rows is a member, so without the move it would be copied.
        return std::move(Rows);
    }

    uint8_t NextGroup() const { return static_cast<uint8_t>(Next); }

private:
    bool NumberMenus() {
        // The colons reach the function, which the member of the same name hides.
        for (const TrackRow& row : ::Rows(Bill)) {
            if (!Is(row, RowType::ComboMenu) || Menus[row.LinkGroup]) continue;
            MenuParts menu{{}, static_cast<uint8_t>(Next)};
            // Takes the lowest bit each time and clears it: parts 1011 in binary give 1, 2 and 8.
            for (uint32_t left = row.Parts; left; left &= left - 1) menu.Bits.push_back(left & -left);
            // The quantity decides how many menus there are: bits are filled up with 0 or cut off.
            menu.Bits.resize(std::max<uint16_t>(row.Quantity, 1));
            Next += static_cast<int>(menu.Bits.size());
            // Link groups have eight bits, and the number after the last one must fit too, as
            // NextGroup returns it.
            if (Next > 255) return false;
            Menus[row.LinkGroup] = std::move(menu);
        }
        return true;
    }

    void ExpandMenu(int menu, int end) {
        const MenuParts& parts = *Menus[Bill.Row[menu].LinkGroup];
        const PartAmounts amounts = Track_PartAmounts(Bill, menu);
        // If a part would come out below 0, every menu keeps its even share instead.
        const bool dearItems = std::ranges::any_of(amounts, [](int32_t amount) { return amount < 0; });
        const bool priced = Menu_IncludesItems(Bill.Row[menu]) && !dearItems;
        const int count = static_cast<int>(parts.Bits.size());
        for (int part = 0; part < count; ++part) {
            // A place and not a reference, since Rows may move in memory while it grows.
            const size_t head = Rows.size();
            AddShare(menu, end, part, count, static_cast<uint8_t>(parts.FirstGroup + part));
            Rows[head].Parts = 1;
            // The bit gives the place of the part: 8 is bit 3, so amounts[3].
            if (priced && parts.Bits[part]) Rows[head].Amount = amounts[std::countr_zero(parts.Bits[part])];
        }
    }

    // Makes one line of each piece and deals them out in turn to the menus that have the item:
    // three pieces for the groups 4 and 5 go to 4, 5 and 4.
    void ExpandItem(int item, int end) {
        const TrackRow& row = Bill.Row[item];
        const MenuParts& menu = *Menus[row.LinkGroup];
        std::vector<uint8_t> groups; // of the menus that have the item
        for (size_t part = 0; part < menu.Bits.size(); ++part) {
            if (menu.Bits[part] & row.Parts) groups.push_back(static_cast<uint8_t>(menu.FirstGroup + part));
        }
        // An item that matches no part goes to the first menu.
        if (groups.empty()) groups.push_back(menu.FirstGroup);
        for (int piece = 0; piece < row.Quantity; ++piece) {
            const size_t head = Rows.size();
            AddShare(item, end, piece, row.Quantity, groups[piece % groups.size()]);
            Rows[head].Parts = 1;
        }
    }

    // The rows with their share of what was for several pieces.
    void AddShare(int from, int end, int piece, int pieces, uint8_t group) {
        for (int i = from; i < end; ++i) {
            TrackRow row = Bill.Row[i];
            if (!Is(row, RowType::OpenCombo)) row.Amount = SplitAmount(row.Amount, pieces)[piece];
            if (HasSumInExtra(row)) row.Extra = SplitAmount(row.Extra, pieces)[piece];
            row.LinkGroup = group;
            // Only the head becomes a single piece; the rows behind it keep their quantity.
            if (i == from) row.Quantity = 1;
            Rows.push_back(row);
        }
    }

    const TrackRecord& Bill;
    std::vector<TrackRow> Rows;
    // By the old link group, with room for each value of eight bits.
    std::array<std::optional<MenuParts>, 256> Menus;
    // 0 means that a row belongs to no menu.
    int Next = 1;
};

// Changes the rows to the pieces that were chosen; they remember what they had.
void ReduceToSelection(TrackRecord& bill) {
    int32_t before = 1, kept = 1;
    for (int i = 0; i < bill.RowCount; ++i) {
        TrackRow& row = bill.Row[i];
        if (Row_IsOfLine(row)) {
            // Rows behind a head shrink in its proportion, with the numbers that were left from
            // its turn.
            if (kept < before) row.Amount = Amount_DivRound(int64_t{row.Amount} * kept, before);
            continue;
        }
        before = std::max<int32_t>(row.Quantity, 1);
        // In a marked line each bit of Parts is a chosen piece: of 4 pieces with parts 0101, 2 are
        // kept, and an amount of 1000 becomes 500. Unmarked lines stay whole.
        kept = row.Marked ? std::popcount(+row.Parts) : before;
        if (kept >= before) continue;
        const bool isMenu = Is(row, RowType::ComboMenu);
        if (Menu_IncludesItems(row)) {
            int64_t sum = 0;
            // Must come before Quantity is changed below, as the parts are reckoned from the row
            // as it stands.
            for (int32_t amount : Track_PartAmounts(bill, i)) sum += amount;
            row.Amount = std::clamp<int64_t>(sum, 0, row.Amount);
        } else {
            row.Amount = Amount_DivRound(int64_t{row.Amount} * kept, before);
        }
        row.RoundQuantity = row.Sent || isMenu ? row.Quantity : 0;
        row.Quantity = static_cast<uint16_t>(kept);
    }
}

// Of a line that was stored.
uint16_t AddedPieces(const TrackRow& line) {
    // A line that was known with 2 pieces and now has 5 gives 3; one that shrank gives 0.
    const bool hasGrown = LineRows(line) && line.RoundQuantity && line.RoundQuantity < line.Quantity;
    return hasGrown ? line.Quantity - line.RoundQuantity : 0;
}

// Those lines stay as they were, so there is no menu, and what else it was made of is paid alone.
void EndMenusOfStoredLines(TrackRecord& bill) {
    std::set<uint8_t> ended;
    for (const TrackRow& menu : Rows(bill)) {
        // A menu that was stored itself is not ended.
        if (!Is(menu, RowType::ComboMenu) || menu.Saved || menu.LinkGroup == 0) continue;
        const auto isStoredPart = [&](const TrackRow& row) { return row.Saved && row.LinkGroup == menu.LinkGroup; };
        if (AnyRow(bill, isStoredPart)) ended.insert(menu.LinkGroup);
    }
    bool isOver = false;
    DropRows(bill, [&](const TrackRow& row) {
        // The answer for a head holds for the rows behind it until the next head, so whole lines
        // go.
        if (!Row_IsOfLine(row)) isOver = Is(row, RowType::ComboMenu) && ended.contains(row.LinkGroup);
        return isOver;
    });
    for (TrackRow& row : Rows(bill))
        if (ended.contains(row.LinkGroup))
            Track_TakeOutOfMenu(Rows(bill).subspan(&row - bill.Row), SystemData.PriceLevel);
}

} // namespace

// Splits a line in two, the new one with the given quantity right behind the rest. A negative row
// stands for the first marked one. Unless the answer is Done, the bill is unchanged.
RowSplit Track_SplitRowQuantity(TrackRecord& bill, int row, uint16_t quantity, bool marksPieces) {
    if (row < 0) row = Track_FirstMarkedRow(bill);
    if (row < 0 || !RowTypes{RowType::Item, RowType::Covers}(bill.Row[row])) return RowSplit::Refused;
    const uint16_t before = bill.Row[row].Quantity;
    // The pending change refers to the whole quantity and couldn't be told apart after a split.
    if (bill.Row[row].RoundQuantity != 0) return RowSplit::Pending;
    if (quantity == 0 || quantity >= before) return RowSplit::Refused;

    const int end = EndOfRun(bill, row, Row_IsOfLine);
    std::vector<TrackRow> pieces(bill.Row + row, bill.Row + end);
    const bool isStored = Row_IsStored(bill, row);
    if (!InsertRows(bill, end, pieces, JoinedRows)) return RowSplit::Refused;
    for (size_t i = 0; i < pieces.size(); ++i) {
        TrackRow &rest = bill.Row[row + i], &piece = bill.Row[end + i];
        // Divides first, so the remainder stays with the rest: of 1000 for 3 pieces, one piece
        // takes 333 and 667 stay.
        piece.Amount = rest.Amount / before * quantity;
        rest.Amount -= piece.Amount;
        ShareSumInExtra(rest, piece, before - quantity, before);
        (marksPieces ? rest : piece).Marked = 0;
    }
    bill.Row[row].Quantity = before - quantity;
    bill.Row[end].Quantity = quantity;
    Row_ShareNewPieces(bill.Row[row], bill.Row[end]);
    // The copy of a stored line counts as stored, so the border between stored and new rows moves
    // with it.
    if (isStored) bill.SavedRowCount += pieces.size();
    Track_Recompute(bill);
    return RowSplit::Done;
}

// Gives added pieces a line of their own where they can't be treated like the stored ones: the
// line was credited as dispensed, or its promotion hour has ended.
void Track_SplitOffNewPieces(TrackRecord& bill) {
    const bool isHourOver = Promotions_CountEnded(bill) != 0;
    for (int line = 0; line < bill.RowCount; ++line) {
        const uint16_t added = AddedPieces(bill.Row[line]), known = bill.Row[line].RoundQuantity;
        const uint8_t stored = bill.SavedRowCount;
        const bool isPoured = bill.Row[line].CreditMode == Dispensed::Credited;
        const bool isLate = isHourOver && bill.Row[line].InPromoHour && !bill.Row[line].UsedByGroup;
        if (added == 0 || !(isPoured || isLate)) continue;
        // Otherwise the split would be refused as pending. If it fails for another reason, the old
        // value is put back.
        bill.Row[line].RoundQuantity = 0;
        if (Track_SplitRowQuantity(bill, line, added, false) != RowSplit::Done) {
            bill.Row[line].RoundQuantity = known;
            continue;
        }
        // Goes on to the head of the pieces that were split off, which directly follows the rest.
        line = EndOfRun(bill, line, Row_IsOfLine);
        const int end = EndOfRun(bill, line, Row_IsOfLine);
        std::ranges::for_each(Rows(bill).subspan(line, end - line), Row_MakeNew);
        // The split has counted the copy as stored, but these pieces are new.
        bill.SavedRowCount = stored;
        if (isPoured) bill.Row[line].CreditMode = bill.CreditMode = Dispensed::Due;
        if (isLate) bill.Row[line].InPromoHour = 0;
    }
}

void Track_KeepSelectedUnits(TrackRecord& bill, bool onlyNew) {
    ReduceToSelection(bill);
    // The lines that were reduced to 0 must still be there, with their old quantity in
    // RoundQuantity, so that the round can include what is gone. They are dropped only afterwards.
    if (bill.State == BillState::Recalled || bill.State == BillState::Reopened)
        Track_RegisterOrderRound(bill, bill.RowCount, onlyNew);

    bool gone = false;
    DropRows(bill, [&](const TrackRow& row) {
        // An unmarked line with quantity 0 stays.
        if (!Row_IsOfLine(row)) gone = row.Marked && row.Quantity == 0;
        return gone;
    });
    bill.EndOfMeal = Track_HasEndOfMeal(bill);
    bill.Changed = 1;
    bill.OrderDue = 1;
    Track_Recompute(bill);
}

// Removes everything from the item or subtotal that is count places from the end. If there are
// fewer, it returns false and the bill is unchanged.
bool Track_DropLastItems(TrackRecord& bill, int count) {
    // Rows for the bill that stand at the very end are neither counted nor dropped.
    const int end = FindRowBack(bill, [](const TrackRow& last) { return !Row_IsForBill(last); }) + 1;
    int row = end;
    for (int i = 0; i < count; ++i) {
        row = row > 0 ? FindRowBack(bill, ItemRows + RowTypes{RowType::Subtotal}, row - 1) : -1;
        if (row < 0) return false;
    }
    // From the back, so that the places of the rows still to go stay right.
    for (int i = end - 1; i >= row; --i) DropRow(bill, i);
    Track_Recompute(bill);
    return true;
}

MenuExpansion Track_ExpandMenus(TrackRecord& bill) {
    MenuExpander expander(bill);
    if (!expander.HasMenus()) return MenuExpansion::Nothing;
    const auto rows = expander.Run();
    if (!rows) return MenuExpansion::NoRoom;
    SetRows(bill, *rows);
    // Menus that are ordered later get numbers the new ones don't use.
    bill.NextLinkGroup = expander.NextGroup();
    Track_Recompute(bill);
    return MenuExpansion::Done;
}

// Frees one line from its menu and gives an item the price it has alone. The head must be line[0].
// If its record can't be read, the item keeps the amount it had in the menu.
void Track_TakeOutOfMenu(std::span<TrackRow> line, int priceLevel) {
    TrackRow& row = line[0];
    row.LinkGroup = row.MenuPosition = 0;
    row.Parts = 0;
    if (!Is(row, RowType::Item)) return;
    row.Attached = 0;
    CPluCursor item;
    if (!item.Read(row.Item)) return;
    const int level = Line_PriceList(line, priceLevel);
    const bool hasOwnPrice = Line_HasOwnPrice(line, item.Record);
    int32_t unit = item.Record.Prices[level];
    // A price of its own that isn't typed openly comes from the row, not from the price list; a
    // shared row has none and counts as 0.
    if (hasOwnPrice && !item.Record.OpenPrice) unit = row.Shared ? 0 : +row.UnitPrice;
    // Where no price can be reckoned, the highest amount is taken.
    const uint32_t price = RowAmount(Line_PriceAt(line, unit).value_or(MostAmount));
    row.PriceMissing = hasOwnPrice && price == 0; // the menu has not kept what was typed
    if (row.OfferReason)
        row.OfferedAmount = static_cast<int32_t>(price); // nobody pays what was lost
    else
        row.Amount = price;
    row.VatCode = Item_VatCode(item.Record, level);
}

// Works on its own copy, so menus are ended here without touching the caller's bill. New rows are
// returned whole, and of a stored line that has grown just the added pieces.
std::vector<TrackRow> Track_NewRows(TrackRecord bill) {
    EndMenusOfStoredLines(bill);
    std::vector<TrackRow> fresh;
    uint16_t pieces = 1, added = 0; // of the line that a row belongs to
    for (const TrackRow& row : Rows(bill)) {
        // The rows behind a head are shared by the head's numbers.
        if (!Row_IsOfLine(row)) {
            pieces = std::max<uint16_t>(row.Quantity, 1);
            added = AddedPieces(row);
        }
        if (row.Saved && !added) continue;
        TrackRow& piece = fresh.emplace_back(row);
        if (!row.Saved) continue;
        if (!Row_IsOfLine(row)) piece.Quantity = added;
        // A line of 5 pieces for 1000 of which 2 were known gives 3 pieces for 600.
        piece.Amount = RowAmount(Amount_DivRound(int64_t{row.Amount} * added, pieces));
        if (HasSumInExtra(row)) piece.Extra = static_cast<int32_t>(Amount_DivRound(int64_t{row.Extra} * added, pieces));
        piece.RoundQuantity = 0;
        Row_MakeNew(piece);
    }
    return fresh;
}

// Carries a rise in price into bill: a stored line of changed that costs more than the same line
// in before raises the matching line of bill. Lower prices, rows in menus and lines that before
// has at the same amount are passed over. Returns whether any was raised.
bool Track_TakeDearerPrices(TrackRecord& bill, const TrackRecord& changed, const TrackRecord& before) {
    bool isTaken = false;
    for (const TrackRow& row : Rows(changed)) {
        const auto isSame = [&](const TrackRow& other) {
            return other.Type == row.Type && other.Item == row.Item && other.Quantity == row.Quantity;
        };
        const auto isAtPrice = [&](const TrackRow& other) { return isSame(other) && other.Amount == row.Amount; };
        if (!row.Saved || !row.Quantity || !LineRows(row) || row.LinkGroup || AnyRow(before, isAtPrice)) continue;
        const int old = FindRow(before, isSame);
        if (old < 0 || before.Row[old].Amount > row.Amount) continue;
        const int64_t price = before.Row[old].Amount;
        const auto isAtOldPrice = [&](const TrackRow& own) { // there may be more or fewer of it now
            return own.Type == row.Type && own.Item == row.Item &&
                   int64_t{own.Amount} * row.Quantity == price * own.Quantity;
        };
        // A line of the same quantity is preferred. Once raised, a line no longer has the old
        // price, so a second equal line of changed finds the next one.
        int there = FindRow(bill, [&](const TrackRow& own) { return isSame(own) && isAtOldPrice(own); });
        if (there < 0) there = FindRow(bill, isAtOldPrice);
        if (there < 0) continue;
        TrackRow& line = bill.Row[there];
        // If 2 pieces now cost 700, a line of 3 becomes 1050.
        line.Amount = RowAmount(Amount_DivRound(int64_t{row.Amount} * line.Quantity, row.Quantity));
        isTaken = true;
    }
    return isTaken;
}
