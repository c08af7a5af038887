// What the last touch or key was, and which screen comes next. One record goes from screen to screen;
// a popup has one of its own.
#pragma once

#include "core/Types.h"

struct KeypadLayoutRecord;

// Codes that no painted zone gives. All others come from the layouts: zones/Codes.h.
namespace EventCode {
enum : uint8_t {
    None = 0,
    Captured = 205, // a reader has sent a whole text: CaptureText
    PanelKey = 240, // KeyChar is its index in KeyLayerPanel
    Typed = 243,    // Arg is the character, or KeyReader::SpecialKey with its index in KeyId
    Button = 245,   // KeyId is its value
};
}

// How the next screen is entered.
enum class EnterMode : uint8_t { Draw, SaveThenDraw, KeepPicture };

struct EventRecord {
    static constexpr uint16_t NoZone = 32000, Navigated = 31999; // in ZoneIndex
    static constexpr uint16_t NoTouch = 32000;                   // in TouchX and TouchY
    static constexpr uint8_t NoKey = 255;                        // in KeyChar

    uint16_t ZoneIndex = 0;
    uint16_t TouchX = 0, TouchY = 0; // from the layout's corner when the touch lies in the layout
    uint8_t KeyChar = 0;
    uint16_t CurScreen = 0, NextScreen = 0; // once a screen is entered, NextScreen names the one before it
    uint8_t PendingCode = 0;                // left for the next screen
    uint8_t Code = 0, Arg = 0;
    uint16_t KeyId = 0;
    uint32_t Value = 0;
    uint16_t FollowUpPage = 0; // key page that follows the last key
    uint8_t FirstDisabledZone = 0, DisabledZoneCount = 0;
    uint8_t RefusalCode = 0, StatusSlot = 0;

    bool Running : 1 = false;          // the screen's loop goes on
    bool CounterAfterBill : 1 = false; // go to screen 2 after a bill
    bool LayoutChanged : 1 = false;    // of the key pages
    bool AreaChanged : 1 = false;      // the functional area of the key pages
    bool Capturing : 1 = false;        // a reader's text is coming in
    bool TouchSeen : 1 = false;        // outside every window
    bool PriceListRight : 1 = false;

    uint8_t PickerMode : 2 = 0; // of the settings menus
    bool NoPressFeedback : 1 = false;
    bool Replay : 1 = false; // the next poll takes TouchX and TouchY for a new touch
    bool KeyCaptures : 1 = false;
    EnterMode Enter : 2 = EnterMode::Draw;

    bool DoublePress : 1 = false;
    bool Dragged : 1 = false, Pressed : 1 = false, Released : 1 = false; // when touch phases are reported
    bool DisabledKeysToo : 1 = false;
    bool ExitAfterwards : 1 = false; // screens 147 and 133 end the program in place of going back
    bool SendByMail : 1 = false;

    uint16_t CustomerIndex = 0;
    uint16_t CaptureLength = 0;
    char CapturePrefix = 0;
    uint16_t ScreenParam = 0; // for the next screen
    char CaptureText[518] = {};
    KeypadLayoutRecord* KeyLayerPanel = nullptr;
    char OperatorText[17] = {};
    uint16_t OperatorNumber = 0;
    uint16_t TrackNumber = 0;
    int32_t ClosedTotal = 0, ClosedChange = 0; // of the last closed bill
    uint16_t CardNumber = 0;
    uint8_t TrackKind = 0;
};

bool Event_Poll(EventRecord&);                      // reads at most one touch; false: nothing happened
bool Event_ReadKey(EventRecord&, bool raw = false); // raw: no text of a reader is put together
bool Event_ReadAnswer(EventRecord&);                // to a question that no reader answers
uint8_t Event_TypedKey(const EventRecord&);         // of a Typed event, as the keys on the screen give it: see Key
bool Event_TakePending(EventRecord&);

// What was scanned while such a question was open: the sale goes on with it.
void Event_KeepScanned(const EventRecord&);
bool Event_TakeScanned(EventRecord&);
void Event_ForgetScanned();
