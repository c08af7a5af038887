#include "core/board/SimulatedBoard.h"

#include "core/Stringx.h"
#include "platform/BoardTraits.h"
#include "platform/DiskFile.h"

namespace {

constexpr size_t MostEvents = 1 << 16; // bytes; then the file begins anew

std::string InDevices(const char* file) { return std::string("\\host\\devices\\") + file; }

int DigitOf(char digit) {
    if (digit >= '0' && digit <= '9') return digit - '0';
    const char small = static_cast<char>(digit | 0x20);
    return small >= 'a' && small <= 'f' ? small - 'a' + 10 : -1;
}

// The bytes of a hexadecimal text; blanks and line ends don't matter.
Buffer IdIn(const char* file, size_t most) {
    Buffer id;
    int high = -1;
    for (const uint8_t letter : Disk_ReadFile(InDevices(file)).value_or(Buffer())) {
        const int digit = DigitOf(static_cast<char>(letter));
        if (digit < 0) continue;
        if (high >= 0) id.push_back(static_cast<uint8_t>(high << 4 | digit));
        high = high >= 0 ? -1 : digit;
    }
    id.resize(std::min(id.size(), most));
    return id;
}

} // namespace

SimulatedBoard::SimulatedBoard() {
    for (const char* folder : {"\\host", "\\host\\devices"}) TheDisk().MakeFolder(folder);
}

bool SimulatedBoard::SetLine(int line, bool high) {
    const Held held(Guard);
    if (std::exchange(Lines[line], high) != high) Note("line |i |s\n", {line, high ? "high" : "low"});
    return true;
}

std::optional<bool> SimulatedBoard::GetLine(int line) {
    const Held held(Guard);
    return Lines[line];
}

Buffer SimulatedBoard::KeyOnReader() {
    Buffer id = IdIn("key.txt", 6);
    if (id.size() != 6) return {}; // it is still being written
    std::ranges::reverse(id);      // people write the highest digit first
    return id;
}

Buffer SimulatedBoard::CardOnReader() { return IdIn("card.txt", 10); }

bool SimulatedBoard::ShowText(std::string_view line1, std::string_view line2) {
    const std::string text = std::string(line1) + '\n' + std::string(line2) + '\n';
    NewFile file(InDevices("display.txt"));
    return file && file.Add(TextBytes(text)) && file.Install();
}

void SimulatedBoard::Sounds(int period, int ms) {
    const Held held(Guard);
    Note("sound |i ms, period |i\n", {ms, period});
}

void SimulatedBoard::SetBacklight(bool on) {
    const Held held(Guard);
    Note("backlight |s\n", {on ? "on" : "off"});
}

void SimulatedBoard::SetBuzzer(bool on) {
    const Held held(Guard);
    Note("buzzer |s\n", {on ? "on" : "off"});
}

bool SimulatedBoard::SetBacklightLevel(uint8_t level) {
    if (!Board().IsSecond) return false;
    const Held held(Guard);
    Note("backlight |i\n", {level});
    return true;
}

void SimulatedBoard::SetKeyLed(bool on) {
    const Held held(Guard);
    if (Board().KeyLed) Note("key led |s\n", {on ? "on" : "off"});
}

void SimulatedBoard::SetCaseLed(uint8_t colour) {
    const Held held(Guard);
    Note("led |i\n", {colour});
}

// Not flushed: it is for people who look on.
void SimulatedBoard::Note(const char* form, Args args) {
    const Stringx line(form, args);
    const OpenedFile file(InDevices("events.txt"), Create | WriteOnly | ShareAll);
    if (!file) return;
    int64_t end = file.Size();
    if (end > static_cast<int64_t>(MostEvents)) end = file.Cut(0) ? 0 : end;
    file.Write(TextBytes(line.View()), end);
}
