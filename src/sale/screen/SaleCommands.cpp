#include "sale/screen/SaleCommands.h"

#include "bill/BillJoin.h"
#include "bill/DrinkCards.h"
#include "bill/ItemPrices.h"
#include "bill/OrderRounds.h"
#include "bill/PortionMasks.h"
#include "bill/SalesDesk.h"
#include "bill/TrackPayments.h"
#include "bill/TrackTotals.h"
#include "bill/VoidLog.h"
#include "bill/stock/StockControl.h"
#include "core/board/Buzzer.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/items/Composition.h"
#include "data/items/PluCursor.h"
#include "data/promotions/PromotionRules.h"
#include "data/records/Cards.h"
#include "data/records/Condiments.h"
#include "data/records/Documents.h"
#include "data/records/Modifiers.h"
#include "data/system/Alarms.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "gui/input/Macros.h"
#include "gui/input/Touch.h"
#include "gui/screen/Screen.h"
#include "gui/screen/StatusText.h"
#include "gui/widgets/EditField.h"
#include "reports/PostedRequests.h"
#include "sale/bill/MarkedRows.h"
#include "sale/bill/RowSelection.h"
#include "sale/bill/SeatBills.h"
#include "sale/close/Closing.h"
#include "sale/close/Finalise.h"
#include "sale/menus/MenuComposition.h"
#include "sale/order/CourseKey.h"
#include "sale/order/ItemEntry.h"
#include "sale/order/LineKeys.h"
#include "sale/order/SecondTotal.h"
#include "sale/pay/BillCustomer.h"
#include "sale/pay/PaymentCheck.h"
#include "sale/pay/Payments.h"
#include "sale/promotions/Promotions.h"
#include "sale/screen/KeyMessages.h"
#include "sale/screen/OperatorKey.h"
#include "sale/screen/OrderView.h"
#include "sale/screen/SaleKeys.h"
#include "sale/screen/SaleStatus.h"
#include "sale/screen/SalesPage.h"
#include "sale/screen/ScannedCode.h"
#include "sale/screen/WaiterRights.h"
#include "sale/selection/MenuSelectionScreen.h"
#include "sale/table/MenuSets.h"
#include "sale/table/OpenTable.h"
#include "sale/table/PriceLists.h"
#include "sale/table/SendOrder.h"
#include "sale/table/StoredBill.h"
#include "zones/Screens.h"

namespace {

bool GoTo(Sale& sale, uint16_t screen) {
    Screen_GoTo(sale.Event, screen);
    return true;
}

// Some shops sell each item on a receipt of its own.
void CloseSingleItem(Sale& sale) {
    if (!Setup().SingleItemMode || Macro_IsPlaying()) return;
    if (!Bill_IsComplete(sale) && !Track_IsComplete(sale.Bill)) return; // it was to be weighed later
    const ClosingRows keyed = Track_CountClosingRows(sale.Bill);
    sale.Event.KeyId = PaymentCash;
    const bool isReady = Bill_AddPayment(sale) != PaymentResult::Cancelled; // or its guest takes one more
    if (isReady && Bill_Finalise(sale, Document_For(sale.Bill, Setup().SingleItemDocument)) != Finalised::No) return;
    Track_MarkAdded(sale.Bill, keyed);
    if (Track_DropAdded(sale.Bill)) OrderView_Refresh(sale);
}

// Of the course that was touched and is still to be chosen: its guest pays for it with his menu.
bool IsForOpenCourse(const TrackRecord& bill, uint16_t item) {
    const int marked = Track_FirstMarkedRow(bill);
    if (marked < 0 || !Is(bill.Row[marked], RowType::OpenCombo)) return false;
    const int head = Track_MenuOfLink(bill, bill.Row[marked].LinkGroup);
    CPluCursor menu;
    if (head < 0 || !menu.Read(bill.Row[head].Item)) return false;
    const auto levels = Composition_Read(menu).Levels;
    return std::ranges::any_of(levels, [&](const MenuLevel& level) {
        return level.Record == bill.Row[marked].Amount && std::ranges::count(level.Parts, item, &Component::Item);
    });
}

bool ItemKey(Sale& sale) {
    const int rows = sale.Bill.RowCount;
    if (IsForOpenCourse(sale.Bill, sale.Event.KeyId)) {
        Reg_ResetEntry(sale.Event, sale.Entry);
        return Reg_FinishMarkedRows(sale);
    }
    if (!TellItem(sale, Reg_EnterPlu(sale))) return false;
    if (sale.Bill.RowCount == rows) return Macro_DontClose(), true; // he was asked something, and took it back
    CloseSingleItem(sale);
    return true;
}

// A code may be that of an item.
bool ScannedKey(Sale& sale) {
    const auto sold = [&] { return std::ranges::count_if(Rows(sale.Bill), LineRows); };
    const auto before = sold();
    const bool isTaken = Reg_ScannedCode(sale);
    if (isTaken && sold() > before) CloseSingleItem(sale);
    return isTaken;
}

bool OperatorKey(Sale& sale) {
    if (Reg_OperatorKey(sale, Screens::Sales)) return true;
    if (Setup().LogonMode == Logon::FreeAccess) GoTo(sale, Screens::Start);
    return false;
}

// By another price list, as what is taken away: the screen of choices can end that, but not begin it.
bool SellMarkedByList(Sale& sale) {
    const TrackRecord& bill = sale.Bill;
    const uint16_t key = sale.Event.KeyId;
    const int row = Track_FirstMarkedRow(bill);
    const auto isSoldSo = [=](const TrackRow& next) { return next.Marked && ModifierRows(next) && next.Item == key; };
    const bool hasPrice = Track_PricedRow(bill, row) == row;
    if (!Is(bill.Row[row], RowType::Item) || !hasPrice || !Modifier_PriceLevel(key) || AnyRow(bill, isSoldSo))
        return false;
    MenuSelect_Add(sale, {.Kind = ChoiceKind::Modifier, .Modifier = key});
    return true;
}

// A menu that was touched is taken away as a whole, or eaten here again. Behind an order the key is for what was
// ordered last, if that leaves no dish of its menus behind: else it may be for any of them.
bool SellDishesByList(Sale& sale, uint16_t key) {
    TrackRecord& bill = sale.Bill;
    const auto list = Modifier_PriceLevel(key);
    // One of its dishes may stand above it, if that was ordered before.
    const int touched = FindRow(bill, [](const TrackRow& row) { return row.Marked && Is(row, RowType::ComboMenu); });
    if (!list || (touched < 0 && bill.MarkedCount)) return false;
    const std::vector<int> lines = touched >= 0 ? std::vector{touched} : Order_LastLines(sale);
    const auto isOfMenu = [&](const TrackRow& row) {
        return row.LinkGroup && std::ranges::count(lines, row.LinkGroup, [&](int i) { return bill.Row[i].LinkGroup; });
    };
    if (!AnyRow(bill, isOfMenu)) return false;
    std::vector<int> all, due; // the last one first: the others stay where they are
    for (int i = bill.RowCount - 1; i >= 0; --i) {
        const bool isLast = std::ranges::count(lines, i) != 0;
        if (!Is(bill.Row[i], RowType::Item) || !(isLast || isOfMenu(bill.Row[i]))) continue;
        all.push_back(i);
        if (Line_PriceList(Rows(bill).subspan(i), -1) == *list) continue;
        if (touched < 0 && !isLast) return false;
        due.push_back(i);
    }
    const bool isTakenOff = touched >= 0 && due.empty();
    for (const int dish : isTakenOff ? all : due) {
        Track_ClearMarks(bill);
        Track_Mark(bill, dish, true);
        MenuSelect_Add(sale, {.Kind = isTakenOff ? ChoiceKind::Nothing : ChoiceKind::Modifier, .Modifier = key});
    }
    sale.Entry.ExtendedLine = 0;
    return true;
}

int EndOfMarked(const TrackRecord& bill) { // 0: others stand between them
    const int first = Track_FirstMarkedRow(bill);
    const int end = EndOfRun(bill, first, [](const TrackRow& row) { return row.Marked; });
    return end == first + bill.MarkedCount ? end : 0;
}

// Wherever it stands: the key changes the last line, whose place a pair or menu takes meanwhile.
bool ChangeMarkedLine(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    const int first = Track_FirstMarkedRow(bill), count = bill.MarkedCount, rows = bill.RowCount;
    const int end = EndOfMarked(bill), last = Track_LastSold(bill) + 1;
    if (!end || rows >= JoinedRows) return RefuseMarked(sale, SaleSays::NotNow);
    const int subtotal = FindRow(bill, RowTypes{RowType::Subtotal}, end);
    if (subtotal >= 0 && subtotal < last) return RefuseMarked(sale, KeySays::SubtotalInTheWay);
    const uint8_t top = bill.ViewTop;
    std::rotate(bill.Row + first, bill.Row + end, bill.Row + last);
    const bool isChanged = Reg_ModifierKey(sale, false);
    std::rotate(bill.Row + first, bill.Row + last - count, bill.Row + last + bill.RowCount - rows);
    Track_Recompute(bill);
    bill.ViewTop = top;
    OrderView_Refresh(sale);
    return isChanged;
}

bool ChangeByModifier(Sale& sale) {
    CModifierCursor modifier; // of extras, or the price is that of the whole pair
    if (!modifier.Read(sale.Event.KeyId) || modifier.Record.Type == ModifierType::Condiments)
        Track_MarkDishOfPair(sale.Bill);
    if (sale.Bill.MarkedCount) {
        if (!Marked_FitOrderLog(sale.Bill)) return Refuse(sale, SaleSays::NotNow, {OrderLog_MakeRoom(sale.Bill)});
        if (SellDishesByList(sale, sale.Event.KeyId) || SellMarkedByList(sale) || MenuSelect_ChangeMarked(sale))
            return true;
        const TrackRow& touched = sale.Bill.Row[Track_FirstMarkedRow(sale.Bill)];
        const bool isMenu = Is(touched, RowType::Menu) && EndOfMarked(sale.Bill); // whose dishes have no courses
        if (PairRows(touched) || isMenu) return ChangeMarkedLine(sale);
        const int last = Track_FindTypeBackward(sale.Bill, RowType::Item); // the only one that the key can change
        if (last >= 0 && !sale.Bill.Row[last].Marked) return RefuseMarked(sale, SaleSays::WrongSequence);
    }
    if (sale.Entry.LastQuantity == 0) {
        if (sale.Bill.MarkedCount) return Refuse(sale, SaleSays::ValueRefused);
        return Refuse(sale, SaleSays::NotNow, {Word("touch the item first")});
    }
    return SellDishesByList(sale, sale.Event.KeyId) || Reg_ModifierKey(sale, false);
}

bool ChangeByInstruction(Sale& sale) {
    Track_MarkDishOfPair(sale.Bill);
    if (sale.Bill.MarkedCount && !Marked_FitOrderLog(sale.Bill))
        return Refuse(sale, SaleSays::NotNow, {OrderLog_MakeRoom(sale.Bill)});
    if (sale.Bill.MarkedCount && MenuSelect_ChangeMarked(sale)) return true;
    Reg_CookingInstructionKey(sale);
    return true;
}

// Either key opens the choices of a dish, where its guest may also say that he eats it here after all.
bool ChangeChoices(Sale& sale, bool (*key)(Sale&)) {
    const TrackRecord before = sale.Bill;
    if (!key(sale)) return false;
    Menu_FollowDishes(sale.Bill, before, SystemData.PriceLevel);
    OrderView_Refresh(sale);
    return true;
}

bool ModifierKey(Sale& sale) { return ChangeChoices(sale, ChangeByModifier); }
bool InstructionKey(Sale& sale) { return ChangeChoices(sale, ChangeByInstruction); }

// Whoever only looked, or mistyped, takes nothing from the regular who is there.
void KeepRegular(Sale& sale, const TrackRecord& before, Assigned assigned) {
    constexpr Msg takeOff{39, "Take |t_off this bill ?"};
    const bool isLeft =
        assigned == Assigned::Cancelled || assigned == Assigned::NotFound || assigned == Assigned::OpensAccount;
    CCustomerCursor regular;
    if (!isLeft || !regular.Read(before.Customer)) return;
    if (assigned == Assigned::Cancelled && Confirm(takeOff, {regular.Name})) return;
    sale.Bill = before;
    SaleStatus::ShowCustomer(before);
}

bool CustomerKey(Sale& sale) {
    const Stringx typed = RegNumberField.GetTyped(); // a telephone number begins with 0
    const TrackRecord before = sale.Bill;
    const Assigned assigned = Reg_AssignCustomer(sale);
    KeepRegular(sale, before, assigned);
    Reg_ResetEntry(sale.Event, sale.Entry);
    OrderView_Refresh(sale);
    if (assigned == Assigned::NotFound)
        return Refuse(sale, SaleSays::CannotFind, {Stringx("|t #|t", {Word("CUSTOMER    "), typed})});
    if (assigned != Assigned::Yes) return false;
    if (CCardCursor card; card.Read(std::exchange(sale.Event.CardNumber, 0))) { // as if it had been read
        card.Record.Code[std::size(card.Record.Code) - 1] = '\0';
        strcpy(sale.Event.CaptureText, card.Record.Code);
        Screen_Post(sale.Event, SameScreen, static_cast<uint8_t>(Command::CapturedText), 0, 0, 0);
    }
    return true;
}

bool MacroKey(Sale& sale) {
    RegEntry& entry = sale.Entry;
    entry.LineTouched &= entry.PriceTaken || entry.QuantityTaken; // what the macro types is for its own items
    return Macro_Start(sale.Event.KeyId);
}

bool TrackKey(Sale& sale) {
    if (Reg_TrackKey(sale)) return true;
    Macro_End();
    return false;
}

bool QuitKey(Sale& sale) {
    sale.Entry.Number = 0; // it names no colleague who goes on
    if (sale.Bill.CurrentOperator) return Reg_OperatorKey(sale, Screens::Start);
    if (!Confirm(KeySays::Quit)) return false;
    if (sale.Event.RefusalCode) App_ClearMessage(sale.Event);
    Track_New(sale.Bill, sale.Entry);
    return GoTo(sale, Screens::Start);
}

// "2 x" is for two of the line, as "2" is.
void CountPieces(RegEntry& entry) {
    if (entry.QuantityTaken) entry.Number = entry.Quantity;
}

bool OfferRowsKey(Sale& sale) {
    CountPieces(sale.Entry);
    if (!Track_MarkedRowHasSelection(sale.Bill)) return GoTo(sale, Screens::OfferedRow);
    Track_ClearMarks(sale.Bill);
    OrderView_Refresh(sale);
    return Refuse(sale, SaleSays::NotNow);
}

bool ReservationsKey(Sale& sale) {
    if (!MayOrTell(sale, Right::Reservation)) return false;
    if (sale.Bill.RowCount) return Refuse(sale, SaleSays::NotNow, {Word("close or send this bill first")});
    sale.Event.OperatorNumber = sale.Bill.CurrentOperator;
    return GoTo(sale, Screens::Reservations);
}

bool CondimentKey(Sale& sale) {
    if (TableCursor<CondimentRecord> condiment; !condiment.Read(sale.Event.KeyId))
        return Refuse(sale, StatusText::WrongSequence);
    const Choice choice{.Kind = ChoiceKind::Condiment, .Number = sale.Event.KeyId, .Modifier = sale.Entry.Modifier};
    if (sale.Bill.MarkedCount == 0 && Order_AddToDivided(sale, choice)) return true;
    Reg_RecallLastItem(sale.Bill, sale.Entry);
    sale.Entry.Record = sale.Event.KeyId;
    Track_MarkDishOfPair(sale.Bill);
    const int marked = Track_FirstMarkedRow(sale.Bill);
    const int item = marked >= 0 ? marked : FindRowBack(sale.Bill, LineRows);
    const bool isItem = item >= 0 && Is(sale.Bill.Row[item], RowType::Item);
    if (marked >= 0 && !isItem) // a whole menu or pair: which of its dishes gets it?
        return RefuseMarked(sale, SaleSays::NotNow, {Word("touch the item first")});
    const int subtotal = FindRowBack(sale.Bill, RowTypes{RowType::Subtotal}, Track_LastSold(sale.Bill));
    if (isItem && (marked >= 0 || subtotal > item || Order_IsMadeAnew(sale.Bill, item))) { // or it would stand alone
        MenuSelect_Add(sale, choice);
        return true;
    }
    const bool isServed = item >= 0 && Row_IsStored(sale.Bill, item);
    const TrackRecord before = sale.Bill;
    const LineResult result = Order_AddLineChecked(sale, LineKind::Condiment);
    if (LineAdded(result)) { // the modifier may take its price off
        Track_TellCheaperItem(sale.Bill, Track_LastItemWorth(before), 0, isServed);
        if (isServed) Track_TellLowerCharges(sale.Bill, before);
    }
    OrderView_Refresh(sale);
    if (LineAdded(result) && isItem) Kitchen_TellUnheard(Row_MadeBy(sale.Bill, sale.Bill.Row[item]));
    return LineAdded(result);
}

bool DigitKey(Sale& sale) {
    Reg_EnterDigit(sale.Event, sale.Entry, RegNumberField);
    return true;
}

bool PointKey(Sale& sale) {
    RegNumberField.AddChar('.');
    sale.Entry.PointTyped = 1;
    sale.Entry.LastKey = 0;
    sale.Entry.PointLast = 1;
    sale.Entry.DecimalState = Decimals::PointTyped;
    return true;
}

bool PriceKey(Sale& sale) {
    return Reg_TakePrice(sale.Event, sale.Entry, RegNumberField) || Refuse(sale, SaleSays::ValueRefused);
}

bool DoneKey(Sale& sale) {
    const bool isAtCounter = !IsTableBill(sale.Bill) && !sale.Bill.MarkedCount && !SystemData.PendingTable;
    if (!Reg_SendOrder(sale, false)) return false;
    if (!isAtCounter || sale.Bill.RowCount == 0) return true;
    const bool isDeposit = sale.Bill.PaidTotal > 0 && Bill_Due(sale.Bill) > 0; // a receipt would book the rest as cash
    const Stringx ending = isDeposit ? Word("for a deposit touch Tables") : Word("end it with the receipt");
    return Refuse(sale, SaleSays::NotNow, {ending});
}

bool CoversKey(Sale& sale) {
    if (sale.Bill.SplitParts) return Refuse(sale, SaleSays::NotNow, {Word("the bill is split")}); // the table has them
    const bool isTooMany = sale.Entry.Number > MostCovers;
    if (Reg_CoversKey(sale)) return true;
    return isTooMany ? Refuse(sale, SaleSays::NotNow, {Word("99 covers at most")})
                     : Refuse(sale, SaleSays::ValueRefused);
}

bool EqualizerKey(Sale& sale) {
    if (!MayOrTell(sale, Right::DiscountSurcharge)) return false;
    if (sale.Bill.RowCount == 0) return Refuse(sale, StatusText::WrongSequence);
    if (!Bill_HasPrices(sale)) return false; // they would come on top of what the guest was told
    Promotions_Reckon(sale.Bill);            // or they would come off what the guest was told
    sale.Entry.Number = RowAmount(Reg_TypedAmount(sale.Entry));
    const bool added = Bill_AddChangeRows(sale);
    OrderView_Refresh(sale);
    return added || Refuse(sale, SaleSays::BillFull);
}

bool CallsCourse(const Sale& sale) {
    const bool isNext = sale.Event.KeyId == HoldAndFire && sale.Bill.MarkedCount == 0;
    return AnyRow(sale.Bill, [=](const TrackRow& row) { return Is(row, RowType::Course) && (isNext || row.Marked); });
}

bool CourseKey(Sale& sale) {
    if (SystemData.PendingTable && CallsCourse(sale)) // the kitchen is called for the whole table
        return Refuse(sale, SaleSays::NotNow, {Word("go back with Split bill first")});
    const bool isServed = AnyRow(sale.Bill, [](const TrackRow& row) { return row.Marked && row.Sent; });
    switch (Reg_CourseLevelKey(sale)) {
    case CourseResult::Done: return true;
    case CourseResult::SendOrder:
        Screen_Post(sale.Event, SameScreen, static_cast<uint8_t>(Command::Done), 0, 0, 0);
        return true;
    case CourseResult::Refused: break;
    }
    if (isServed) return Refuse(sale, SaleSays::NotNow, {Word("the kitchen has it")});
    return Refuse(sale, SaleSays::ValueRefused);
}

// What the kitchen has can't be held back any more: its course is called.
bool FireKey(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    if (bill.MarkedCount == 0) return Refuse(sale, SaleSays::NotNow, {Word("touch the item first")});
    for (int i = 0; i < bill.RowCount; ++i)
        if (bill.Row[i].Marked && (bill.Row[i].OnHold || !Row_IsStored(bill, i))) return Reg_HoldAndFireKey(sale);
    const int touched = Track_FirstMarkedRow(bill);
    const auto isHead = [&](const TrackRow& row) {
        return Is(row, RowType::Course) && row.Course == bill.Row[touched].Course;
    };
    const int head = FindRowBack(bill, isHead, touched);
    if (head >= 0 && bill.Row[head].Amount != CourseCalled) { // also when one of its dishes was touched
        Track_ClearMarks(bill);
        Track_Mark(bill, head, true);
    }
    return CallsCourse(sale) ? CourseKey(sale) : RefuseMarked(sale, SaleSays::NotNow, {Word("the kitchen has it")});
}

bool DayMenuKey(Sale& sale) {
    if (sale.Entry.PriceTaken && !MayOrTell(sale, Right::ChangePrice)) return false;
    Reg_DayMenuKey(sale);
    return true;
}

bool InfoKey(Sale& sale) {
    Track_MarkDishOfPair(sale.Bill);
    return Reg_InfoLineKey(sale, sale.Event.KeyId != 0);
}

bool MenuSetKey(Sale& sale) {
    return sale.Bill.CurrentOperator == 0 || Reg_SelectMenuSet(sale) || Refuse(sale, KeySays::MenuRefused);
}

bool GuestKey(Sale& sale) {
    Reg_GuestText(sale.Bill);
    SaleStatus::ShowCustomer(sale.Bill);
    return true;
}

bool BillsKey(Sale& sale) {
    if (!MayOrTell(sale, Right::LastBillView)) return false;
    sale.Event.OperatorNumber = sale.Bill.CurrentOperator;
    return GoTo(sale, Screens::JournalBrowser);
}

bool OfferKey(Sale& sale) {
    constexpr Point menu{475, 50};
    CountPieces(sale.Entry);
    const auto pieces = static_cast<uint16_t>(std::min<uint32_t>(sale.Entry.Number, 0xFFFF));
    if (pieces && sale.Bill.MarkedCount == 0) // else all would be given away
        return Refuse(sale, SaleSays::NotNow, {Word("touch the item first")});
    const OfferResult result = Reg_SecondTotalKey(sale, menu, pieces);
    if (result == OfferResult::Nothing) return Refuse(sale, StatusText::ValueError);
    if (result != OfferResult::Done) return false;
    Track_Recompute(sale.Bill);
    OrderView_Refresh(sale);
    return true;
}

// Guests who pay one after the other: the seats of a table, or bills of their own at the counter.
bool SeatKey(Sale& sale) {
    if (IsTableBill(sale.Bill)) return Reg_SeatKey(sale);
    if (Setup().BistrotDocument == 0) return Refuse(sale, SaleSays::WrongSequence);
    TrackRecord& bill = sale.Bill;
    const BillState state = bill.State;
    const BillKey seats{HotelKind, Sales().NextCounterSale()}, held = StockKey(bill);
    // What waits on the disk goes along: it is neither lost nor paid twice, whenever the power goes.
    const bool isMoved = seats.Number && (!bill.Number || Sales().MoveOrJoin(bill, seats) == MoveAnswer::Moved);
    if (!isMoved || !Track_ConvertToSeatBill(bill, seats.Number)) return Refuse(sale, KeySays::ServerBusy);
    bill.State = state;
    Stock().ReleaseTrack(held);
    Stock().ApplyTrack(bill, true);
    OrderView_Refresh(sale);
    Touch_ChangeScreen(); // a second tap would go on to the next seat
    return true;
}

// What a table or the hour has lent stays: guests on the terrace pay its prices also when the evening's menu begins.
bool BeginMenu(Sale& sale) {
    const bool isLent = PriceList_IsLent();
    const uint8_t list = SystemData.PriceLevel;
    sale.Event.KeyId = static_cast<uint16_t>(sale.Event.Value);
    const bool isOn = MenuSetKey(sale);
    if (isLent) PriceList_Lend(list, IsTableBill(sale.Bill) ? PriceListFor::Table : PriceListFor::Hour);
    SaleStatus::ShowPriceList();
    return isOn;
}

bool RequestKey(Sale& sale) {
    if (sale.Event.KeyId == static_cast<uint16_t>(AlarmKind::Menu)) return BeginMenu(sale);
    // The happy hour of a macro begins and ends whoever is signed on
    sale.Event.PriceListRight = sale.Event.KeyId == static_cast<uint16_t>(AlarmKind::Macro);
    Report_HandlePostedRequest(sale.Event);
    return true;
}

// A code that was typed in place of being read.
bool TypedCodeKey(Sale& sale) {
    const Stringx& typed = RegNumberField.GetTyped();
    if (typed.IsEmpty()) return GoTo(sale, Screens::CardMenu);
    typed.CopyTo(sale.Event.CaptureText, '\0');
    sale.Event.CaptureText[std::min<size_t>(typed.Length(), 30)] = '\0';
    sale.Entry.Number = 0; // it was the code, no quantity
    const bool isTaken = ScannedKey(sale);
    sale.Entry.DigitsTyped |= sale.Entry.PriceTaken; // of a label: nobody but the waiter has read its price
    return isTaken;
}

template<uint16_t screen> bool ScreenKey(Sale& sale) { return GoTo(sale, screen); }

enum Gate : uint8_t {
    SignedOn = 0,
    Anyone = 1,       // also while nobody is signed on
    OwnMeal = 2,      // also on a bill that the house consumes
    NotForTables = 4, // not while the sale belongs to the table screen
    Sells = 8,        // adds to the last line or changes what was sold
    Prepares = 16,    // leaves what was typed to the key that follows
    NotInPieces = 32  // is for all of a line, or of the bill: who types a number means some
};

struct CommandRule {
    Command Code;
    uint8_t Gates;
    bool (*Run)(Sale&);
};
constexpr CommandRule Rules[] = {
    {Command::Item, OwnMeal | Sells, ItemKey},
    {Command::Department, Sells, Reg_GroupKey},
    {Command::Operator, Anyone | OwnMeal | NotForTables, OperatorKey},
    {Command::Payment, SignedOn, Reg_PaymentKey},
    {Command::Modifier, OwnMeal | Sells | NotInPieces, ModifierKey},
    {Command::Customer, Sells, CustomerKey},
    {Command::Document, OwnMeal, Reg_DocumentKey},
    {Command::CookingInstruction, OwnMeal | Sells | NotInPieces, InstructionKey},
    {Command::Macro, Anyone | Prepares, MacroKey},
    {Command::Quit, Anyone, QuitKey},
    {Command::BillRows, SignedOn, OfferRowsKey},
    {Command::Promotion, Sells, Reg_PromotionKey},
    {Command::Reservations, SignedOn, ReservationsKey},
    {Command::Condiment, Sells | NotInPieces, CondimentKey},
    {Command::Digit, Anyone | OwnMeal | Prepares, DigitKey},
    {Command::DecimalPoint, Prepares, PointKey},
    {Command::Clear, Anyone | OwnMeal | Sells, Reg_ClearKey},
    {Command::Quantity, Sells | Prepares, Reg_QuantityKey},
    {Command::Done, SignedOn, DoneKey},
    {Command::Price, Prepares, PriceKey},
    {Command::Subtotal, SignedOn, Reg_SubtotalKey},
    {Command::PercentDiscount, Sells, Reg_AdjustmentKey},
    {Command::FixedDiscount, Sells, Reg_AdjustmentKey},
    {Command::PercentSurcharge, Sells, Reg_AdjustmentKey},
    {Command::FixedSurcharge, Sells, Reg_AdjustmentKey},
    {Command::Drawer, SignedOn, Reg_DrawerKey},
    {Command::Track, NotForTables | Sells, TrackKey},
    {Command::GroupPage, OwnMeal | Prepares, Reg_ShowKeyPage},
    {Command::MealVoucher, SignedOn, Reg_MealVoucherKey},
    {Command::Flag, SignedOn, Reg_FlagKey},
    {Command::Store, SignedOn, Reg_StoreKey},
    {Command::Covers, Sells, CoversKey},
    {Command::Equalizer, SignedOn, EqualizerKey},
    {Command::PriceList, Anyone, Reg_PriceListKey},
    {Command::NamedReceipt, SignedOn, Reg_NamedReceiptKey},
    {Command::HoldAndFire, SignedOn, FireKey},
    {Command::LinkPage, Anyone | OwnMeal | Prepares, Reg_LinkPageKey},
    {Command::CourseLevel, SignedOn, CourseKey},
    {Command::DayMenu, Sells, DayMenuKey},
    {Command::Barcode, Sells, TypedCodeKey},
    {Command::Card, SignedOn, TypedCodeKey},
    {Command::InfoLine, OwnMeal | Sells, InfoKey},
    {Command::KitchenReprint, SignedOn, Reg_ReprintKey},
    {Command::MenuSet, Anyone, MenuSetKey},
    {Command::ViewTrack, SignedOn, ScreenKey<Screens::TableLinks>},
    {Command::ItemInfo, SignedOn, Reg_ItemInfoKey},
    {Command::Guest, SignedOn, GuestKey},
    {Command::Bills, SignedOn, BillsKey},
    {Command::Offer, Sells, OfferKey},
    {Command::Refund, NotInPieces, Reg_RefundKey},
    {Command::CashInOut, SignedOn, ScreenKey<Screens::CashInOut>},
    {Command::Seat, NotForTables, SeatKey},
    {Command::Hotel, SignedOn, ScreenKey<Screens::HotelCharge>},
    {Command::Tips, SignedOn, Reg_TipsKey},
    {Command::PostedRequest, Anyone | OwnMeal | Prepares, RequestKey},
    {Command::CapturedText, Anyone | Sells, ScannedKey},
    {Command::RowTouched, OwnMeal | Prepares, Reg_TouchRow},
};

const CommandRule* RuleOf(Command key) {
    const auto rule = std::ranges::find(Rules, key, &CommandRule::Code);
    return rule == std::end(Rules) ? nullptr : rule;
}

// What the house consumes can't be sold any more, only written off.
bool IsForOwnMeal(const Sale& sale, const CommandRule& rule) {
    if (rule.Code != Command::Document) return rule.Gates & OwnMeal;
    CDocumentCursor document;
    return document.Read(sale.Event.KeyId) && !document.Record.NoFinalize && !document.Record.Suspended;
}

// Who would come next needs a number, for which the bill has six bits, rows, and perhaps a note.
bool HasNoRoomForNext(const TrackRecord& bill) {
    constexpr int lastCounted = 62, rowsOfOne = 20;
    return bill.SeatFilter == lastCounted || bill.RowCount > JoinedRows - rowsOfOne ||
           bill.ExtraRecordCount == TextRoom;
}

// While one guest of several pays, the seat key prints his bill and opens that of the next one. After a document key
// no other guest follows, and when the bill is full he begins a new one.
bool TakesSeat(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    EventRecord& event = sale.Event;
    const auto code = static_cast<Command>(event.Code);
    if (code == Command::Track || code == Command::Store || code == Command::Hotel) return false;
    if (code == Command::RowTouched) {
        const int row = SaleView().RowAt(event.Arg);
        return row >= 0 && bill.Row[row].Seat >= bill.SeatFilter;
    }
    if (code != Command::Seat && code != Command::Document) return true;
    event.Code = static_cast<uint8_t>(Command::Document);
    event.KeyId = Document_For(bill, Setup().BistrotDocument);
    const auto paysLater = [&](const TrackRow& row) { return row.Seat > bill.SeatFilter; };
    const bool isLast = code == Command::Document || HasNoRoomForNext(bill);
    bill.LastSeat = isLast && !AnyRow(bill, paysLater);
    return true;
}

void ShowPromotions(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    if (bill.RowCount == 0 || bill.MarkedCount || PromotionRules()->empty()) return;
    const int32_t before = bill.RowCount;
    Bill_ReckonPromotions(bill);
    if (bill.RowCount != before) OrderView_ScrollToEnd(sale);
    OrderView_Refresh(sale);
}

// On a pre-bill, or with a deposit, they are charged before the guests have drunk all that is added now. Who is given
// all of it owed that, too.
void ShowCardCharge(Sale& sale) {
    if (sale.Bill.ServiceMode >= BillOffer::Whole || !AnyRow(sale.Bill, Row_IsForCards)) return;
    Track_RenewCardCharge(sale.Bill);
    OrderView_Refresh(sale);
}

bool SellsMore(Command key) {
    constexpr Command keys[] = {Command::Item, Command::Department, Command::DayMenu, Command::CapturedText};
    return std::ranges::count(keys, key) != 0;
}

// It was meant for the line: neither as money, nor for the next item, which has its own or asks for it. Nor is it
// forgotten with whatever else is touched before Send. But an amount to take off may be typed as a price.
bool TakesPriceOfLine(const Sale& sale, const CommandRule& rule) {
    constexpr Command takesIt[] = {Command::Done, Command::FixedDiscount, Command::FixedSurcharge};
    constexpr Command givesItAway[] = {Command::RowTouched, Command::GroupPage, Command::PriceList}; // to what is next
    if (!sale.Bill.MarkedCount || !sale.Entry.PriceTaken) return false;
    if (SellsMore(rule.Code)) return sale.Entry.LineTouched; // also when its pieces were typed in between
    if (std::ranges::count(givesItAway, rule.Code) != 0) return true;
    return std::ranges::count(takesIt, rule.Code) == 0 && !(rule.Gates & (Anyone | Prepares));
}

// Its new quantity, or its price: the key between them says which, touched twice for a quantity. A weight is asked for
// on a page of its own.
bool LacksQuantityKey(const Sale& sale, const CommandRule& rule) {
    const RegEntry& entry = sale.Entry;
    if (!sale.Bill.MarkedCount) return false;
    if (SellsMore(rule.Code) || rule.Code == Command::RowTouched) // or the next item or line would have it
        return entry.QuantityTaken && entry.LineTouched;
    if (rule.Code == Command::Document) return entry.PlainEcho; // the guest would pay for the former one
    constexpr Command forget[] = {Command::Customer, Command::Subtotal, Command::Hotel};
    if (std::ranges::count(forget, rule.Code) != 0) return entry.QuantityTaken;
    return rule.Code == Command::Done && entry.DigitsTyped && Track_FindUnweighed(sale.Bill) < 0;
}

// Money that was typed behind the price is typed again, or the key that takes the price would refuse it.
void ForgetTypedAfterPrice(RegEntry& entry) {
    if (!entry.DigitsTyped) return;
    entry.LastKey = 0;
    entry.PriceLast = 1;
    entry.DecimalState = Decimals::None;
    entry.Number = 0;
    RegNumberField.ShowAs(Stringx("|E", {entry.Price}).View());
}

// Tells why.
bool IsOutOfPlace(Sale& sale, const CommandRule& rule) {
    if (SystemData.PendingTable && rule.Gates & NotForTables) {
        Tell(SaleSays::NotNow, {Word("go back with Split bill first")});
        return true;
    }
    if (TakesPriceOfLine(sale, rule)) {
        ForgetTypedAfterPrice(sale.Entry);
        Tell(SaleSays::NotNow, {Word("after its price touch Send")});
        return true;
    }
    if (LacksQuantityKey(sale, rule)) {
        Tell(SaleSays::NotNow, {Word("after the quantity touch x")});
        return true;
    }
    if (rule.Gates & NotInPieces && (sale.Entry.DigitsTyped || sale.Entry.QuantityTaken)) {
        Tell(SaleSays::NotNow, {Word("it is for all pieces")});
        return true;
    }
    if (sale.Bill.ServiceMode != BillOffer::Self || IsForOwnMeal(sale, rule)) return false;
    if (rule.Code != Command::Quantity) Reg_ResetEntry(sale.Event, sale.Entry); // a table's number is no quantity
    if (rule.Code == Command::Payment)
        Tell(KeySays::PaidAlready);
    else
        Tell(SaleSays::NotNow, {Word("close or send this bill first")});
    return true;
}

void FollowPriceList(const TrackRecord& bill) {
    const bool isOfTable = IsTableBill(bill) || SystemData.PendingTable;
    const bool isBack = !isOfTable && PriceList_TakeFromTable();
    if (isBack) SaleStatus::ShowPriceList();
    isBack ? PriceList_Follow(bill) : PriceList_FollowHour(bill);
}

// "With an egg, no onions": both are for the dish that was touched.
void TouchLineAgain(Sale& sale, const CommandRule& rule) {
    constexpr Command adds[] = {Command::Condiment, Command::Modifier, Command::CookingInstruction, Command::InfoLine};
    const bool turnsToOther = rule.Code == Command::Quantity || rule.Code == Command::RowTouched;
    if (rule.Gates & Prepares && !turnsToOther) return; // what is added comes next
    TrackRecord& bill = sale.Bill;
    int left = std::exchange(sale.Entry.ExtendedLine, 0);
    if (left == 0 || bill.MarkedCount || std::ranges::count(adds, rule.Code) == 0) return;
    const auto isThat = [&](const TrackRow& row) { return LineRows(row) && --left == 0; };
    if (const int row = FindRow(bill, isThat); row >= 0) Track_MarkRow(bill, row - bill.ViewTop, false, MarkUnit::Line);
}

// Promotions and the charge for drink cards follow what the key has changed.
bool RunKey(Sale& sale, const CommandRule& rule) {
    TouchLineAgain(sale, rule);
    TrackRecord& bill = sale.Bill;
    const bool mayKeep = !(rule.Gates & Prepares) && bill.MarkedCount == 0;
    if (mayKeep && Promotions_KeepTold(bill)) OrderView_Refresh(sale);      // or the next touch would find another line
    const bool endsChange = rule.Code == Command::Done && bill.MarkedCount; // of a price, a weight or a game
    const bool sells = endsChange || rule.Gates & Sells, wasTold = Promotions_AreGiven(bill) || bill.PaidTotal;
    // More is sold as if all had been ordered at once. Other keys are for what the guest was told.
    const bool isForTold = sale.Entry.SubtotalShown && !SellsMore(rule.Code) && rule.Code != Command::Barcode;
    if (sells && !isForTold && bill.MarkedCount == 0 && !Bill_IsPaidExactly(bill)) // he would owe them again
        Promotions_Lift(bill);
    const TrackRecord before = bill;
    const bool isDone = rule.Run(sale);
    const bool isPaid = Bill_IsPaidExactly(bill);
    if (wasTold && IsSameBill(before, bill)) Promotions_FollowDiscounts(bill, before);
    if (isPaid) Bill_PayWhatIsDue(bill);
    // By the subtotal of which the key has changed a line, or an offer's own key.
    const bool isTold = wasTold || sale.Entry.SubtotalShown || Promotions_AreGiven(bill);
    if (sells && (isTold || Promotions_AreShownAtOnce(bill))) ShowPromotions(sale);
    if (sells) ShowCardCharge(sale);
    return isDone;
}

CommandResult Obey(Sale& sale) {
    EventRecord& event = sale.Event;
    if (sale.Bill.SeatFilter && !TakesSeat(sale)) {
        Tell(SaleSays::WrongSequence);
        return CommandResult::Refused;
    }
    const auto key = static_cast<Command>(event.Code);
    constexpr Command closing[] = {
        Command::Digit,        Command::DecimalPoint, Command::Quantity,     Command::Price, Command::Subtotal,
        Command::Payment,      Command::MealVoucher,  Command::CapturedText, Command::Tips,  Command::Customer,
        Command::NamedReceipt, Command::LinkPage,     Command::Document};
    if (std::ranges::count(closing, key) == 0) event.SendByMail = key == Command::Email; // the document that comes next
    const CommandRule* rule = RuleOf(key);
    if (!rule) return CommandResult::Done; // such keys do nothing
    if (sale.Bill.CurrentOperator == 0 && !(rule->Gates & Anyone)) return CommandResult::NeedsLogIn;
    if (IsOutOfPlace(sale, *rule)) return CommandResult::Refused;
    FollowPriceList(sale.Bill);
    return RunKey(sale, *rule) ? CommandResult::Done : CommandResult::Refused;
}

// Without them the guest would pay another sum, or with other money, or another guest this one.
bool DecidesWhoPaysWhat(const TrackRecord& bill, Command key) {
    constexpr Command keys[] = {Command::Item,          Command::Department,       Command::Customer,
                                Command::PriceList,     Command::Promotion,        Command::PercentDiscount,
                                Command::FixedDiscount, Command::PercentSurcharge, Command::FixedSurcharge};
    return key == Command::Payment ? Bill_Due(bill) > 0 : std::ranges::count(keys, key) != 0;
}

} // namespace

// What was typed is for one key, whatever comes of it: left behind, it would count the next item. Only what was
// typed for a line waits for the key that was named.
CommandResult SaleCommand_Run(Sale& sale) {
    const EventRecord& event = sale.Event;
    const CommandRule* rule = RuleOf(static_cast<Command>(event.Code));
    const bool waits = rule && (TakesPriceOfLine(sale, *rule) || LacksQuantityKey(sale, *rule));
    const CommandResult result = Obey(sale);
    if (rule && result == CommandResult::Refused && DecidesWhoPaysWhat(sale.Bill, rule->Code)) Macro_DontClose();
    const bool goesOn = waits || event.PendingCode || !event.Running; // with another command, or on another screen
    if (rule && !(rule->Gates & Prepares) && !goesOn) Reg_ResetEntry(sale.Event, sale.Entry);
    return result;
}
