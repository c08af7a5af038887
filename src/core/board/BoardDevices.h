// What the board itself drives: digital lines, the readers of operator keys and cards, a display of its own. Its
// library stands behind this; a machine without one has simulated devices in "host/devices/":
//
//     key.txt      the id of the operator key that lies on the reader, 12 hexadecimal digits; no file: no key
//     card.txt     the id of the card on the other reader, up to 20 digits
//     display.txt  what the customer display shows
//     events.txt   drawers that opened, lines and lights that changed, sounds
#pragma once

#include "core/Types.h"

#include <memory>
#include <optional>
#include <string_view>

class BoardDevices {
public:
    virtual ~BoardDevices() = default;
    virtual bool RefusesToStart() const { return false; }
    virtual bool SetLine(int line, bool high) = 0;
    virtual std::optional<bool> GetLine(int line) = 0;
    virtual Buffer KeyOnReader() = 0;  // six bytes; empty: none
    virtual Buffer CardOnReader() = 0; // lowest byte last
    virtual bool ShowText(std::string_view line1, std::string_view line2) = 0;
    virtual void Sounds(int period, int ms) = 0; // is told of each sound
    virtual void SetBacklight(bool on) = 0;
    virtual void SetCaseLed(uint8_t colour) = 0;
    virtual void SetBuzzer(bool) {}                           // sounds until it is switched off
    virtual bool SetBacklightLevel(uint8_t) { return false; } // percent; false: its light is only on or off
    virtual void SetKeyLed(bool) {}                           // beside the reader of operator keys
};

// Chosen at the first call: the library of the board when there is one.
BoardDevices& TheBoard();

// One device at a time changes its lines.
void Board_GpioSetHigh(int line);
void Board_GpioSetLow(int line);
bool Board_PulseDrawer(int drawer, int ms); // 0 or 1; false: there is no other
