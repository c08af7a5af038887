/*
 * Switches between the list screens for as long as they name each other as the next one, and holds
 * the table lock all the while. Without the lock no list screen opens.
 */
#include "setup/lists/ListEditor.h"

#include "gui/screen/Screen.h"
#include "gui/settings/TableEditLock.h"
#include "setup/lists/ListScreens.h"
#include "zones/Screens.h"

void ListEditor_Run(EventRecord& event, CPluCursor& item) {
    const auto kinds = item.Number && item.Record.Type == PluType::Department ? CondimentListBit : AllListKinds;
    const uint16_t caller = event.CurScreen;
    const TableEditLock lock(TableType::ListEditor);
    while (lock) {
        if (event.NextScreen == Screens::ListContent)
            ListContent_Screen(event);
        else if (event.NextScreen == Screens::ListManager || event.NextScreen == Screens::ListLinks)
            ListAssign_Screen(event, item, kinds);
        else
            break;
    }
    // Any other wish for a next screen leads back to the caller, while NoScreen is left as it is.
    if (event.NextScreen != NoScreen) Screen_GoTo(event, caller);
}

void ListEditor_Screen59(EventRecord& event) {
    CPluCursor none;
    ListEditor_Run(event, none);
}
