// The devices that the board's own library drives. What the library lacks isn't there.
#pragma once

#include "core/board/BoardDevices.h"
#include "platform/Backlight.h"
#include "platform/Library.h"

class LibraryBoard : public BoardDevices {
public:
    explicit LibraryBoard(std::string_view name);
    ~LibraryBoard() override;
    bool IsLoaded() const { return Started || Refused; }
    bool RefusesToStart() const override { return Refused; }

    bool SetLine(int line, bool high) override;
    std::optional<bool> GetLine(int line) override;
    Buffer KeyOnReader() override;
    Buffer CardOnReader() override { return {}; } // that reader has a library of its own
    bool ShowText(std::string_view line1, std::string_view line2) override;
    void Sounds(int, int) override {}
    void SetBacklight(bool on) override { Backlight_SetPower(on); }
    void SetCaseLed(uint8_t colour) override;
    bool SetBacklightLevel(uint8_t) override;
    void SetKeyLed(bool on) override;

private:
    const Library Code;
    bool Runs = false, Refused = false; // the library as a whole
    bool Started = false, HasKeyReader = false, HasDisplay = false;
    int (*SetPin)(int, int);
    int (*GetPin)(int);
    int (*GetKey)(uint8_t*);
    int (*WriteLine)(int, const char*);
    int (*SetLed)(int) = nullptr;
};
