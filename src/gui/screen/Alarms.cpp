#include "gui/screen/Alarms.h"

#include "data/keys/Commands.h"
#include "gui/screen/Screen.h"

bool Alarms_CheckDue(EventRecord& event, uint16_t kinds) {
    const auto alarm = Alarms_TakeDue(kinds);
    if (!alarm) return false;
    Screen_Post(event, SameScreen, static_cast<uint8_t>(Command::PostedRequest), 0, static_cast<uint16_t>(alarm->Kind),
                alarm->Value);
    return true;
}
