/*
 * Remembers which menu each waiter chose last and switches key pages and prices to it. Menus count
 * from 1 in the calls, but from 0 in SystemData, whose MenuSet serves waiters without a choice of
 * their own.
 */
#include "sale/table/MenuSets.h"

#include "data/records/Menus.h"
#include "data/system/Alarms.h"
#include "data/system/SystemData.h"
#include "sale/screen/SaleStatus.h"

#include <map>

namespace {

std::map<uint16_t, uint8_t> ChosenLast; // by waiter, from 1
uint8_t Begun = 0;                      // by the clock

void Use(uint16_t waiter, uint8_t menu) {
    ChosenLast[waiter] = menu;
    CMenuCursor record;
    // Price lists count from 1 here: 3 activates list 2, and 0 leaves the active list as it is.
    if (record.Read(menu) && record.Record.PriceList) PriceList_SetActive(record.Record.PriceList - 1);
    MenuSet_Show(menu);
}

} // namespace

uint8_t MenuSet_Of(const CWaiterCursor& waiter) {
    const auto last = ChosenLast.find(waiter.Number);
    // From the one before the last choice on, the next one is that choice, if he still has it.
    const uint8_t first = last == ChosenLast.end() ? SystemData.MenuSet : last->second - 1;
    // A last choice of 3 passes 2; without one, MenuSet is already one lower.
    return Waiter_NextMenuSet(waiter.Record, first);
}

bool MenuSet_Begin(const CWaiterCursor& waiter) {
    if (waiter.Record.Disabled) return false;
    Begun = 0; // he begins with it
    const uint8_t menu = MenuSet_Of(waiter);
    if (menu == 0) return false;
    Use(waiter.Number, menu);
    return true;
}

void MenuSet_Choose(uint16_t waiter, uint8_t menu) {
    SystemData.MenuSet = menu - 1;
    Use(waiter, menu);
}

void MenuSet_BeginHour(uint8_t menu) {
    // Without their own choices, all waiters fall back to the MenuSet written next.
    ChosenLast.clear();
    SystemData.MenuSet = menu - 1;
    // Pages and prices stay until the menu is taken up; a later change overwrites one still
    // waiting.
    Begun = menu;
}

void MenuSet_FollowClock() {
    if (const auto menu = Alarms_TakeDue(static_cast<uint16_t>(AlarmKind::Menu)))
        MenuSet_BeginHour(static_cast<uint8_t>(menu->Value));
}

// Hands the menu over once: the next call gets 0.
uint8_t MenuSet_TakeBegun() { return std::exchange(Begun, uint8_t{0}); }

void MenuSet_Show(uint8_t menu) {
    SystemData_Change([&](SystemDataRecord& data) { data.ActiveMenu = menu - 1; });
    CMenuCursor record;
    if (!record.Read(menu)) return;
    SaleStatus::ShowMenu(record.Name);
    SaleStatus::ShowPriceList();
}
