#include "customers/CustomerChooser.h"
#include "data/system/SystemData.h"
#include "gui/input/OperatorKey.h"
#include "gui/screen/Screen.h"
#include "gui/settings/TableEditLock.h"
#include "setup/people/PeopleMenus.h"
#include "zones/Screens.h"

void CustomerSetup_Screen(EventRecord& event) {
    // Who signed on with his key may have taken it along: the customers would close at once.
    if (!OperatorKey_Check()) SystemData.KeyLoginFlag = false;
    const TableEditLock held(TableType::Customers);
    CWaiterCursor programmer;
    programmer.Record.Manager = static_cast<bool>(held);
    Customer_Screen(programmer, false);
    event.CurScreen = Screens::Customers;
    Screen_GoTo(event, Screens::MainMenu);
}
