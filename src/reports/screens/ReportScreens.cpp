/*
 * Guards the report screens behind the menu and keeps the operator's choice of sections as two
 * bits for each slot.
 */
#include "reports/screens/ReportScreens.h"

#include "link/ServerWait.h"

void ReportOperator::SetSection(int slot, bool on) {
    // Slot 2 gives 3 << 4 = 0x30; the 64-bit constant keeps the shift valid up to slot 31.
    const uint64_t both = uint64_t{3} << 2 * slot;
    Record.ReportMask = on ? Record.ReportMask | both : Record.ReportMask & ~both;
}

void ReportScreen::Enter(EventRecord& event) {
    const bool isKnown = Operator.Number != 0 && Operator.Number == event.OperatorNumber;
    if (isKnown)
        Open(event);
    else
        Screen_GoTo(event, Screens::ReportMenu);
}

void ReportScreen::Turn(EventRecord& event) {
    ClientLink_WaitForServer();
    WatchedScreen::Turn(event);
}
