/*
 * Shows a refusal over an item of the status bar and clears it again. The refusal's code is kept
 * in the event record; clearing sets it back to 0, removes the cover and ends the alert.
 */
#include "gui/screen/StatusText.h"

#include "core/board/Buzzer.h"
#include "data/system/Dictionary.h"
#include "gui/screen/EventRecord.h"
#include "gui/screen/StatusBar.h"

namespace {

constexpr uint8_t ModeItem = 3; // the refusal stands there unless the screen has another place for it

const char* BuiltIn(StatusText text) {
    switch (text) {
    case StatusText::ValueError: return "VALUE ERROR     ";
    case StatusText::NoFunction: return "NO FUNCTION     ";
    case StatusText::WrongSequence: return "WRONG SEQUENCE  ";
    case StatusText::NoRoomForText: return "TEXT TOO LONG   ";
    }
    return "";
}

} // namespace

void App_ShowMessage(EventRecord& event, StatusText text) {
    event.RefusalCode = static_cast<uint8_t>(text);
    // A slot of 0 counts as unset, so item 0 can't be named here.
    StatusBar.Cover(event.StatusSlot ? event.StatusSlot : ModeItem, Dict_Text({StatusTextTable, BuiltIn(text)}));
    StatusBar.Alert();
    Buzzer_BeepLong();
}

void App_ClearMessage(EventRecord& event) {
    event.RefusalCode = 0;
    StatusBar.Uncover();
    StatusBar.EndAlert();
}
