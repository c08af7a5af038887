#include "customers/CustomerChooser.h"
#include "gui/screen/Screen.h"
#include "gui/settings/TableEditLock.h"
#include "setup/people/PeopleMenus.h"
#include "zones/Screens.h"

void CustomerSetup_Screen(EventRecord& event) {
    const TableEditLock held(TableType::Customers);
    Customer_Screen(static_cast<bool>(held), false);
    event.CurScreen = Screens::Customers;
    Screen_GoTo(event, Screens::MainMenu);
}
