/*
 * Turns typed keys into events of the on-screen keypad and a changed operator's key into Back, and
 * gives the desk screens a few helpers for drawing and text.
 */
#include "customers/DeskScreen.h"
#include "core/file/DataFolders.h"
#include "customers/AmountPad.h"
#include "data/system/Dictionary.h"
#include "gui/draw/Display.h"
#include "gui/input/OperatorKey.h"
#include "gui/screen/KeyEntry.h"
#include "gui/screen/ScreenLayout.h"

// The digits of a keyboard are those on the screen.
static void TakeTyped(EventRecord& event) {
    const uint8_t key = Event_TypedKey(event);
    // Backspace and Escape both become Clear; another key goes on with its own code.
    event.Code = ZoneCode::Keypad;
    event.Arg = key == Key::Backspace || key == Key::Escape ? uint8_t{AmountPad::Clear} : key;
}

void DeskScreen::Turn(EventRecord& event) {
    if (event.Code == EventCode::Typed) TakeTyped(event);
    // An event that is Back already returns before the poll, so Back isn't posted over it.
    if (event.Code == ZoneCode::Back || OperatorKey_Poll() != KeyChange::Changed) return;
    OperatorKey_Reset(); // the next screen sees the change, too
    Screen_Post(event, SameScreen, ZoneCode::Back, 0, 0, 0);
}

Path SkinFile(const char* name) { return {"|t\\|t", {DataFolder(DataFolders::Icons), name}}; }

void Show(CButton& button, bool on) {
    if (button.IsVisible() != on) button.Show(on);
}

Stringx Customer_Codes(const CustomerRecord& customer) {
    Stringx codes;
    const auto add = [&](const char* name, const Stringx& code) {
        // Two spaces part the codes and none stand before the first; a customer without codes gets
        // an empty text.
        if (!code.IsEmpty()) codes = Stringx("|t|s|t |t", {codes, codes.IsEmpty() ? "" : "  ", Word(name), code});
    };
    add("Vat Code 2:", Text(customer.VatCode1));
    add("Vat Code 1:", Text(customer.VatCode2));
    return codes;
}

void WriteIn(size_t zone, const Stringx& text, const TextStyle& style) {
    DrawInBox(ClassCApp::ScreenLayer, ScreenLayout_Zone(zone).Area(), text.View(), style, Breaks::Never);
}
