/*
 * Shows key pages on the sales screen and puts the order list and the number field where the page
 * wants them. A link key's value goes through Reg_LinkPageKey, which either draws a page, refuses,
 * or follows a quick button of a kind of bills; pages are drawn by SalesPage_Show. The page now
 * shown lives in the event's KeyLayerPanel and is read again after drawing. What was typed must be
 * read before the entry is reset.
 */
#include "sale/screen/SalesPage.h"

#include "data/bill/TrackRecord.h"
#include "data/keys/KeyPages.h"
#include "data/records/Groups.h"
#include "data/records/TrackSetups.h"
#include "data/system/SystemData.h"
#include "gui/draw/Display.h"
#include "gui/input/Macros.h"
#include "gui/keys/KeypadPage.h"
#include "gui/screen/Screen.h"
#include "gui/screen/StatusBar.h"
#include "gui/screen/StatusText.h"
#include "gui/widgets/EditField.h"
#include "sale/pay/BillCustomer.h"
#include "sale/screen/KeyMessages.h"
#include "sale/screen/OperatorKey.h"
#include "sale/screen/OrderView.h"
#include "sale/screen/SaleStatus.h"
#include "sale/screen/WaiterRights.h"
#include "sale/table/OpenTable.h"
#include "sale/table/PriceLists.h"
#include "sale/table/TableMap.h"
#include "zones/Screens.h"

namespace {

// Between the two lie the kinds: 0xE003 is kind 3, while 0xE000 itself is still an ordinary page.
constexpr uint32_t Refused = 0xF000, QuickButtons = 0xE000; // as pages of link keys; the latter plus a kind from 1

void PlaceNumberField(const KeypadLayoutRecord& page, const TrackRecord& bill) {
    const bool isCode = bill.CurrentOperator == 0; // somebody types what only he should know
    Reg_PlaceNumberField(page, {page.FieldX, page.FieldY}, isCode);
}

// Opens nothing itself: it leaves the number in the entry and posts the Track command with the
// kind above the lower 16 bits, so kind 2 travels as 0x20000.
bool OpenTyped(Sale& sale, uint8_t kind, uint32_t number) {
    sale.Entry.Number = number;
    Screen_Post(sale.Event, SameScreen, static_cast<uint8_t>(Command::Track), 0, 0, uint32_t{kind} << 16);
    return true;
}

// A button of the kind's own: another menu, and then the bill that was typed, else its list, its plan or its
// reservations.
bool FollowQuickButton(Sale& sale, uint8_t ownKind, const QuickButton& button, uint32_t typed) {
    if (button.Menu) {
        // The menu's number replaces what was typed in the entry, which is why the typed one comes
        // as an argument of its own.
        sale.Entry.Number = button.Menu;
        if (!Reg_SelectMenuSet(sale)) return Refuse(sale, KeySays::MenuRefused);
    }
    enum Goto { KeyPages, List, Plan, Reservations };
    // Stored from 1, used from 0: 3 means kind 2, and 0 keeps the kind of the button.
    const uint8_t kind = button.Track ? button.Track - 1 : ownKind;
    if (typed) return OpenTyped(sale, kind, typed);
    sale.Event.TrackKind = kind;
    switch (button.Goto) {
    case List: Screen_GoTo(sale.Event, Screens::OpenTracks); return true;
    case Plan: return SalesPage_Show(sale, KeyPage::Room | uint32_t{kind} << 16);
    case Reservations:
        Screen_Post(sale.Event, SameScreen, static_cast<uint8_t>(Command::Reservations), 0, 0, 0);
        return true;
    default: return SalesPage_Show(sale, KeyPage::FirstChoice);
    }
}

bool HasFunctions(uint32_t request) {
    const auto pages = Keypad_Summaries();
    const auto page = std::ranges::find(pages, KeyPage_Number(request), &KeypadSummary::Number);
    // A page that isn't found counts as one without functions, so the entry is reset for it, too.
    return page != pages.end() && page->Kind == PageKind::FunctionalArea;
}

// On the plan of the tables this key says Counter: what comes next isn't for one that the waiter has only looked at.
bool IsForCounter(const Sale& sale, uint32_t page) {
    const bool isOnPlan = page == KeyPage::FirstChoice && sale.Event.KeyLayerPanel->Kind == PageKind::Rooms;
    const bool isEmpty = sale.Bill.RowCount == 0 || Bill_IsOnlyNamed(sale.Bill);
    return isOnPlan && isEmpty && IsTableBill(sale.Bill) && !SystemData.PendingTable && !Macro_IsPlaying();
}

} // namespace

void SalesPage_PlaceView(Sale& sale) {
    const KeypadLayoutRecord& page = *sale.Event.KeyLayerPanel;
    // Returns before the number field is placed, so such a page leaves the field where it was.
    if (page.NoOrderView) return SaleView().Hide();
    SaleView().Place(page);
    // The end of the bill is shown: 12 rows on a page for 8 begin at row 4. With 5 rows the result
    // is -3, which becomes 0.
    const int last = sale.Bill.RowCount - page.VisibleRows;
    sale.Bill.ViewTop = static_cast<uint8_t>(std::max(last, 0));
    PlaceNumberField(page, sale.Bill);
    OrderView_Refresh(sale);
}

bool SalesPage_Show(Sale& sale, uint32_t request) {
    // Held until page, tables, list and status line are drawn, and released on failure as well.
    // The view comes after the page because it reads its place from the new layout.
    App.Hold(true);
    const bool drawn = Keypad_DrawLayout(*sale.Event.KeyLayerPanel, request) == PageDrawn::Yes;
    if (drawn) {
        TableMap_DrawPage(*sale.Event.KeyLayerPanel, sale.Bill.CurrentOperator);
        SalesPage_PlaceView(sale);
    }
    StatusBar.Refresh(true);
    App.Hold(false);
    return drawn;
}

void SalesPage_Redraw(Sale& sale) { SalesPage_Show(sale, KeyPage::Last); }

bool Reg_ShowKeyPage(Sale& sale) {
    if (sale.Entry.DigitsTyped || sale.Entry.PriceTaken) // for an item, not for a page
        return Refuse(sale, StatusText::WrongSequence);
    CGroupCursor group;
    const uint8_t menu = SystemData_Get().ActiveMenu;
    if (!group.Read(sale.Event.KeyId)) return false;
    // A menu beyond the end of the table uses the group's first entry.
    const uint16_t first = group.Record.FirstPages[menu < std::size(group.Record.FirstPages) ? menu : 0];
    if (first && SalesPage_Show(sale, first)) return true;
    App_ShowMessage(sale.Event, StatusText::NoFunction);
    return false;
}

bool Reg_LinkPageKey(Sale& sale) {
    // The lower 16 bits are the page, the next 8 the button: 0x2E003 is button 2 of kind 3.
    const uint32_t target = sale.Event.Value, page = target & 0xFFFF;
    const uint32_t typed = sale.Entry.Number;
    const bool isForLine = sale.Bill.MarkedCount && sale.Entry.PriceTaken;
    if (!HasFunctions(target) && !isForLine) Reg_ResetEntry(sale.Event, sale.Entry); // else it is for one of them
    if (page == Refused) return TellNotAllowed(sale);
    if (page <= QuickButtons || page > Refused) {
        const bool leavesTable = IsForCounter(sale, page);
        // Comes before the other changes: if the table can't be put away, the bill in hand and the
        // page stay. Only then may a counter sale be resumed, and customer and prices follow that
        // bill.
        if (leavesTable && !Table_PutAway(sale.Bill)) return Refuse(sale, KeySays::ServerBusy);
        if (sale.Bill.CurrentOperator && sale.Bill.RowCount == 0 && sale.Bill.Number == 0)
            CounterSale_Resume(sale.Bill);
        if (leavesTable) { // its customer isn't served here, nor at its prices
            SaleStatus::ShowCustomer(sale.Bill);
            PriceList_Follow(sale.Bill);
        }
        // A number typed before the key for the tables opens that table at once instead of showing
        // the plan.
        if (page == KeyPage::CurrentRoom && typed) return OpenTyped(sale, 0, typed);
        return SalesPage_Show(sale, target);
    }
    CTrackSetupCursor kind;
    const uint32_t button = target >> 16 & 0xFF;
    // The size is part of the record's type, so the button is checked before the kind is read.
    if (button >= std::size(kind.Record.QuickButtons) || !kind.Read(static_cast<uint16_t>(page - QuickButtons)))
        return false;
    return FollowQuickButton(sale, static_cast<uint8_t>(kind.Number - 1), kind.Record.QuickButtons[button], typed);
}

void Reg_PlaceNumberField(const KeypadLayoutRecord& page, Point at, bool isHidden) {
    // Copied before Create, which sets the field up anew. What was typed and what is displayed are
    // put back separately, since they can differ.
    const CEditField before = RegNumberField;
    RegNumberField.Create(at.X, at.Y, {Face::Impact, page.FieldSize}, page.FieldLength, page.FieldTextColour,
                          page.FieldBackColour, isHidden);
    RegNumberField.Append(before.GetTyped().View());
    RegNumberField.ShowAs(before.GetText().View());
}
