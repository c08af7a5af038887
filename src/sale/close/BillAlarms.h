// What the status bar says of bills that nobody has in hand.
#pragma once

#include "core/Stringx.h"
#include "core/Types.h"

struct PrintOutcome;
struct TrackHeader;

enum BillAlarm : uint32_t {
    KitchenAlarm = 0x10010000,
    ClosingAlarm = 0x10020000,
    SlipAlarm = 0x10060000,
    PaidAlarm = 0x10070000,
    UnmadeAlarm = 0x100F0000 // of what is paid already: by now others may sit at its table, with alarms of their own
};
template<class Bill> uint32_t BillAlarm_Of(BillAlarm alarm, const Bill& bill) { // a parcel has a table's number
    return alarm + (uint32_t{bill.Kind} << 20) + bill.Number;
}

void ChangeSlip_Tell(const TrackHeader&,
                     const PrintOutcome&); // to whoever opens the table next: his guest has no change
void Closing_Alarm(const TrackHeader&);    // a document failed that nobody waits for
void Kitchen_Alarm(const TrackHeader&, const Stringx& printers); // did not print what nobody sends again
Stringx Kitchen_Fault(const TrackHeader&);                       // the printers that lack some of its order, and why
bool Kitchen_NoteSheet(const TrackHeader&, const PrintOutcome&); // its paper may have ended within; false: not printed
void Kitchen_ShowAlarms(const TrackHeader&, BillAlarm = KitchenAlarm); // which printers lack some of its order
void BillAlarms_Seen(const TrackHeader&);
