/*
 * Turns the sales keys for groups, covers, cooking instructions, modifiers, texts and day menus
 * into rows of the current bill. The key functions check what the bill ends with or which rows are
 * marked, fill the entry, and let Order_AddLineChecked add the row, expand new menus and tell some
 * of the refusals. Choices for marked lines, or for lines that can still be remade, go through
 * MenuSelect_Add instead. Bill and entry are shared by all these steps: the last quantity that one
 * key leaves in the entry decides which lines the next one finds.
 */
#include "sale/order/LineKeys.h"

#include "bill/BillJoin.h"
#include "bill/ItemPrices.h"
#include "bill/OrderRounds.h"
#include "bill/RowOrder.h"
#include "bill/SpareRoom.h"
#include "bill/TrackTotals.h"
#include "bill/VoidLog.h"
#include "core/DateTime.h"
#include "core/Money.h"
#include "data/bill/RowSearch.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/keys/Commands.h"
#include "data/keys/KeypadLayout.h"
#include "data/records/Cards.h"
#include "data/records/Cooks.h"
#include "data/records/Discounts.h"
#include "data/records/Menus.h"
#include "data/records/Modifiers.h"
#include "data/records/TrackSetups.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "gui/input/Touch.h"
#include "gui/screen/Ask.h"
#include "gui/screen/Screen.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/screen/StatusText.h"
#include "gui/widgets/PopupMenu.h"
#include "platform/Trouble.h"
#include "sale/close/Closing.h"
#include "sale/keypages/CondimentPage.h"
#include "sale/menus/MenuExpansion.h"
#include "sale/screen/KeyMessages.h"
#include "sale/screen/OrderView.h"
#include "sale/screen/SaleMessages.h"
#include "sale/screen/WaiterRights.h"
#include "sale/selection/MenuSelectionScreen.h"
#include "zones/Screens.h"

#include <algorithm>

namespace {

constexpr uint16_t DayMenus = 7;
constexpr const char* Condiments = "CONDIMENTS     ";

// Rows that may stand behind an item and still belong to it. LastItem steps back over them, so a
// type added here changes which item several keys reach.
constexpr RowTypes RowsOfItem = CondimentRows + ModifierRows + RowTypes{RowType::Info, RowType::Instruction};

LineRequest RequestFor(const TrackRecord& bill, LineKind kind, uint16_t row) {
    LineRequest request{kind, row};
    request.PlaceCourse = Setup().PresetLevelCourse;
    request.PriceLevel = SystemData.PriceLevel;
    request.WaiterSlot = bill.CurrentWaiterSlot;
    return request;
}

bool ExpandMenus(Sale& sale, int from) { // false: their dishes have no room
    // Starts at the line just added, so menus before it are left alone. The row count is read anew
    // on each pass, because an expanded menu brings rows of its own.
    for (int i = from; i < sale.Bill.RowCount; ++i) {
        const TrackRow& row = sale.Bill.Row[i];
        if (row.Type != RowType::Menu || row.Sequence) continue;
        const LineResult result = Menu_ExpandRow(sale.Bill, i);
        // Only a lack of room ends the loop, and the caller then puts the whole bill back. Other
        // failures are told, and the menu row stays.
        if (result == LineResult::BillFull) return false;
        if (!LineAdded(result)) Tell(SaleSays::Failure);
    }
    return true;
}

// A key stays when its record is erased.
bool TellGone(Command key) {
    Tell(SaleSays::CannotFind, {Command_Name(key)});
    return false;
}

void EndKey(Sale& sale) {
    Reg_ResetEntry(sale.Event, sale.Entry);
    OrderView_Refresh(sale);
}

// The item that the last rows belong to, -1: the bill ends with something else.
int LastItem(const TrackRecord& bill, RowTypes belonging) {
    // Steps back to the first row that is not of the given types, which must itself be an item.
    // With an item in row 4 and its modifier and instruction in 5 and 6 the result is 4; a group
    // amount in row 7 would make it -1.
    const int row = FindRowBack(
        bill, [&](const TrackRow& r) { return !belonging(r); }, Track_LastSold(bill));
    return row >= 0 && bill.Row[row].Type == RowType::Item ? row : -1;
}

// Where the pieces stand that were ordered last, when menus have taken some of them.
std::vector<int> DividedByMenus(const TrackRecord& bill, int pieces) {
    std::vector<int> lines;
    bool isInMenu = false;
    // Goes back over lines of the same item that are not stored yet, until their quantities use up
    // the pieces. For 5 pieces, with 2 in row 7, a modifier in row 6 and 3 in row 5 as part of a
    // menu, the result is 7, 5: the last one first.
    for (int i = LastItem(bill, RowsOfItem); i >= 0 && pieces > 0 && !Row_IsStored(bill, i); --i) {
        const TrackRow& row = bill.Row[i];
        if (RowsOfItem(row)) continue;
        if (!Is(row, RowType::Item) || (!lines.empty() && row.Item != bill.Row[lines[0]].Item)) break;
        pieces -= row.Quantity;
        isInMenu |= row.LinkGroup != 0;
        lines.push_back(i);
    }
    // The sum must be exact and one line must be in a menu. Lines of 3 and 3 for 5 pieces leave
    // -1, so nothing counts as divided; neither does a single line.
    return isInMenu && pieces == 0 && lines.size() > 1 ? lines : std::vector<int>{};
}

// The cover charge of the bill's kind, else the shop's; of several the waiter chooses. 0: none.
uint16_t CoverCharge(const TrackRecord& bill) {
    if (const uint16_t ofKind = CoverCharge_OfKind(bill.Kind)) return ofKind;
    CPopupMenu menu;
    std::vector<uint16_t> charges;
    for (const auto& charge : Table<DiscountChargeRecord>()) {
        if (!charge.Record.IsCover) continue;
        charges.push_back(charge.Number);
        menu.AddItem(1, Stringx("|t |E", {charge.Record.Name, +charge.Record.Value}), charge.Number);
    }
    if (charges.empty()) Tell(SaleSays::CannotFind, {Word("Cover      ")});
    // A single charge is taken without asking. None at all gives 0 after the message, and so does
    // a menu that is closed without a choice.
    if (charges.size() < 2) return charges.empty() ? uint16_t{0} : charges[0];
    constexpr Point corner{330, 100};
    menu.Load(1);
    return menu.Run(corner.X, corner.Y, Word("Cover      "), true).value_or(0);
}

void Recall(const TrackRow& item, RegEntry& entry) {
    entry.LastQuantity = item.Quantity;
    entry.LastAmount = item.Amount;
    entry.VatCode = item.VatCode;
}

// What changes the price of a set menu or a pair stands behind its row: the parts cost nothing.
void MoveLastBehind(TrackRecord& bill, int priced) {
    TrackRow& row = bill.Row[Track_LastSold(bill)];
    // Course and hold are copied before the rotation, after which this reference names another
    // row.
    row.Course = bill.Row[priced].Course;
    row.OnHold = bill.Row[priced].OnHold;
    // If the run ends before row 5 and the new row is 7, it lands in 5, and the former rows 5 and
    // 6 become 6 and 7. The order of rows has changed, so the bill is computed again.
    std::rotate(bill.Row + EndOfRun(bill, priced, AttachedRows), &row, &row + 1);
    Track_Recompute(bill);
}

bool AddModifier(Sale& sale, uint16_t number, int item) {
    TrackRecord& bill = sale.Bill;
    // For a part of a set menu or a pair this can be another row than the item. The modifier has
    // to work on the row that carries the price, and is moved behind that row below.
    const int priced = Track_PricedRow(bill, item);
    const bool isServed = Row_IsStored(bill, item); // a new line was taken back, and the key reaches one before it
    if (isServed) Track_RegisterOrderRound(bill, bill.SavedRowCount, false); // fewer pieces are made again
    // Copied after the order round is registered, so that the comparisons below see only what the
    // modifier changed.
    const TrackRecord before = bill;
    Recall(bill.Row[priced], sale.Entry);
    sale.Entry.Number = number;
    const LineResult result = Order_AddLineChecked(sale, LineKind::Modifier);
    // Order_AddLineChecked has already told of a full bill; a second message would repeat it.
    // After a refusal the entry is not reset.
    if (result != LineResult::BillFull) Order_TellRefusal(result, Condiments);
    if (!LineAdded(result)) return false;
    Track_ClearMarks(bill); // or Send would only take them off
    if (priced != item) MoveLastBehind(bill, priced);
    const auto isNew = [](const TrackRow& row) { return !row.Saved; };
    const uint32_t unheard = isServed ? Track_MakeAgainIf(bill, isNew) : 0;
    // The other case, where the item carries its own price: the modifier then goes in front of the
    // condiments, and only a real move needs new totals.
    if (priced == item && Track_PutBeforeCondiments(bill, Track_LastSold(bill))) Track_Recompute(bill);
    Track_TellCheaperItem(bill, Track_LastItemWorth(before), number, isServed);
    if (isServed) Track_TellLowerCharges(bill, before);
    EndKey(sale);
    Kitchen_TellUnheard(unheard);
    return true;
}

// An item is sold by one price list: a second key corrects the first.
bool ChangePriceList(Sale& sale, uint16_t number, int item) {
    TrackRecord& bill = sale.Bill;
    constexpr int none = -1;
    // Marked rows, menu dishes and items priced on another row are left to the ordinary way. So is
    // an item that has no price list yet, or a modifier that names none: the caller goes on when
    // this returns false.
    const bool isAlone = !bill.MarkedCount && !bill.Row[item].LinkGroup && Track_PricedRow(bill, item) == item;
    if (!isAlone || !Modifier_PriceLevel(number) || Line_PriceList(Rows(bill).subspan(item), none) == none)
        return false;
    // MenuSelect_Add gets no row number; the mark tells it which line the choice is for.
    Track_Mark(bill, item, true);
    MenuSelect_Add(sale, {.Kind = ChoiceKind::Modifier, .Modifier = number});
    sale.Entry.ExtendedLine = 0; // or the key, touched again, would open the item's choices
    return true;
}

// The modifier prices condiments, which are chosen on a screen of their own.
bool ChooseCondiments(Sale& sale, uint16_t modifier) {
    if (sale.Bill.MarkedCount) {
        Tell(SaleSays::WrongSequence);
        return false;
    }
    // The choice screen is given no modifier, only the sale, so the number has to be in the entry
    // before it opens.
    sale.Entry.Modifier = modifier;
    return MenuSelect_Screen(sale, SelectionMode::Condiments);
}

} // namespace

void OrderView_ScrollToEnd(Sale& sale) {
    const int visible = sale.Event.KeyLayerPanel ? sale.Event.KeyLayerPanel->VisibleRows : 0;
    if (visible == 0) return;
    // With 20 rows and 12 visible, zones 0 to 11 are enabled and the view starts at row 8. With 5
    // rows, zones 0 to 4 are enabled and it starts at 0. Without a panel there is nothing to
    // scroll.
    ScreenLayout_EnableZones(0, std::min<int>(sale.Bill.RowCount, visible) - 1, true);
    sale.Bill.ViewTop = static_cast<uint8_t>(std::max(sale.Bill.RowCount - visible, 0));
}

LineResult Order_AddLineChecked(Sale& sale, LineKind kind, uint16_t row) {
    // Spare room is checked only for the first row, before the bill is begun.
    if (sale.Bill.RowCount == 0 && !SpareRoom_IsLeft()) {
        LastTrouble = Trouble::DiskFull;
        Tell(KeySays::NoMemory);
        return LineResult::BillFull;
    }
    // Kept for the case that the line fits but the dishes of its menu do not. Only the bill is put
    // back from it; the entry stays as Order_AddLine left it.
    const TrackRecord before = sale.Bill;
    uint16_t added = LineRequest::AtEnd;
    LineResult result = Order_AddLine(sale.Bill, sale.Entry, RequestFor(sale.Bill, kind, row), &added);
    if (result == LineResult::Done && !ExpandMenus(sale, added)) {
        sale.Bill = before; // its guest would pay a menu that no cook reads
        result = LineResult::BillFull;
    }
    // A full bill and a refused gift are told here. All other results are left to the caller, who
    // passes them to Order_TellRefusal if they need a message. DoneWithoutPrice is one of them: it
    // returns before the menus are expanded and the view is scrolled.
    if (result == LineResult::BillFull) Order_TellRefusal(result, "");
    if (result == LineResult::GiftRefused) TellNotAllowed(sale, Right::Offer);
    if (result != LineResult::Done) return result;
    OrderView_ScrollToEnd(sale);
    return result;
}

// Unlike LastItem, this looks past rows of other types, so it finds the last item even behind a
// group amount. Without an item the entry stays as it is.
void Reg_RecallLastItem(const TrackRecord& bill, RegEntry& entry) {
    const int last = FindRowBack(bill, RowTypes{RowType::Item});
    if (last >= 0) Recall(bill.Row[last], entry);
}

// Copies what ties a row to its item: menu, course, hold, seat and second total. Type, quantity
// and amount stay the row's own.
void Row_JoinItem(TrackRow& row, const TrackRow& item) {
    row.LinkGroup = item.LinkGroup;
    row.MenuPosition = item.MenuPosition;
    if (!item.Timed) row.Parts = item.Parts;
    row.Course = item.Course;
    row.OnHold = item.OnHold;
    row.Seat = item.Seat;
    row.SecondTotal = item.SecondTotal;
}

// The text is used only where something cannot be found. A message does not always mean a refusal:
// DoneWithoutPrice speaks although the line was added.
void Order_TellRefusal(LineResult result, const char* what) {
    switch (result) {
    case LineResult::Done:
    case LineResult::GiftRefused: return; // has been said
    case LineResult::ItemRefused:
    case LineResult::GroupNotFound: return Tell(SaleSays::CannotFind, {what});
    case LineResult::BillFull: return Tell(SaleSays::BillFull);
    case LineResult::PriceTooHigh: return Tell(SaleSays::PriceTooHigh);
    case LineResult::PaymentRefused: return Tell(SaleSays::WrongValue);
    case LineResult::DoneWithoutPrice: return Tell(SaleSays::NoPrice);
    case LineResult::NothingToDiscount: return Tell(SaleSays::WrongSequence);
    case LineResult::DiscountTooHigh:
    case LineResult::ValueRefused: return Tell(SaleSays::ValueRefused);
    }
}

bool Reg_GroupKey(Sale& sale) {
    RegEntry& entry = sale.Entry;
    if (entry.Price == 0) {
        App_ShowMessage(sale.Event, StatusText::WrongSequence);
        return false;
    }
    // Line_Group expects the price of the whole line, so 250 with quantity 3 becomes 750 here.
    // PriceTaken keeps a price from being multiplied. The product is formed in 64 bits and held at
    // NoPrice, since it may exceed the 32 bits of the field.
    if (entry.Quantity > 1 && !entry.PriceTaken) { // a unit price
        const uint64_t price = uint64_t{entry.Price} * entry.Quantity;
        entry.Price = static_cast<uint32_t>(std::min<uint64_t>(price, RegEntry::NoPrice));
    }
    entry.Record = sale.Event.KeyId;
    entry.SubtotalShown = 0;
    entry.DecimalState = Decimals::None;
    const LineResult result = Order_AddLineChecked(sale, LineKind::Group);
    // A refusal also ends the key: the entry is reset, and the result is true.
    if (result != LineResult::BillFull) Order_TellRefusal(result, Word("Department").CStr());
    EndKey(sale);
    return true;
}

bool Reg_CoversKey(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    RegEntry& entry = sale.Entry;
    if (bill.SplitParts) return false; // the whole bill has them

    const int known = Track_FindCovers(bill); // not always the first row: it can be moved into a course
    const bool hasCovers = known >= 0;
    if (hasCovers && IsSeatPaid(bill, bill.Row[known])) return false;
    CDiscountCursor named; // a key or a macro may be made for one charge
    const bool isNamed = named.Read(sale.Event.KeyId) && named.Record.IsCover;
    const uint32_t typed = entry.Number;
    const auto asked = typed ? std::nullopt : AskNumber(Word("Cover      ").CStr(), 0, MostCovers);
    if (!typed && !asked) return true; // the waiter has thought better of it
    const uint32_t covers = typed ? typed : static_cast<uint32_t>(*asked);
    // The number asked for is that of the whole bill, but the row holds only its own part. With 6
    // covers, 4 of them in the row to change, 2 are elsewhere: asking for 8 puts 6 into the row,
    // and asking for 2 is refused. When no row is to change, the others are all 6, and a new row
    // gets the remaining 2.
    const int changed = Track_FindCoversFor(bill, covers);
    const int ofRow = changed >= 0 ? Row_Pieces(bill.Row[changed]) : 0;
    const uint32_t others = hasCovers ? bill.Covers - ofRow : 0; // that were given away
    if (covers <= others || covers > MostCovers) return false;

    // A typed number changes only the count and keeps the charge that the bill has. A key made for
    // one charge, pressed without a number, changes the charge as well.
    const bool keepsCharge = hasCovers && (typed || !isNamed);
    const uint16_t charge = keepsCharge ? +bill.Row[known].Item : isNamed ? named.Number : CoverCharge(bill);
    if (charge == 0) return true;
    entry.Record = charge;
    entry.Quantity = static_cast<uint16_t>(covers - others);
    const uint16_t row = changed >= 0 ? static_cast<uint16_t>(changed) : LineRequest::AtEnd;
    // Needed after the line is added, for the log of fewer covers and for the charges that fell;
    // by then the old row is replaced.
    const TrackRecord before = bill;
    if (Order_AddLineChecked(sale, LineKind::Covers, row) != LineResult::Done) return false;
    Track_LogFewerCovers(bill, changed >= 0 ? before.Row[changed] : TrackRow{}, bill.Row[Track_FindCovers(bill)]);
    // The new row may stand outside its course, so the rows are grouped first and the totals
    // computed from the final order.
    Track_GroupRowsByCourse(bill);
    Track_Recompute(bill);
    Track_TellLowerCharges(bill, before);
    EndKey(sale);
    Screen_GoTo(sale.Event, Screens::Sales);
    return true;
}

// Tells whether a stored item can take a choice by being made again, which needs more than half of
// the event room free. Former rounds are folded before the count is read, so the bill may change
// even when the answer is false. A negative place or a line not yet stored gives false at once.
bool Order_IsMadeAnew(TrackRecord& bill, int item) {
    if (item < 0 || !Row_IsStored(bill, item)) return false;
    Track_FoldFormerRounds(bill);
    return bill.EventCount < EventRoom / 2;
}

// Gives all lines of a divided order, the last one first, or else the one item that the bill ends
// with. Once a line was touched, a divided order gives none, since the last quantity may no longer
// fit it.
std::vector<int> Order_LastLines(const Sale& sale) {
    const std::vector<int> lines = DividedByMenus(sale.Bill, sale.Entry.LastQuantity);
    if (!lines.empty()) return sale.Entry.LineTouched ? std::vector<int>{} : lines;
    const int last = LastItem(sale.Bill, RowsOfItem);
    return last < 0 ? std::vector<int>{} : std::vector{last};
}

// True means that the key is dealt with, also when it was refused with a message. False means that
// the order is not divided, and the caller goes on with a single line.
bool Order_AddToDivided(Sale& sale, const Choice& choice) {
    const uint16_t pieces = sale.Entry.LastQuantity;
    const std::vector<int> lines = DividedByMenus(sale.Bill, pieces);
    if (lines.empty()) return false;
    if (sale.Entry.LineTouched) // and changed or taken back, perhaps: then the pieces were of that one
        return Tell(SaleSays::NotNow, {Word("touch the item first")}), true;
    const auto count = static_cast<int>(lines.size());
    // Room is checked for all lines before the first is changed: three lines need three more rows
    // and, for a text, three text records too.
    const bool hasRoom = sale.Bill.RowCount + count <= JoinedRows &&
                         (choice.Kind != ChoiceKind::Text || sale.Bill.ExtraRecordCount + count <= TextRoom);
    if (!hasRoom) return Tell(SaleSays::BillFull), true; // or one of them would be made without it
    for (const int line : lines) {                       // the last one first: the others stay where they are
        Track_Mark(sale.Bill, line, true);
        MenuSelect_Add(sale, choice);
    }
    // DividedByMenus finds the lines by this quantity, so it is set back after the choices were
    // added.
    sale.Entry.LastQuantity = pieces; // more may be chosen for them
    sale.Entry.ExtendedLine = 0;
    OrderView_ScrollToEnd(sale);
    OrderView_Refresh(sale);
    return true;
}

void Reg_CookingInstructionKey(Sale& sale) {
    constexpr RowTypes instructed = RowsOfItem + RowTypes{RowType::Item, RowType::Promotion};
    TrackRecord& bill = sale.Bill;
    const int end = Track_LastSold(bill);
    const TrackRow* last = end < 0 ? nullptr : &bill.Row[end];
    const bool isDivided = !DividedByMenus(bill, sale.Entry.LastQuantity).empty();
    // A dish in a menu must be touched first, because the last row alone does not tell which dish
    // is meant. An entry that already carries a link group passes.
    const bool partOfMenu = last && (last->LinkGroup || isDivided) && !sale.Entry.LinkGroup;
    if (!last || bill.MarkedCount || !instructed(*last)) return Tell(SaleSays::WrongSequence);
    if (partOfMenu) return Tell(SaleSays::NotNow, {Word("touch the item first")});
    // Steps back over promotions and subtotals too, so it can reach an item that other keys do
    // not. It is -1 when there is none, which the end of this function allows for.
    const int item = LastItem(bill, RowsOfItem + RowTypes{RowType::Promotion, RowType::Subtotal});
    const uint16_t number = sale.Event.KeyId;
    if (number == 0) {
        MenuSelect_Screen(sale, SelectionMode::CookingInstructions);
        return;
    }
    if (!CCookCursor().Read(number)) return void(TellGone(Command::CookingInstruction)); // the cook would read nothing
    const auto dish = ChosenItem::Of(bill);
    const bool isOfList = dish && dish->At == item && dish->ListOf(number) != Choice::NoStep;
    // Replacing is only for a line that is not stored yet. It is tested first, so Order_IsMadeAnew
    // folds the rounds of the bill only when it has to decide.
    const bool replaces = isOfList && !Row_IsStored(bill, item); // what was chosen from that list
    if (replaces || Order_IsMadeAnew(bill, item)) {
        MenuSelect_Add(
            sale, {.Kind = ChoiceKind::Instruction, .Number = number, .Text = Choice_Name(ListKind::Cooks, number)});
        return;
    }
    sale.Entry.Record = number;
    const LineResult result = Order_AddLineChecked(sale, LineKind::CookingInstruction);
    EndKey(sale);
    if (LineAdded(result) && item >= 0) Kitchen_TellUnheard(Row_MadeBy(bill, bill.Row[item]));
}

bool Reg_ModifierKey(Sale& sale, bool anyItem) {
    TrackRecord& bill = sale.Bill;
    int last = LastItem(bill, RowsOfItem);
    if (last < 0 && sale.Entry.LastQuantity == 1) // an hour that is over leaves its price behind each piece
        last = LastItem(bill, RowsOfItem + RowTypes{RowType::Promotion});
    if (last < 0) return Tell(SaleSays::WrongSequence), false;
    const bool isDivided = !DividedByMenus(bill, sale.Entry.LastQuantity).empty();
    if ((bill.Row[last].LinkGroup || isDivided) && !anyItem) // it may be for any dish of the menu
        return Tell(SaleSays::NotNow, {Word("touch the item first")}), false;
    Reg_RecallLastItem(bill, sale.Entry);
    const uint16_t number = sale.Event.KeyId;
    if (number == 0) {
        CPluCursor item;
        if (item.Read(bill.Row[last].Item) && CondimentPage_Show(sale, item)) return true;
        Tell(SaleSays::NotFound, {Condiments});
        return false;
    }
    CModifierCursor modifier;
    if (!modifier.Read(number)) return TellGone(Command::Modifier); // with it extras would cost nothing
    // Comes before the price and the condiments are asked for: a second price list corrects the
    // item and needs neither. If it does not apply, the key goes on as usual.
    if (ChangePriceList(sale, number, last)) return true;
    if (modifier.Record.FreePrice) {
        // Leaving the question ends the key before a row is added.
        const auto price = AskAmount(Text(modifier.Record.Name).CStr(), MostAmount);
        if (!price) return false;
        sale.Entry.Price = static_cast<uint32_t>(*price);
    }
    // These two types become a row of their own on the last item. With other types the waiter
    // first chooses the condiments that the modifier is for.
    const bool standsAlone =
        modifier.Record.Type == ModifierType::Item || modifier.Record.Type == ModifierType::PriceLevel;
    if (!standsAlone) return ChooseCondiments(sale, number);
    if (modifier.Record.ReducePrice) Touch_ChangeScreen(); // a second tap would lower a child's portion once more
    return AddModifier(sale, number, last);
}

// A code that belongs to an order or loyalty card is not taken as text: it is kept as a scanned
// event, and the question comes again. No value means that the waiter left the question, an empty
// text that nothing was entered; callers treat the two differently.
std::optional<Stringx> Order_AskText() {
    const auto isOther = [](const Stringx& code) {
        return CCardCursor().FindByCode(code, CardType::Order) || CCardCursor().FindByCode(code, CardType::Fidelity);
    };
    while (true) {
        // One character less than the field holds, which leaves room for the closing zero.
        const auto text = AskCode(Word("INFO          ").CStr(), sizeof(ExtraRecord::Text) - 1);
        if (!text || text->IsEmpty() || !isOther(*text)) return text;
        EventRecord scanned;
        text->CopyTo(scanned.CaptureText, '\0');
        Event_KeepScanned(scanned);
    }
}

bool Reg_InfoLineKey(Sale& sale, bool afterItem) {
    TrackRecord& bill = sale.Bill;
    // With afterItem the marks are ignored, and the text goes to the item that the bill ends with.
    const bool isChosen = bill.MarkedCount && !afterItem;
    const int item = isChosen ? Track_FirstMarkedRow(bill)
                              : LastItem(bill, RowsOfItem + AdjustmentRows + RowTypes{RowType::Promotion});
    constexpr RowTypes menus{RowType::Menu, RowType::ComboMenu};
    if (isChosen && menus(bill.Row[item])) // whose dishes have several cooks
        return RefuseMarked(sale, SaleSays::NotNow, {Word("touch one of its dishes")});
    if (item < 0 || !Is(bill.Row[item], RowType::Item)) {
        App_ShowMessage(sale.Event, StatusText::WrongSequence);
        return true;
    }
    // Checked before the question, so that nobody types a text that has no place.
    if (bill.ExtraRecordCount >= TextRoom) return Refuse(sale, StatusText::NoRoomForText);
    const auto text = Order_AskText();
    if (!text || (isChosen && text->IsEmpty())) { // of a pair only the half is marked: Clear would take that alone
        Track_ClearMarks(bill);
        OrderView_Refresh(sale);
        return true;
    }
    // Pieces divided by menus come first, since each of their lines needs the text. Only if they
    // are not divided does it go to the single item.
    if (!isChosen && !afterItem && !text->IsEmpty() &&
        Order_AddToDivided(sale, {.Kind = ChoiceKind::Text, .Text = *text}))
        return true;
    if (isChosen || (!afterItem && Order_IsMadeAnew(bill, item))) { // the cook reads it under that dish, in its course
        if (!text->IsEmpty()) MenuSelect_Add(sale, {.Kind = ChoiceKind::Text, .Text = *text});
        return true;
    }
    // The text is written into the next free slot before the line is added, and the count is not
    // raised here. If the line fails, the slot is emptied again.
    ExtraRecord& slot = bill.Texts[bill.ExtraRecordCount];
    text->CopyTo(slot.Text, '\0');
    // Not a number of pieces here: 2 or 1 carries afterItem on to the line.
    sale.Entry.Quantity = afterItem ? 2 : 1;
    const LineResult result = Order_AddLineChecked(sale, LineKind::InfoLine);
    if (result != LineResult::Done) slot = {};
    OrderView_Refresh(sale);
    if (result == LineResult::Done && !afterItem) Kitchen_TellUnheard(Row_MadeBy(bill, bill.Row[item]));
    return true;
}

void Reg_DayMenuKey(Sale& sale) {
    RegEntry& entry = sale.Entry;
    uint16_t number = 0;
    DayMenuRecord menu{};
    do {
        // Takes the first menu that can be read and has the bit of today's weekday set: Weekdays 5
        // shifted by day 2 gives 1, so it fits, while day 1 gives 2, whose lowest bit is 0. The
        // menu is read before its days are tested.
        if (++number > DayMenus) return Tell(SaleSays::NoDayMenu);
    } while (!Table_Read(number, menu) || !(menu.Weekdays >> Date_TodayWeekDay() & 1));

    entry.Record = number;
    // A typed number becomes the quantity first, because the price below is worked out for that
    // quantity.
    if (entry.Number) Reg_TakePieces(entry);
    const int64_t price =
        std::clamp<int64_t>(DayMenu_Price(menu, SystemData.PriceLevel, entry.Quantity), 0, RegEntry::NoPrice);
    if (entry.Price == 0) entry.Price = static_cast<uint32_t>(price);
    // A typed price wins over that of the menu. If the menu costs 1200 and 1000 was typed, 200 are
    // counted as voided once the line stands; a higher price gives a negative difference and
    // counts nothing.
    const int64_t saved = price - entry.Price;
    const LineResult result = Order_AddLineChecked(sale, LineKind::DayMenu);
    if (LineAdded(result) && saved > 0) Track_CountVoided(sale.Bill, 1, static_cast<int32_t>(saved));
    if (result != LineResult::BillFull) Order_TellRefusal(result, "");
    EndKey(sale);
}
