// Devices that a person or a test serves through files.
#pragma once

#include "core/Template.h"
#include "core/board/BoardDevices.h"
#include "core/sync/Sync.h"

#include <map>

class SimulatedBoard : public BoardDevices {
public:
    SimulatedBoard();
    bool SetLine(int line, bool high) override;
    std::optional<bool> GetLine(int line) override;
    Buffer KeyOnReader() override;
    Buffer CardOnReader() override;
    bool ShowText(std::string_view line1, std::string_view line2) override;
    void Sounds(int period, int ms) override;
    void SetBacklight(bool on) override;
    void SetCaseLed(uint8_t colour) override;
    void SetBuzzer(bool on) override;
    bool SetBacklightLevel(uint8_t) override;
    void SetKeyLed(bool on) override;

private:
    void Note(const char* form, Args);

    Lock Guard;
    std::map<int, bool> Lines;
};
