#include "sale/table/OpenTable.h"

#include "bill/BillDesk.h"
#include "bill/BillJoin.h"
#include "bill/BillName.h"
#include "bill/Chronology.h"
#include "bill/ItemPrices.h"
#include "bill/PortionMasks.h"
#include "bill/SaleInHand.h"
#include "bill/SalesDesk.h"
#include "bill/TrackPayments.h"
#include "bill/TrackStore.h"
#include "bill/TrackTotals.h"
#include "bill/VoidLog.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/Courses.h"
#include "data/bill/RowSearch.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "data/keys/KeyPages.h"
#include "data/records/Menus.h"
#include "data/records/TrackSetups.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "gui/input/Macros.h"
#include "gui/screen/Ask.h"
#include "gui/screen/Screen.h"
#include "link/protocol/LockList.h"
#include "platform/Trouble.h"
#include "sale/close/BillAlarms.h"
#include "sale/menus/MenuComposition.h"
#include "sale/order/OrderLine.h"
#include "sale/pay/Adjustments.h"
#include "sale/pay/BillCustomer.h"
#include "sale/promotions/Promotions.h"
#include "sale/reservations/OpeningCheck.h"
#include "sale/reservations/ReservationDesk.h"
#include "sale/screen/KeyMessages.h"
#include "sale/screen/SaleStatus.h"
#include "sale/screen/WaiterRights.h"
#include "sale/table/MenuSets.h"
#include "sale/table/OwnBillDesk.h"
#include "sale/table/PriceLists.h"
#include "sale/table/TableGroups.h"
#include "sale/table/TableState.h"
#include "zones/Screens.h"

namespace {

namespace TableSays {
constexpr Msg Move{12, "Move |t_into |t ?"};
constexpr Msg Join{13, "Join |t_with |t ?"};
constexpr Msg HasDeposit{14, "|t has a deposit_Erase this, open it, then order"};
} // namespace TableSays

Holder HolderOf(const TrackRecord& bill) { return {.Terminal = Setup().PosNumber, .Waiter = bill.CurrentOperator}; }

TableOpened TellHolder(Sale& sale, BillKey table) {
    CWaiterCursor waiter;
    TrackHeader stored;
    if (!waiter.Read(TableLocks.HolderAgainst(table, HolderOf(sale.Bill))) &&
        Track_LoadHeader(table.Kind, table.Number, stored))
        waiter.Read(stored.Waiter); // his order is at the kitchen's printer
    Stringx("|i# |t", {waiter.Number, waiter.Name}).CopyTo(sale.Event.CaptureText, '\0');
    return TableOpened::InUse;
}

// A sale that has no table yet has no label that says anything to the waiter.
Stringx Asked(BillKey bill) { return IsWaitingSale(bill.Number) ? Stringx(Word("this sale")) : Table_Label(bill); }

TableOpened Refuse(const Msg& why, Args args = {}) {
    Tell(why, args);
    return TableOpened::Refused;
}

// Its guests have it on paper what they owe. No right to other tables would help him.
TableOpened TellLocked(const TrackRecord& bill) {
    CWaiterCursor waiter;
    waiter.Read(bill.CurrentOperator);
    return Refuse(SaleSays::NotAllowed, {Stringx("|t (|t)", {waiter.Name, Word("Locked on bill")})});
}

// Practice and true sales stay apart: whoever is kept from a table reads who learns.
TableOpened TellPractice(BillKey table, const TrackRecord& bill) {
    TrackHeader stored;
    CWaiterCursor learner;
    const bool isThere = Track_LoadHeader(table.Kind, table.Number, stored);
    if (!isThere || stored.Training == CurrentWaiter(bill).Training) return TableOpened::NotAllowed;
    learner.Read(stored.Training ? stored.Waiter : bill.CurrentOperator);
    return Refuse(SaleSays::NotNow, {Stringx("|t (|t)", {learner.Name, Word("Training")})});
}

// True guests wait for a table that nobody can open any more.
TableOpened ClearPractice(BillKey table, const TrackRecord& bill) {
    TrackHeader stored;
    const bool isThere = Track_LoadHeader(table.Kind, table.Number, stored);
    if (!isThere || !Waiter_MayClear(bill.CurrentOperator, stored)) return TellPractice(table, bill);
    if (!Confirm(KeySays::EraseAll, {Stringx("|t (|t)", {Table_Label(table), Word("Training")})}))
        return TableOpened::Refused;
    Holder manager = HolderOf(bill);
    manager.Letter = ClearsPractice;
    TrackRecord practice{};
    const OpenAnswer answer = Bills().Open(table, manager, practice);
    if (answer != OpenAnswer::Loaded && answer != OpenAnswer::New) return TellPractice(table, bill);
    const bool isCleared = answer == OpenAnswer::New || Sales().Drop(practice);
    Bills().Release(table);
    return isCleared ? TableOpened::Refused : TableOpened::ServerBusy;
}

// A wedding's tables may have few lines, but more guests than a bill counts.
TableOpened TellFull(const TrackRecord& bill, BillKey target) {
    TrackHeader there;
    const bool isParty = Track_LoadHeader(target.Kind, target.Number, there) && there.Covers + bill.Covers > MostCovers;
    return isParty ? Refuse(SaleSays::NotNow, {Word("99 covers at most")}) : Refuse(SaleSays::BillFull);
}

// They may have more messages, guests or waiters than there is room for on one bill.
bool FitTogether(const TrackRecord& bill, BillKey target) {
    TrackRecord there{};
    return !Track_Load(target.Kind, target.Number, there) || Track_Merge(there, bill);
}

// The table is held while he thinks: no handheld seats others there.
TableOpened AskToMove(const TrackRecord& bill, BillKey source, BillKey target, bool joins) {
    TableLocks.Take(target, HolderOf(bill));
    const bool fits = !joins || FitTogether(bill, target);
    if (fits && Confirm(joins ? TableSays::Join : TableSays::Move, {Asked(source), Table_Label(target)}))
        return TableOpened::Yes;
    Bills().Release(target);
    if (!fits) return TellFull(bill, target);
    // Whoever has only looked at a table wants to see the other one.
    return bill.Changed ? TableOpened::Refused : Refuse(SaleSays::NotNow, {Word("close or send this bill first")});
}

// Yes: it can go there.
TableOpened TellAnswer(MoveAnswer answer, Sale& sale, BillKey target) {
    switch (answer) {
    case MoveAnswer::Moved:
    case MoveAnswer::Joined: return TableOpened::Yes;
    case MoveAnswer::InUse: return TellHolder(sale, target);
    case MoveAnswer::NotAllowed: return TellPractice(target, sale.Bill);
    case MoveAnswer::Full: return TellFull(sale.Bill, target);
    case MoveAnswer::Failed: break;
    }
    return TableOpened::ServerBusy;
}

// Who was to fetch his order, and has his pre-bill, pays for its delivery all the same.
bool HasOtherCharge(uint8_t from, uint8_t to) {
    const uint16_t charge = TrackSetup_Of(to).Record.DiscountSurcharge;
    return charge && charge != TrackSetup_Of(from).Record.DiscountSurcharge;
}

// What a counter sale has ordered is served there, but what was only typed, or has waited for its waiter, isn't yet.
bool IsServedHere(const TrackRecord& bill, int row) {
    return Row_IsStored(bill, row) && AnyRow(bill, [](const TrackRow& other) { return other.Sent != 0; });
}

bool HasOwnPriceList(const TrackRecord& bill, int row) { // as what is taken away, also from the terrace
    return Line_PriceList(Rows(bill).subspan(static_cast<size_t>(row)), -1) >= 0;
}

// The price of a menu may include what its dishes are charged with.
bool SellLineByList(TrackRecord& bill, int row, uint8_t list) {
    if (Item_SellAtLevel(bill, row, list) != LineResult::Done) return false;
    TrackRow& line = bill.Row[row];
    line.Amount = RowAmount(int64_t{line.Amount} - Menu_Supplements(bill, line));
    return true;
}

// Who types the order before its table sells it there all the same: on the terrace, or to take away, it costs what it
// does there. A price that somebody has chosen, or that the guest knows, stays, and so does that of a parcel which a
// table pays. False: nothing costs more or less.
bool SellByListOf(TrackRecord& bill, BillKey table) {
    const BillState lastTyped = IsCounterSale(bill) ? BillState::Recalled : BillState::Opened;
    const bool isKnown = bill.State > lastTyped || bill.PaidTotal || bill.KeepBill;
    if (isKnown || (bill.Kind != TableKind && table.Kind == TableKind)) return false;
    TrackRecord guests{};
    guests.Kind = table.Kind;
    guests.Number = table.Number;
    const uint8_t here = PriceList_Of(bill, bill.CurrentOperator), there = PriceList_Of(guests, bill.CurrentOperator);
    if (here == there) return false;
    const TrackRecord typed = bill;
    for (int i = 0; i < bill.RowCount; ++i) {
        if (!ItemRows(bill.Row[i]) || Track_PricedRow(bill, i) != i || IsServedHere(bill, i)) continue;
        if (HasOwnPriceList(bill, i)) continue;
        TrackRecord sold = bill;
        const bool isListed = SellLineByList(sold, i, here) && sold.Row[i].Amount == bill.Row[i].Amount &&
                              sold.Row[i].Extra == bill.Row[i].Extra;
        if (isListed && SellLineByList(sold, i, there)) bill = sold;
    }
    Track_Recompute(bill);
    Menu_FollowList(bill, typed, here, there);
    Promotions_FollowDiscounts(bill, typed);
    return true;
}

void Table_Welcome(uint8_t kind) { // with what each of them begins with, as a room's clock
    if (const uint16_t macro = TrackSetup_Of(kind).Record.StartMacro) Macro_Start(macro);
}

// The bill on the screen goes to another table, which may have one already.
TableOpened MoveOrJoin(Sale& sale, uint8_t kind, const ReservationRecord* guests) {
    TrackRecord& bill = sale.Bill;
    const bool isLockedAway = bill.Training && !CurrentWaiter(bill).Training; // he could not open it again
    if (isLockedAway) return TableOpened::NotAllowed;
    if (bill.Owner != 0) return Refuse(SaleSays::NotNow, {Word("its tables are joined")});
    if (kind != bill.Kind && !(CurrentWaiter(bill).TrackKinds >> kind & 1)) return TableOpened::KindNotAllowed;
    if (bill.Number == 0) bill.Number = WaitingSaleOf(bill.CurrentOperator);
    const BillKey source{bill.Kind, bill.Number};
    const auto typed = static_cast<uint16_t>(sale.Entry.Number);
    BillKey target = Track_HeadOf({kind, typed ? typed : Sales().NextTable(kind)});
    if (target == source) return TableOpened::Yes; // back from the room to its order
    if (const TableOpened takes = Table_TakesMore(target, bill); takes != TableOpened::Yes) return takes;

    const MoveAnswer possible = Bills().CanMoveOrJoin(bill, target);
    if (const TableOpened told = TellAnswer(possible, sale, target); told != TableOpened::Yes) return told;
    target = Sales().Reserved(target);
    const bool joins = possible == MoveAnswer::Joined;
    const Stringx from = Table_Label(source), to = Table_Label(target);
    if (const TableOpened agreed = AskToMove(bill, source, target, joins); agreed != TableOpened::Yes) return agreed;
    Track_StampOpening(bill);
    if (guests) Reservation_TakeGuests(bill, *guests);
    const bool wasStored = bill.State == BillState::Recalled, isKnown = bill.PrintedMask != 0;
    const TrackRecord ordered = bill;
    const bool costsAnew = SellByListOf(bill, target);
    if (Bills().MoveOrJoin(bill, target) != possible) {
        if (costsAnew) {
            SetRows(bill, Rows(ordered));
            bill.SavedRowCount = ordered.SavedRowCount; // a menu may have gone
            Track_Recompute(bill);
        }
        return Refuse(SaleSays::NotNow, {to});
    }
    SaleInHand_Drop(bill.CurrentOperator); // before anybody is asked for a name
    sale.Entry.OpenedAs = RegEntry::StoredTable;
    if (wasStored) bill.State = BillState::Recalled; // the kitchen still hears of what is taken back
    // It was stored there with what is new, also behind what the other table had.
    if (joins || wasStored) bill.SavedRowCount = bill.RowCount;
    if (joins) bill.SplitCovers = std::max<uint16_t>(bill.Covers, 1);
    Track_SetWaiterSlot(bill); // who joins others has another place among their waiters
    const bool isFirstOrder = IsCounterSale(ordered) && (!joins || bill.Waiter == 0); // typed before
    if (joins && bill.Waiter == 0) { // a regular's table, which nobody has opened yet: he may pay at once
        Bill_GreetRegular(bill);
        Track_GiveTo(bill, bill.CurrentOperator);
        bill.Changed = 1;
    }
    if (joins && bill.KeepBill && bill.PromotionCard) Promotions_GivePoints(bill); // for what all of them have had
    if (guests) Reservation_Erase(*guests);
    Chrono(bill, {ChronoCode::Moved, 0, target.Kind, target.Number, source.Kind, source.Number});
    if (isKnown) Sales().TellMove(bill, from, to); // else nobody would know of whom it speaks
    if (!joins && HasOtherCharge(source.Kind, kind)) bill.KeepBill = 0;
    Track_AddKindCharge(bill); // the guest may be told what he owes before he pays
    Table_AskGuest(bill);
    TrackSetup_Select(sale, kind, true);
    if (isFirstOrder) Table_Welcome(kind);
    if (joins) Menu_ComposeJoined(bill, SystemData.PriceLevel);
    return TableOpened::Yes;
}

void BeginTable(TrackRecord& bill) {
    bill.Changed = Track_DropAdded(bill);
    Track_Recompute(bill); // its service, or a percentage, may have another value by now
    if (bill.Waiter == 0 || Table_IsOnlySeated(bill)) Track_GiveTo(bill, bill.CurrentOperator);
    bill.SavedRowCount = bill.RowCount;
    bill.SplitCovers = std::max<uint16_t>(bill.Covers, 1);
    bill.CalledCourses = 0;
    bill.NoChronology = 0;
    bill.Operator = bill.CurrentOperator;
    BillAlarms_Seen(bill);
}

TableOpened OpenOrStart(Sale& sale, uint8_t kind, const ReservationRecord* guests) {
    TrackRecord& bill = sale.Bill;
    const WaiterRecord waiter = CurrentWaiter(bill);
    if (!(waiter.TrackKinds >> kind & 1)) return TableOpened::KindNotAllowed;
    auto number = static_cast<uint16_t>(sale.Entry.Number);
    if (const uint16_t head = number ? Track_ReadOwner(kind, number) : 0) number = head;
    if (waiter.LockedOnBill && Track_IsKept({kind, number})) return TellLocked(bill);
    const CTrackSetupCursor setup = TrackSetup_Of(kind);
    if (number == 0 && !setup.Record.AutoTrackId) return TableOpened::Refused;
    if (number == 0) number = Sales().NextTable(kind);

    if (!Table_PutAway(bill)) return TableOpened::ServerBusy;
    if (guests && Reservation_Seat(*guests) == Seated::NotStored) return Refuse(SaleSays::Failure);
    const OpenAnswer answer = Bills().Open({kind, number}, HolderOf(bill), bill);
    switch (answer) {
    case OpenAnswer::New:
    case OpenAnswer::Loaded: break;
    case OpenAnswer::InUse: return TellHolder(sale, {kind, number});
    case OpenAnswer::NotAllowed: return ClearPractice({kind, number}, bill);
    case OpenAnswer::NoAnswer:
        if (LastTrouble == Trouble::DiskGone) return Refuse(SaleSays::Failure);
        [[fallthrough]];
    case OpenAnswer::TooManyRows: return TableOpened::ServerBusy;
    }
    if (answer == OpenAnswer::New && kind != HotelKind && MayBePart(number)) { // a share that was just paid
        Table_PutAway(bill);
        return Refuse(SaleSays::NotNow, {Word("another till has changed it")});
    }
    const bool hasOrdered = bill.State == BillState::Recalled; // joined tables have a bill before that
    sale.Entry.OpenedAs = hasOrdered ? RegEntry::StoredTable : RegEntry::NewTable;
    if (answer == OpenAnswer::New) bill.Training = waiter.Training; // a single sale may have been practised before
    const bool isServed = bill.RowCount && bill.Waiter;             // guests who were only seated have had nobody yet
    if (bill.Waiter == 0) Bill_GreetRegular(bill);
    BeginTable(bill);
    Promotions_KeepChanged(bill);
    if (bill.Owner == 0) Sales().ForgetCounterSale(bill.CurrentOperator);
    SaleStatus::ShowMode(bill.Training);
    if (answer == OpenAnswer::New) Table_AskGuest(bill); // before the kind's macro types anything
    TrackSetup_Select(sale, kind, isServed);
    return TableOpened::Yes;
}

TableOpened OpenOrMove(Sale& sale, uint8_t kind, const ReservationRecord* guests) {
    const TrackRecord& bill = sale.Bill;
    const bool goesAlong = IsTableBill(bill) ? Track_HasMoreThanCourses(bill) : bill.RowCount > 0;
    return goesAlong ? MoveOrJoin(sale, kind, guests) : OpenOrStart(sale, kind, guests);
}

// Who comes to pay may show his card before anybody asks for his table, or after a wrong one was opened.
TableOpened OpenForNamed(Sale& sale, uint8_t kind, const ReservationRecord* guests) {
    TrackRecord& bill = sale.Bill;
    const TrackHeader named = bill;
    const bool staysBehind = IsTableBill(bill) && bill.RowCount == 0; // he may sit there
    if (!IsTableBill(bill)) { // there is no order that would have to be moved with him
        Bill_ForgetCustomer(bill);
        SetRows(bill, {});
    }
    const TableOpened result = OpenOrMove(sale, kind, guests);
    if (!staysBehind) Bill_NameGuest(bill, named);
    return result;
}

// The sales screen itself only turns to the page.
void ShowSales(Sale& sale, uint16_t page, uint16_t screen = Screens::Sales) {
    sale.Event.FollowUpPage = page;
    if (sale.Event.CurScreen != screen) Screen_GoTo(sale.Event, screen);
}

void ShowTable(Sale& sale) {
    SaleStatus::ShowPriceList();
    SaleStatus::ShowCustomer(sale.Bill);
    ShowSales(sale, KeyPage::StoredTable, sale.Bill.PaysByParts ? Screens::Payment : Screens::Sales);
}

} // namespace

void TrackSetup_Select(Sale& sale, uint8_t kind, bool isStored) {
    const TrackSetupRecord setup = TrackSetup_Of(kind).Record;
    PriceList_TakeBack();
    if (!isStored && setup.AutoMenu) {
        sale.Entry.Number = setup.AutoMenu;
        Reg_SelectMenuSet(sale, true);
    }
    PriceList_Begin(sale.Bill);
    if (!isStored) Table_Welcome(kind);
}

// Whoever sits at a table when the ranges change, or was put there by mistake, still has to pay.
bool Table_IsInRange(uint8_t kind, uint32_t number) {
    const TrackSetupRecord tables = TrackSetup_Of(0).Record;
    if (kind != 0 || number == 0 || !tables.PriceListByRange) return true;
    if (TrackIndex_Contains(kind, static_cast<uint16_t>(number))) return true;
    return std::ranges::any_of(tables.TableRanges, [=](NumberRange range) { return range.Holds(number); });
}

TableOpened Table_Open(Sale& sale, uint8_t kind, const ReservationRecord* guests) {
    sale.Entry.TrackKind = kind;
    if (!Table_IsInRange(kind, sale.Entry.Number)) return TableOpened::OutOfRange;
    if (CurrentWaiter(sale.Bill).Training) guests = nullptr; // they wait for a bill that counts
    const auto open = Bill_IsOnlyNamed(sale.Bill) ? OpenForNamed : OpenOrMove;
    const TableOpened result = open(sale, kind, guests);
    if (result != TableOpened::Yes) return result;
    Reg_ResetEntry(sale.Event, sale.Entry);
    sale.Entry.SubtotalShown = 0; // of what was on the screen before
    ShowTable(sale);
    return result;
}

Stringx Table_Label(BillKey bill) {
    return IsWaitingSale(bill.Number) ? Stringx("|t |t", {TrackSetup_Of(bill.Kind).Name, Word("Data")})
                                      : Bill_Name(bill);
}

void Table_TellHolder(BillKey table) {
    table = Track_HeadOf(table);
    const TrackLockEntry* lock = TableLocks.Of(table);
    uint16_t holder = lock && lock->IsHeld ? +lock->Waiter : 0;
    if (TrackHeader stored; holder == 0 && Track_LoadHeader(table.Kind, table.Number, stored)) {
        if (IsSplitBase(stored)) return Tell(SaleSays::NotNow, {Word("the bill is split")}); // nobody has it
        holder = stored.Waiter;
    }
    CWaiterCursor waiter;
    if (LastTrouble != Trouble::None) return Tell(SaleSays::NotNow, {Table_Label(table)});
    if (!waiter.Read(holder)) return Tell(SaleSays::NotNow, {Word("the table is taken")});
    Tell(KeySays::TableInUse, {Table_Label(table), Stringx("|i# |t", {waiter.Number, waiter.Name})});
}

TableOpened Table_TakesMore(BillKey target, const TrackRecord& more) {
    TrackHeader there;
    if (!Track_LoadHeader(target.Kind, target.Number, there)) return TableOpened::Yes;
    if (there.PaysByParts) return Refuse(SaleSays::NotNow, {Word("the bill is split")});
    if (there.RowCount && (there.PaidTotal || more.PaidTotal)) {
        const bool isTooEarly = more.State < BillState::Recalled && !more.PaidTotal; // a round, its tab not open yet
        return isTooEarly ? Refuse(TableSays::HasDeposit, {Table_Label(target)})
                          : Refuse(SaleSays::NotNow, {Word("a deposit was paid")});
    }
    return there.KeepBill && CurrentWaiter(more).LockedOnBill ? TellLocked(more) : TableOpened::Yes;
}

bool Table_ConfirmMove(BillKey from, BillKey to) { return Confirm(TableSays::Move, {Asked(from), Asked(to)}); }

bool Table_Take(TrackRecord& bill, BillKey table) {
    const OpenAnswer answer = Bills().Open(table, HolderOf(bill), bill);
    if (answer != OpenAnswer::New && answer != OpenAnswer::Loaded) return false;
    BeginTable(bill);
    return true;
}

// A parcel or a delivery is known by a name. Whoever gives none is served all the same.
void Table_AskGuest(TrackRecord& bill) {
    if (TrackSetup_Of(bill.Kind).Record.GuestRequest && !bill.GuestName[0]) Reg_GuestText(bill);
}

bool Track_IsKept(BillKey key) {
    TrackHeader stored;
    return Track_LoadHeader(key.Kind, key.Number, stored) && stored.KeepBill;
}

void Table_Leave(const TrackRecord& bill) {
    if (IsTableBill(bill)) Bills().Release({bill.Kind, bill.Number});
}

bool Table_PutAway(TrackRecord& bill) {
    const bool isLost = bill.State != BillState::Recalled && Track_HasTakenBack(bill);
    if (isLost && !Bills().Void(bill)) return false;
    Table_Leave(bill);
    if (IsTableBill(bill) || isLost) Track_New(bill); // its guests stay where they are
    return true;
}

bool Reg_SelectMenuSet(Sale& sale, bool ofTable) {
    const auto wanted = static_cast<uint8_t>(sale.Entry.Number ? sale.Entry.Number : sale.Event.KeyId);
    const WaiterRecord waiter = CurrentWaiter(sale.Bill);
    CMenuCursor menu;
    const bool isThere = wanted != 0 && menu.Read(wanted) && menu.Record.Enabled;
    Reg_ResetEntry(sale.Event, sale.Entry);
    if (!isThere || Waiter_NextMenuSet(waiter, wanted - 1) != wanted) return false;
    ofTable ? MenuSet_Show(wanted) : MenuSet_Choose(sale.Bill.CurrentOperator, wanted);
    const KeypadLayoutRecord* page = sale.Event.KeyLayerPanel;
    if (page && (page->Kind == PageKind::Sales || page->Kind == PageKind::Rooms)) ShowSales(sale, KeyPage::FirstChoice);
    return true;
}

void Reg_GuestText(TrackRecord& bill) {
    constexpr int most = 30;
    const auto text = AskText(Word("Guest Request").CStr(), bill.GuestName, most);
    if (!text) return;
    text->CopyTo(bill.GuestName, '\0');
    bill.Changed = 1;
}
