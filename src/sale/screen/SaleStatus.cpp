/*
 * Writes who sells, in which mode, at which prices and to whom on the items of the status line.
 * Nothing here watches for changes: whoever changes the waiter, the mode, the prices or the
 * customer calls again. A prepared key lies over the mode's item until None uncovers it.
 */
#include "sale/screen/SaleStatus.h"

#include "data/bill/TrackRecord.h"
#include "data/records/Cards.h"
#include "data/records/Customers.h"
#include "data/records/Menus.h"
#include "data/records/Waiters.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "gui/screen/StatusBar.h"

namespace {

enum Item : uint8_t { OperatorItem = 2, ModeItem = 3, PriceListItem = 5, MenuItem = 6, CustomerItem = 7 };

void ShowModeText(const char* text) { StatusBar.SetText(ModeItem, Word(text)); }

// Menus and lists are stored counting from 1, the active ones from 0: active menu 0 is record 1,
// and its list 3 is level 2. A stored list of 0 means that the menu has none.
uint8_t UsualPriceList() { // dinner may have its own
    const SystemDataRecord data = SystemData_Get();
    CMenuCursor menu;
    const bool hasOwn = menu.Read(data.ActiveMenu + 1) && menu.Record.PriceList;
    return hasOwn ? menu.Record.PriceList - 1 : +data.ActivePriceList;
}

} // namespace

void SaleStatus::ShowOperator(const Stringx& name) { StatusBar.SetText(OperatorItem, name); }

void SaleStatus::ShowMode(bool isTraining) {
    if (isTraining) return ShowModeText("TRAINING");
    // The order decides: training hides a split, and a split hides single items.
    if (SystemData.PendingTable) return ShowModeText("SPLITTING");
    ShowModeText(Setup().SingleItemMode ? "SINGLE ITEM" : "REG");
}

void SaleStatus::ShowPrepared(Command key) {
    static Command shown = Command::None;
    // Stores the new key and compares the old one in a single step, so the same key twice touches
    // the status line once.
    if (key == std::exchange(shown, key)) return;
    if (key == Command::None)
        StatusBar.Uncover();
    else
        StatusBar.Cover(ModeItem, key == Command::RowTouched ? Word("touch the item first") : Command_Name(key));
}

// Whoever chose another one for a customer forgets it, and the next guest pays his prices. A table's or an hour's ends
// by itself.
void SaleStatus::ShowPriceList() {
    constexpr uint8_t quiet = 16, striking = 5;
    const bool isUsual = PriceList_IsLent() || SystemData.PriceLevel == UsualPriceList();
    // Levels count from 0, so level 0 is shown as list 1.
    const Stringx name("|t |i", {Word("Price List "), SystemData.PriceLevel + 1});
    StatusBar.SetText(PriceListItem, name, isUsual ? quiet : striking);
}

void SaleStatus::ShowMenu(const Stringx& name) { StatusBar.SetText(MenuItem, name); }
void SaleStatus::ShowCustomer(const Stringx& name) { StatusBar.SetText(CustomerItem, name); }

// The first one found is shown: the bill's customer, the holder of its promotion card, the card's
// own text, the guest's name. If all are missing the text is empty, which wipes the customer
// before.
void SaleStatus::ShowCustomer(const TrackHeader& bill) {
    CCustomerCursor customer;
    CCardCursor card;
    const bool hasCard = card.Read(bill.PromotionCard);
    // Who joined others is no customer of theirs, but they are offered his points.
    if (customer.Read(bill.Customer) || (hasCard && customer.Read(card.Record.Holder)))
        return ShowCustomer(customer.Name);
    ShowCustomer(Stringx("|t", {hasCard ? card.Record.SecondText : bill.GuestName}));
}
