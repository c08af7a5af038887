/*
 * Moves the till from one waiter to the next. Reg_OperatorKey decides by who is signed on, what
 * number came and whether a table is open; signing off sends the order before the bill is cleared,
 * and signing on checks menu and till before Welcome writes the new waiter into bill, event and
 * SystemData. KeyLoginFlag runs through it all: it says whether a key on the reader counts for the
 * present waiter. LastSignOn keeps his record as it was, for Reg_IsShutOut to compare.
 */
#include "sale/screen/OperatorKey.h"

#include "bill/Chronology.h"
#include "bill/SalesDesk.h"
#include "bill/TrackPayments.h"
#include "bill/TrackStore.h"
#include "customers/staff/WaiterPicker.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "data/records/Waiters.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "gui/input/OperatorKey.h"
#include "gui/keys/KeypadPage.h"
#include "gui/screen/Screen.h"
#include "gui/widgets/EditField.h"
#include "sale/screen/KeyMessages.h"
#include "sale/screen/OrderView.h"
#include "sale/screen/SaleStatus.h"
#include "sale/screen/SalesPage.h"
#include "sale/screen/WaiterRights.h"
#include "sale/table/InHand.h"
#include "sale/table/MenuSets.h"
#include "sale/table/OpenTable.h"
#include "sale/table/PriceLists.h"
#include "sale/table/SendOrder.h"
#include "sale/table/split/TableSplitScreen.h"
#include "zones/Screens.h"

namespace {

constexpr uint16_t ChooseWaiter = 0xFFFF; // as the number of the key

// A copy of the record at sign-on, not a reference: changes made to the waiter later show up as a
// difference.
struct {
    uint16_t Waiter;
    WaiterRecord Record;
} LastSignOn;

// False: the key still lies there, and would sign its waiter on again.
bool TakeKeyAway(uint16_t waiter) {
    const auto key = SystemData.KeyLoginFlag ? OperatorKey_OnReader() : std::nullopt;
    if (!key) return true;
    // The key of somebody else is no reason to wait. The reader is reset so that this key is
    // reported as a new one at the next poll.
    if (CWaiterCursor().FindByCode(OperatorKey_Text(*key)) != waiter) { // the next one came while the till printed
        OperatorKey_Reset();
        return true;
    }
    Stringx id;
    CMsgBox().AskKey(KeySays::RemoveKey.Number, true, id, KeySays::RemoveKey.Text);
    if (OperatorKey_OnReader()) return false;
    OperatorKey_Reset();
    return true;
}

// The waiter's number is kept in a local, as the bill loses it halfway. If sending the order
// fails, nothing of the sign-off has happened and he stays with his bill.
bool SignOff(Sale& sale, uint16_t nextScreen) {
    const uint16_t waiter = sale.Bill.CurrentOperator;
    // True, though he is still signed on: he has been asked for the key, and this is no refusal.
    if (!TakeKeyAway(waiter)) return true;
    if (SystemData.PendingTable) TableScreen_TakeBack(sale.Bill);
    if (!Reg_SendOrder(sale, true)) return false;
    Sales().SignOff(waiter);
    sale.Bill.CurrentOperator = 0;
    sale.Event.OperatorNumber = SystemData.OperatorNumber = 0;
    sale.Event.FollowUpPage = 0;
    Track_New(sale.Bill, sale.Entry);
    SaleStatus::ShowOperator("");
    RegNumberField.Clear();
    SystemData.KeyLoginFlag = true; // the next waiter may come with a key
    SalesPage_Show(sale, KeyPage::LogIn);
    // A change to the screen already shown is skipped, unless its event has stopped running.
    if (nextScreen != sale.Event.CurScreen || !sale.Event.Running) Screen_GoTo(sale.Event, nextScreen);
    return true;
}

// Here the number is that of the waiter's record, not his code. Leaving the picker, or saying no
// to the question, returns true with the table unchanged.
bool GiveTableTo(Sale& sale, uint16_t wanted) {
    TrackRecord& bill = sale.Bill;
    if (!MayOrTell(sale, Right::ChangeTableOwner)) return false;
    if (wanted == ChooseWaiter) {
        wanted = WaiterPicker_Run();
        SalesPage_Redraw(sale);
        if (wanted == 0) return true;
    }
    // Tested before the record is read, since a typed number may lie beyond the waiter table.
    if (wanted >= Table_Capacity<WaiterRecord>()) return Refuse(sale, SaleSays::ValueRefused);
    CWaiterCursor owner;
    if (!owner.Read(wanted)) return Refuse(sale, KeySays::NoWaiter);
    Reg_ResetEntry(sale.Event, sale.Entry);
    if (!Confirm(KeySays::ChangeOwner)) return true;

    // Written before Track_GiveTo, while bill.Waiter still names the old owner.
    Chrono(bill, {ChronoCode::OwnerChanged, 0, bill.CurrentOperator, bill.Waiter, wanted});
    Track_GiveTo(bill, wanted);
    bill.Changed = 1;
    return true;
}

// Typed codes come before the number of the key; without both a key on the reader counts, and is watched from now on.
bool FindWaiter(const Sale& sale, CWaiterCursor& waiter) {
    // A search by code can fail in two ways, with 0 or with NoKey; neither is a waiter.
    const auto isFound = [](uint16_t number) { return number != 0 && number != CWaiterCursor::NoKey; };
    const Stringx typed = RegNumberField.GetTyped();
    if (!typed.IsEmpty()) {
        // He came by code, so signing off won't ask him to take a key away.
        SystemData.KeyLoginFlag = false;
        return isFound(waiter.FindByCode(typed));
    }
    if (sale.Event.KeyId) {
        // The flag survives only if it was set and a key really lies on the reader.
        SystemData.KeyLoginFlag = SystemData.KeyLoginFlag && OperatorKey_OnReader();
        return waiter.Read(sale.Event.KeyId);
    }
    Stringx key;
    SystemData.KeyLoginFlag = true;
    // Without the reset a key that has been lying there would be no change, and the poll would not
    // report it.
    OperatorKey_Reset();
    return OperatorKey_Poll(&key) == KeyChange::Changed && isFound(waiter.FindByCode(key));
}

// The order matters: the waiter's number goes into the bill first because CounterSale_Resume looks
// up his waiting sale by it, and the new bill is made before the resumed sale is loaded over it.
// Only then is it known whether he has a table, which takes the setup of its kind, or a counter
// sale, which takes the price list.
void Welcome(Sale& sale, const CWaiterCursor& waiter) {
    TrackRecord& bill = sale.Bill;
    bill.CurrentOperator = waiter.Number;
    LastSignOn = {waiter.Number, waiter.Record};
    sale.Event.OperatorNumber = SystemData.OperatorNumber = waiter.Number;
    Track_New(bill, sale.Entry);
    CounterSale_Resume(bill);
    InHand_GiveBack(bill);
    if (IsTableBill(bill))
        TrackSetup_Select(sale, bill.Kind, true);
    else
        PriceList_Follow(bill); // the hour comes before the menu that he begins with
    Track_SetWaiterSlot(bill);
    RegNumberField.Clear();
    SaleStatus::ShowOperator(waiter.Name);
    SaleStatus::ShowMode(bill.Training);
    SaleStatus::ShowPriceList();
    SaleStatus::ShowCustomer(bill);
}

// A waiter works at one till at a time.
bool IsFreeForThisTill(Sale& sale, uint16_t waiter) {
    // New and Loaded both mean that the waiter is free. Without an answer the server is called
    // busy.
    constexpr Msg inUse{6, "|t_just in use"}, serverBusy{7, "Server is busy_Try again"};
    const OpenAnswer answer = Sales().SignOn(waiter, true);
    if (answer == OpenAnswer::New || answer == OpenAnswer::Loaded) return true;
    if (answer == OpenAnswer::InUse) return Refuse(sale, SaleSays::NotNow, {Word("leave the other terminal first")});
    return Refuse(sale, answer == OpenAnswer::NoAnswer ? serverBusy : inUse, {Word("Counter Mode")});
}

// Both refusals come before Welcome, so a refused waiter never gets into the bill. Afterwards an
// unfinished payment by parts goes before the list of open tables, and that before the sales page.
bool SignOn(Sale& sale, const CWaiterCursor& waiter, uint16_t nextScreen) {
    if (!MenuSet_Begin(waiter)) return Refuse(sale, KeySays::NoMenu);
    InHand_PutAway(waiter.Number);
    if (!IsFreeForThisTill(sale, waiter.Number)) return false;
    Welcome(sale, waiter);
    if (sale.Bill.PaysByParts) { // the power went while his guests were paying
        Screen_GoTo(sale.Event, Screens::Payment);
    } else if (SystemData_IsOpenTracksHome() && !IsTableBill(sale.Bill)) {
        Screen_GoTo(sale.Event, Screens::OpenTracks);
    } else {
        SalesPage_Show(sale, KeyPage::FirstChoice);
        if (nextScreen != sale.Event.CurScreen) Screen_GoTo(sale.Event, nextScreen);
    }
    return true;
}

// The one who was here keeps his place, and his sale, when the next one is refused.
bool ChangeWaiter(Sale& sale, const CWaiterCursor& next, uint16_t nextScreen) {
    // Read now, because the sign-on of the next waiter overwrites CurrentOperator.
    CWaiterCursor before;
    before.Read(sale.Bill.CurrentOperator);
    if (!Reg_SendOrder(sale, true)) return false;
    if (SignOn(sale, next, nextScreen)) return true;
    // The former waiter goes through the whole sign-on again, which also resumes his sale. The
    // result stays false, since the change he saw asked for did not happen.
    SignOn(sale, before, nextScreen);
    return false;
}

} // namespace

bool Reg_IsBusy(const TrackRecord& bill) { return bill.RowCount || Track_HasTakenBack(bill) || !IsCounterSale(bill); }

// Nobody signed on, or a waiter with something in hand, is never shut out. An erased or disabled
// one is; for the rest his record is compared with the copy in LastSignOn, which says nothing if
// it belongs to another waiter.
bool Reg_IsShutOut(const TrackRecord& bill) {
    if (bill.CurrentOperator == 0 || Reg_IsBusy(bill)) return false;
    CWaiterCursor waiter;
    if (!waiter.Read(bill.CurrentOperator) || waiter.Record.Disabled) return true;
    if (LastSignOn.Waiter != waiter.Number) return false;
    const WaiterRecord &now = waiter.Record, &then = LastSignOn.Record;
    // The comparison with the bill spares him who used the waiter training key: it changes record
    // and bill together, so he may go on.
    const bool isStale = now.Training != then.Training && now.Training != bill.Training; // his next sale would be
    return isStale || (Setup().LogonMode != Logon::FreeAccess && Text(now.KeyCode) != Text(then.KeyCode));
}

// Loads the sale that waits under this waiter's number, if there is one.
bool CounterSale_Resume(TrackRecord& bill) {
    constexpr uint8_t counter = 0;
    const uint16_t waiter = bill.CurrentOperator, number = WaitingSaleOf(waiter);
    if (!Track_Exists(counter, number) || !Track_Load(counter, number, bill)) return false;
    // Loading has overwritten the bill, so the present waiter is put back.
    bill.CurrentOperator = waiter;
    // Rows are dropped before they are counted: those that remain count as saved.
    Track_DropAdded(bill);
    bill.SavedRowCount = bill.RowCount;
    if (bill.RowCount) bill.State = BillState::Recalled; // the kitchen has it
    return true;
}

bool Reg_OperatorKey(Sale& sale, uint16_t nextScreen) {
    TrackRecord& bill = sale.Bill;
    CWaiterCursor next;
    if (bill.CurrentOperator == 0) {
        const bool isIn = FindWaiter(sale, next) ? SignOn(sale, next, nextScreen) : Refuse(sale, KeySays::NoWaiter);
        // Who can't sign on is still led to the next screen, unless he stands there.
        if (!isIn && nextScreen != sale.Event.CurScreen) Screen_GoTo(sale.Event, nextScreen);
        return isIn;
    }
    Track_ClearMarks(bill);
    const uint16_t wanted = sale.Event.KeyId ? sale.Event.KeyId : static_cast<uint16_t>(sale.Entry.Number);
    // For waiter 5 a key without number and nothing typed, or the number 5, signs off; a 7 goes on
    // below.
    if (wanted == 0 || wanted == bill.CurrentOperator) return SignOff(sale, nextScreen);
    if (IsTableBill(bill)) return GiveTableTo(sale, wanted);
    // Who signed on with a key must take it away first.
    if (SystemData.KeyLoginFlag) return Refuse(sale, KeySays::RemoveKey);
    // At the counter typed digits are looked up as a code, whereas GiveTableTo takes them as the
    // waiter's number.
    if (!FindWaiter(sale, next)) return Refuse(sale, KeySays::NoWaiter);
    return ChangeWaiter(sale, next, nextScreen);
}
