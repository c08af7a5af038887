/*
 * Opens and stores table bills from the keys of the sales screen. Reg_TrackKey settles on a table
 * from the typed number and the key's own, then shows the list of open bills, the shares of a
 * divided bill or a preview, or opens the table directly. The number travels in sale.Entry.Number
 * and must still be there when Reg_OpenTypedTable is called, which clears the entry after opening.
 * Reg_StoreKey goes the other way: it checks the bill in hand, has it stored and moves to the
 * screen that the outcome asks for.
 */
#include "bill/Chronology.h"
#include "bill/DrinkCards.h"
#include "bill/EqualSplit.h"
#include "bill/TrackStore.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/RowMarks.h"
#include "data/bill/TrackRecord.h"
#include "data/keys/KeyPages.h"
#include "data/records/TrackSetups.h"
#include "data/system/Dictionary.h"
#include "data/system/SystemData.h"
#include "gui/input/Macros.h"
#include "gui/screen/Screen.h"
#include "sale/order/CourseKey.h"
#include "sale/reservations/OpeningCheck.h"
#include "sale/screen/KeyMessages.h"
#include "sale/screen/SaleKeys.h"
#include "sale/screen/SalesPage.h"
#include "sale/screen/WaiterRights.h"
#include "sale/table/OpenTable.h"
#include "sale/table/OwnBillDesk.h"
#include "sale/table/SendOrder.h"
#include "sale/table/StoreTable.h"
#include "sale/table/lists/TablePreview.h"
#include "zones/Screens.h"

namespace {

constexpr uint16_t NoTable = 0xFFFF; // as the value of a key: the list of open bills

Stringx KindName(uint8_t kind) {
    const CTrackSetupCursor setup = TrackSetup_Of(kind);
    return setup.Name;
}

bool TellKindRefused(Sale& sale, uint8_t kind) {
    CWaiterCursor waiter;
    waiter.Read(sale.Bill.CurrentOperator);
    return Refuse(sale, KeySays::KindRefused, {Waiter_Lacking(waiter, KindName(kind).CStr())});
}

Stringx NameOf(uint8_t kind, uint32_t table) {
    const auto number = static_cast<uint16_t>(table);
    return MayBePart(number) ? Table_Label({kind, number}) : Stringx("|t |l", {KindName(kind), table});
}

bool ShowOpenBills(Sale& sale, uint8_t kind) {
    const WaiterRecord waiter = CurrentWaiter(sale.Bill);
    // TrackKinds has one bit for each kind: a value of 5, binary 101, allows kinds 0 and 2 but not
    // 1. A manager needs no bit.
    if (!waiter.Manager && !(waiter.TrackKinds >> kind & 1)) return TellKindRefused(sale, kind);
    sale.Event.TrackKind = kind;
    Screen_GoTo(sale.Event, Screens::OpenTracks);
    return true;
}

bool TellTable(Sale& sale, TableOpened result, uint8_t kind, uint32_t table) {
    switch (result) {
    case TableOpened::Yes: return true;
    case TableOpened::Refused: return false; // has been said
    case TableOpened::NotAllowed: return TellNotAllowed(sale, Right::AllTables);
    case TableOpened::InUse: return Refuse(sale, KeySays::TableInUse, {NameOf(kind, table), sale.Event.CaptureText});
    case TableOpened::ServerBusy: return Refuse(sale, KeySays::ServerBusy);
    case TableOpened::KindNotAllowed: return TellKindRefused(sale, kind);
    case TableOpened::OutOfRange: return Refuse(sale, KeySays::OutOfRange);
    }
    return false;
}

} // namespace

// The number is kept aside because the entry is reset before TellTable may have to name the table.
// Table_Open isn't given the number, so the reset must wait until after it. If the reservation
// check says not to open, the result stays Refused, for which TellTable adds no message.
bool Reg_OpenTypedTable(Sale& sale, uint8_t kind) {
    const uint32_t table = sale.Entry.Number;
    const OpeningCheck check = Reservation_CheckOnTableOpen({kind, static_cast<uint16_t>(table)});
    TableOpened result = TableOpened::Refused;
    if (check.Choice != OpeningChoice::DontOpen) result = Table_Open(sale, kind, check.Taken ? &*check.Taken : nullptr);
    Reg_ResetEntry(sale.Event, sale.Entry);
    return TellTable(sale, result, kind, table);
}

namespace {

bool HasPreview(const TrackRecord& bill, uint8_t kind) {
    return bill.RowCount == 0 && IsCounterSale(bill) && Chrono_IsEnabled(kind) && CurrentWaiter(bill).TrackPreview;
}

bool PreviewTable(Sale& sale, BillKey table) {
    const Previewed result = Table_Preview(sale, table);
    // The entry still holds the table's number here, and opening needs it. The other outcomes
    // don't open the table, so they end a running macro and drop the number.
    if (result == Previewed::Open) return Reg_OpenTypedTable(sale, table.Kind);
    Macro_End();
    EventRecord& event = sale.Event;
    Reg_ResetEntry(event, sale.Entry);
    event.FollowUpPage = 0;
    event.TrackKind = table.Kind;
    switch (result) {
    case Previewed::CourseCalled:
        // The course key is handed nothing but the sale, so KeyId has to name the key before the
        // call. The order is sent last, with the marks cleared and the bill flagged as changed.
        event.KeyId = HoldAndFire;
        Reg_CourseLevelKey(sale);
        Track_ClearMarks(sale.Bill);
        sale.Bill.Changed = 1;
        return Reg_SendOrder(sale, false);
    case Previewed::KeyPage: return SalesPage_Show(sale, KeyPage::CurrentRoom);
    case Previewed::OperatorKey:
        Screen_Post(event, SameScreen, static_cast<uint8_t>(Command::Operator), 0, 0, 0);
        break;
    case Previewed::ChangeWaiter:
        event.TrackNumber = table.Number;
        Screen_Post(event, Screens::Chronology, 0, table.Kind, table.Number, 0);
        break;
    default:
        if (SystemData_IsOpenTracksHome()) Screen_GoTo(event, Screens::OpenTracks);
    }
    return true;
}

// A number that was meant for something else would put the order on other guests' bill.
bool MeansTypedTable(uint8_t kind, uint32_t typed, uint16_t touched) {
    constexpr Msg insteadOf{39, "Open |t_instead of |t ?"};
    // A number beyond LastTable passes without a question, so that Reg_TrackKey can refuse it as
    // out of range.
    if (typed == touched || typed > LastTable || Macro_IsPlaying()) return true;
    return Confirm(insteadOf, {Table_Label({kind, static_cast<uint16_t>(typed)}), Table_Label({kind, touched})});
}

// One of them may have been given to a colleague.
bool HasShareFor(uint16_t waiter, BillKey table) {
    // One share that the waiter may open or clear is enough; numbers without a stored bill are
    // skipped.
    for (int part = 0; part <= MostSplitParts; ++part) {
        TrackHeader share;
        const bool isThere = Track_LoadHeader(table.Kind, PartNumber(table.Number, part), share);
        if (isThere && (Waiter_MayOpen(waiter, share) || Waiter_MayClear(waiter, share))) return true;
    }
    return false;
}

// There they can be put together again, before any of them is opened.
bool ShowShares(Sale& sale, BillKey table) {
    if (sale.Bill.RowCount) return Refuse(sale, SaleSays::NotNow, {Word("close or send this bill first")});
    if (!HasShareFor(sale.Bill.CurrentOperator, table)) return TellNotAllowed(sale, Right::AllTables);
    sale.Event.TrackNumber = table.Number;
    sale.Event.TrackKind = table.Kind;
    sale.Event.ScreenParam = 0; // it is divided already
    Screen_GoTo(sale.Event, Screens::SplitMenu);
    return true;
}

} // namespace

bool Reg_TrackKey(Sale& sale) {
    if (SystemData.PendingTable) return Refuse(sale, SaleSays::NotNow, {Word("go back with Split bill first")});
    const uint8_t kind = static_cast<uint8_t>(sale.Event.Value >> 16);
    const uint16_t ofKey = sale.Event.KeyId;
    sale.Entry.TrackKind = kind;
    const bool isOfTable = ofKey != 0 && ofKey != NoTable;
    // With 12 typed on the key of table 5, a yes keeps 12 and a no gives 5. With nothing typed it
    // is 5 at once.
    if (isOfTable && (sale.Entry.Number == 0 || !MeansTypedTable(kind, sale.Entry.Number, ofKey)))
        sale.Entry.Number = ofKey;
    // Still 0 means that neither the key nor the waiter named a table. A kind that numbers itself
    // goes on with 0; for others a double press or the NoTable key shows the list, and a single
    // press does nothing.
    if (sale.Entry.Number == 0) {
        const CTrackSetupCursor setup = TrackSetup_Of(kind);
        const bool numbersItself = setup.Record.AutoTrackId;
        if (!numbersItself && (sale.Event.DoublePress || ofKey == NoTable)) return ShowOpenBills(sale, kind);
        if (!numbersItself) return false;
    }
    // This has to come before the cast to 16 bits, which would turn 65537 into table 1.
    if (sale.Entry.Number > LastTable) return Refuse(sale, KeySays::OutOfRange);
    const BillKey table{kind, static_cast<uint16_t>(sale.Entry.Number)}, head = Track_HeadOf(table);
    // The number of a share is traced to its head first, so typing it leads to the same menu as
    // typing the table's own.
    if (Track_SplitPartExists(kind, head.Number)) return ShowShares(sale, head);
    if (table.Number && HasPreview(sale.Bill, kind)) return PreviewTable(sale, table);
    return Reg_OpenTypedTable(sale, kind);
}

bool Reg_StoreKey(Sale& sale) {
    const TrackRecord& bill = sale.Bill;
    if (bill.RowCount == 0) return RefuseMarked(sale, SaleSays::NotNow, {Word("the bill is empty")});
    // A total of 0 is no obstacle while drink cards still have something to charge.
    if (bill.RunningTotal == 0 && !DrinkCards_Charge(bill)) return RefuseMarked(sale, KeySays::NotFinalised);
    if (bill.RunningTotal < 0) return RefuseMarked(sale, KeySays::SubtotalInTheWay); // nor is it closed as a whole
    if (bill.SplitParts) return RefuseMarked(sale, SaleSays::NotNow, {Word("the bill is split")});
    // With a table pending, the bill need be neither a table's nor a recalled one.
    if (SystemData.PendingTable == 0) {
        if (!IsTableBill(bill)) return RefuseMarked(sale, SaleSays::NotNow, {Word("only tables have it")});
        if (bill.State != BillState::Recalled) return RefuseMarked(sale, KeySays::NotStored);
    }
    switch (Reg_StoreTable(sale)) {
    case StoreStep::ToTableScreen: Screen_GoTo(sale.Event, Screens::TableSplit); return true;
    case StoreStep::ToPayment: Screen_GoTo(sale.Event, Screens::Payment); return true;
    case StoreStep::ToSplitMenu: Screen_GoTo(sale.Event, Screens::SplitMenu); return true;
    case StoreStep::NotStored: return RefuseMarked(sale, KeySays::NotStored);
    case StoreStep::NotNow:
        // The bill is a reference, so this reads its state after the attempt to store. It had no
        // split parts before, or the check above would have ended the key.
        return RefuseMarked(sale, SaleSays::NotNow,
                            {Word(bill.SplitParts ? "the bill is split" : "the bill is empty")});
    case StoreStep::OpenCombo: return RefuseMarked(sale, KeySays::OpenCombo);
    default: return false;
    }
}
