/*
 * Turns digit keys into a number, quantity or price in RegEntry, and clears that entry between
 * lines and between bills. Digits pass through Reg_EnterDigit, which keeps the decimals as a state
 * beside a plain integer; Reg_TakePieces and Reg_TakePrice move the number into Quantity or Price,
 * where Price is for all pieces together. LastKey and KeysBefore share their storage with flag
 * bits, so the byte has to be written before a bit is set. Reg_LeaveTable ends a table with a new
 * bill and moves to the next screen.
 */
#include "sale/screen/RegEntry.h"

#include "bill/Chronology.h"
#include "bill/SalesDesk.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/TrackRecord.h"
#include "data/keys/KeypadLayout.h"
#include "data/records/TrackSetups.h"
#include "data/records/Waiters.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "gui/input/Macros.h"
#include "gui/keys/KeypadPage.h"
#include "gui/screen/Screen.h"
#include "gui/screen/StatusBar.h"
#include "gui/widgets/EditField.h"
#include "sale/screen/SaleStatus.h"
#include "sale/table/OpenTable.h"
#include "sale/table/PriceLists.h"
#include "zones/Screens.h"

CEditField RegNumberField;

namespace {

constexpr uint16_t DoubleZero = ':'; // the key behind "9"
constexpr int64_t MostNumber = std::numeric_limits<int32_t>::max();
constexpr int64_t MostPrice = 9'999'999;

// Pages with a number field that can show the number as an amount.
bool ShowsAmounts(const EventRecord& event) {
    if (!event.KeyLayerPanel || !Setup().EcrInputMode) return false;
    const PageKind kind = event.KeyLayerPanel->Kind;
    return kind == PageKind::Sales || kind == PageKind::FunctionalArea || kind == PageKind::TableOrder;
}

// Decimals are part of the same integer, and the state says where to cut it: 125 is 12 and 5 after
// one decimal, 1 and 25 after two.
Stringx AsAmount(const RegEntry& entry) {
    const uint32_t n = entry.Number;
    if (!Setup().AutoCents) return Stringx("|E", {n});
    switch (entry.DecimalState) {
    case Decimals::None:
    case Decimals::PointTyped: return Stringx("|l", {n});
    case Decimals::One: return Stringx("|l.|i", {n / 10, n % 10});
    default: return Stringx("|l.|2#", {n / 100, n % 100});
    }
}

char CurrencySign() {
    switch (Setup().Country) {
    case Region::England: return '\xA3'; // £
    case Region::Australia: return '$';
    default: return '\x80'; // €
    }
}

void Type(RegEntry& entry, uint16_t key) {
    const int decimals = static_cast<int>(entry.DecimalState);
    // The double zero minus '0' would be 10, so it is handled apart: 12 becomes 1200. The sum is
    // made in 64 bits and cut to MostNumber, so a long number stays at the limit instead of
    // wrapping.
    const int64_t number = key == DoubleZero ? entry.Number * 100ll : entry.Number * 10ll + key - '0';
    entry.Number = static_cast<uint32_t>(std::min(number, MostNumber));
    // Without a point the state stays None. After it the state goes from PointTyped to One to Two,
    // and the double zero takes both steps at once; the caller stops it at Two.
    if (decimals) entry.DecimalState = static_cast<Decimals>(decimals + (key == DoubleZero ? 2 : 1));
}

void SignOff(EventRecord& event, TrackRecord& bill, RegEntry& entry) {
    Sales().SignOff(bill.CurrentOperator);
    bill.CurrentOperator = 0;
    event.OperatorNumber = SystemData.OperatorNumber = 0; // or the list of open bills would sign him on again
    Track_NewKeepEntry(bill, entry);
    RegNumberField.Clear(); // or it would begin the next one's code
    if (event.KeyLayerPanel) Keypad_DrawLayout(*event.KeyLayerPanel, KeyPage::LogIn);
    SaleStatus::ShowOperator("");
    SaleStatus::ShowCustomer("");
}

// The waiter's own first page of the active menu, else the common one.
void DrawFirstPage(KeypadLayoutRecord& panel, const WaiterRecord& waiter, uint16_t number) {
    constexpr uint8_t noMenu = 255, slots = 8;
    const uint8_t menu = SystemData_Get().ActiveMenu;
    const int slot = menu == noMenu ? number - 1 : menu;
    // Three bits for each of the eight slots: slot 2 reads bits 6 to 8. With no active menu waiter
    // 3 has slot 2, and number 0 gives slot -1, thus the common page.
    const uint32_t choice = slot >= 0 && slot < slots ? waiter.FirstTracks >> 3 * slot & 7 : 0;
    if (choice && Keypad_DrawLayout(panel, KeyPage::FirstChoice + choice) == PageDrawn::Yes) return;
    Keypad_DrawLayout(panel, KeyPage::Default);
}

} // namespace

// SubtotalShown is left as it is, and so is all of LastLine, which the next modifier may still
// need.
void Reg_ResetEntry(RegEntry& entry) {
    entry.DigitsTyped = entry.PointLast = entry.QuantityTaken = entry.PriceLast = 0;
    entry.Idle = 1;
    entry.PointTyped = entry.PlainEcho = entry.PriceTaken = entry.OnSubtotal = 0;
    entry.DecimalState = Decimals::None;
    entry.WholeLine = entry.GiftPayment = 0;
    entry.Number = 0;
    entry.Record = 0;
    entry.Quantity = 1;
    entry.Price = 0;
    if (entry.Modifier >= RegEntry::PriceOnLabel) entry.Modifier = 0; // that label has sold nothing
}

void Reg_ResetEntry(EventRecord& event, RegEntry& entry) {
    Reg_ResetEntry(entry);
    if (!event.KeyLayerPanel || !event.KeyLayerPanel->NoOrderView) RegNumberField.Clear();
}

uint64_t Reg_TypedPieces(const RegEntry& entry) {
    return uint64_t{entry.Number} * (Macro_HasNumber() ? std::max<uint16_t>(entry.Quantity, 1) : 1);
}

void Reg_TakePieces(RegEntry& entry) {
    constexpr uint16_t refused = 0xFFFF;
    const bool isWhole = entry.DecimalState == Decimals::None; // "1,5" hours would be 15
    // A number with decimals, or one too large for the type, ends as 0xFFFF, far above
    // MostQuantity, rather than wrapping round to a small count.
    const auto pieces = isWhole ? static_cast<uint16_t>(std::min<uint64_t>(Reg_TypedPieces(entry), refused)) : refused;
    if (entry.PriceTaken) { // it was typed before, for one piece
        // Price covers the old quantity, so it is first brought back to one piece: 500 for one
        // becomes 1500 for three. The cap stays below NoPrice, which would mean a line without
        // amount.
        const uint64_t price = uint64_t{entry.Price} / std::max<uint16_t>(entry.Quantity, 1) * pieces;
        entry.Price = static_cast<uint32_t>(std::min<uint64_t>(price, RegEntry::NoPrice - 1));
    }
    entry.Quantity = pieces;
}

void Reg_EnterDigit(EventRecord& event, RegEntry& entry, CEditField& field) {
    // Has to look at PriceLast before the next line clears it with the other bits of LastKey.
    if (entry.PriceLast) entry.DecimalState = Decimals::None; // those were the price's
    entry.LastKey = 0;
    entry.DigitsTyped = 1;
    const Decimals state = entry.DecimalState;
    const bool full = state == Decimals::Two || (state == Decimals::One && event.KeyId == DoubleZero);
    if (full) return; // more decimals would make whole units of the number

    Type(entry, event.KeyId);
    if (event.KeyId == DoubleZero)
        field.Append("00");
    else
        field.AddChar(static_cast<char>(event.KeyId));
    if (!entry.PlainEcho && ShowsAmounts(event)) field.ShowAs(AsAmount(entry).View());
}

// A number of 125 gives 12500 right after the point, 1250 with one decimal and 125 with two. With
// no point it is 12500 under AutoCents, else 125.
int64_t Reg_TypedAmount(const TypedNumber& entry) {
    const int64_t number = entry.Number;
    switch (entry.DecimalState) {
    case Decimals::None: return Setup().AutoCents ? number * 100 : number;
    case Decimals::PointTyped: return number * 100;
    case Decimals::One: return number * 10;
    case Decimals::Two: break;
    }
    return number;
}

int32_t Reg_UnitPrice(const LineOrder& line) {
    if (line.Price == LineOrder::NoPrice || line.Modifier == LineOrder::WeightInPrice) return 0;
    // Price is for the whole quantity: 1500 for 3 pieces gives 500. A quantity of 0 counts as one,
    // which avoids a division by zero.
    return static_cast<int32_t>(line.Price / std::max<uint16_t>(line.Quantity, 1));
}

bool Reg_TakePrice(EventRecord& event, RegEntry& entry, CEditField& field) {
    const int64_t price = Reg_TypedAmount(entry) * entry.Quantity;
    if (price > MostPrice) {
        Reg_ResetEntry(event, entry);
        return false;
    }
    field.AddChar(CurrencySign());
    entry.LastKey = 0;
    entry.PriceLast = entry.PriceTaken = 1;
    entry.Price = static_cast<uint32_t>(price);
    // The decimal state stays until the next digit, where Reg_EnterDigit drops it because
    // PriceLast is set.
    entry.Number = 0;
    return true;
}

void Track_New(TrackRecord& bill, RegEntry& entry) {
    Chrono_TakePending(); // what was never stored of the bill before has no history
    entry = {};
    entry.Idle = 1;
    entry.Quantity = 1;
    Track_New(bill);
}

void Track_NewKeepEntry(TrackRecord& bill, RegEntry& entry) {
    const RegEntry before = entry;
    Track_New(bill, entry);
    entry.KeysBefore = before.KeysBefore;
    // Both bits came back with KeysBefore in the copy above, but they belong to the subtotal of
    // the old bill.
    entry.OnSubtotal = entry.SubtotalShown = 0;
    entry.Group = before.Group;
}

void Reg_LeaveTable(EventRecord& event, TrackRecord& bill, RegEntry& entry) {
    event.CardNumber = 0; // that of these guests
    event.SendByMail = false;
    event.TrackKind = 0;           // of the list of open bills that comes next
    if (SystemData.PendingTable) { // the sale was a part of that table, which is still being split
        // Nothing below runs in this case: Table_Leave is not called and the operator is not
        // signed off.
        Track_NewKeepEntry(bill, entry);
        return Screen_GoTo(event, Screens::TableSplit);
    }
    Table_Leave(bill);
    if (PriceList_TakeFromTable()) SaleStatus::ShowPriceList();
    const uint16_t endMacro = IsTableBill(bill) ? TrackSetup_Of(bill.Kind).Record.EndMacro : 0;
    if (endMacro && !Macro_IsPlaying()) Macro_Start(endMacro);
    if (Setup().LogonMode == Logon::Automatic) {
        SignOff(event, bill, entry);
    } else {
        CWaiterCursor waiter;
        waiter.Read(event.OperatorNumber ? event.OperatorNumber : bill.CurrentOperator);
        Track_NewKeepEntry(bill, entry);
        PriceList_Follow(bill); // of the hour
        entry.OpenedAs = 0;
        // This also clears the named key bits that Track_NewKeepEntry has just carried over, so
        // Group is what remains of the old entry.
        Reg_ResetEntry(event, entry);
        SaleStatus::ShowMode(bill.Training);
        SaleStatus::ShowCustomer("");
        if (event.KeyLayerPanel) DrawFirstPage(*event.KeyLayerPanel, waiter.Record, waiter.Number);
    }
    TrackSetup_PostScreen(event);
    StatusBar.Redraw();
}

void TrackSetup_PostScreen(EventRecord& event) {
    Screen_GoTo(event, SystemData_IsOpenTracksHome() ? Screens::OpenTracks : Screens::Sales);
}
