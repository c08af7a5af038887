/*
 * Draws two lines of text into a picture in memory and sends it to a small colour panel over SPI.
 * ShowText paints one band under the lock and wakes the worker, whose Refresh sets the panel up
 * once, packs the whole picture and sends it. SpiDisplay_Start must have made the panel, or
 * SpiDisplay_Show gives false.
 */
#include "print/devices/SpiDisplay.h"

#include "core/Trace.h"
#include "core/board/BoardDevices.h"
#include "gui/draw/Font.h"
#include "platform/BoardTraits.h"
#include "platform/Registry.h"
#include "print/ports/DeviceLine.h"

namespace {

constexpr int DataSelectLine = 10; // low while a command is sent
enum PanelCommand : uint8_t {
    SleepOut = 0x11,
    DisplayOn = 0x29,
    ColumnWindow = 0x2A,
    RowWindow = 0x2B,
    MemoryWrite = 0x2C
};

struct PanelStep {
    int Variant; // -1: both
    uint8_t Code;
    Buffer Data;
};

std::vector<PanelStep> PanelSteps() {
    return {{0, 0xD0, {0x07, 0x01, 0x88}},
            {0, 0xD1, {0x00, 0x59, 0x12}},
            {1, 0xD1, {0x00, 0x7D, 0x1E}},
            {1, 0xD0, {0x07, 0x01, 0x04}},
            {-1, 0x36, {0x0A}},
            {-1, 0xC1, {0x10, 0x10, 0x02, 0x02}},
            {-1, 0xC0, {0x00, 0x35, 0x00, 0x00, 0x01, 0x02}},
            {0, 0xC5, {0x05}},
            {1, 0xC5, {0x04}},
            {-1, 0xD2, {0x01, 0x44}},
            {0, 0xC8, {0x00, 0x45, 0x03, 0x30, 0x08, 0x00, 0x47, 0x23, 0x77, 0x03, 0x00, 0x08, 0x08, 0x80, 0x00}},
            {1, 0xC8, {0x04, 0x67, 0x35, 0x04, 0x08, 0x06, 0x24, 0x01, 0x37, 0x40, 0x03, 0x10, 0x08, 0x80, 0x00}},
            {-1, 0x3A, {0x11}},
            {0, 0xE5, {0x91, 0xD1}},
            {1, 0x21, {}}};
}

// The older panel's cable leads the third serial port back to itself.
int PanelVariant() {
    // A carriage return that comes back within 500 ms means variant 0. Silence, another byte or a
    // port that does not open means 1.
    DeviceLine line({PortKind::Local, 3});
    uint8_t echo = 0;
    return line.Open({.Baud = 9600}) && line.Write("\r") && line.Read({&echo, 1}, 500) == 1 && echo == '\r' ? 0 : 1;
}

std::unique_ptr<CSpiDisplay> SpiPanel; // made and ended while the customer display's thread doesn't run

} // namespace

CSpiDisplay::CSpiDisplay(const std::string& device, int panelVariant) : Device(device), Variant(panelVariant) {
    ShowText(0, "");
    ShowText(1, "");
}

void CSpiDisplay::ShowText(int line, const Stringx& text) {
    // The index is the line, 0 or 1. The text fills rows 20 to 64 of the band 0 to 79, and rows
    // 115 to 214 of the band 80 to 239.
    constexpr struct {
        Rect Band;
        Colour Ground;
        int Top;
    } lines[] = {{{0, 0, Columns - 1, 79}, 0xFF0000, 20}, {{0, 80, Columns - 1, Rows - 1}, 0, 115}};
    // Twenty letters have room in a line: the large one is the small one, drawn higher.
    const Font font({Face::LucidaConsole, 31, 700});
    const auto& [band, ground, top] = lines[line];
    // Drawn apart and without the lock, which is then held only while the picture changes.
    Surface letters(Columns, font.Height());
    letters.Fill(WholeArea, ground);
    font.Draw(letters, text.View(), {10, 0}, 0xFFFFFF);
    {
        const Held held(Guard);
        Picture.Fill(band, ground);
        letters.Stretch(Picture, WholeArea, {0, top, Columns - 1, top + (line == 0 ? 45 : 100) - 1});
    }
    Thread.Wake();
}

Buffer CSpiDisplay::Packed(const Surface& picture) {
    const auto bits = [&](int x, int y) {
        const Colour pixel = picture.Row(y)[x];
        return (pixel & 0xFF0000 ? 4 : 0) | (pixel & 0xFF00 ? 2 : 0) | (pixel & 0xFF ? 1 : 0);
    };
    // Goes by columns from the right, each from top to bottom, so 400 columns of 120 bytes make
    // 48000. The upper pixel has the higher bits: red (4) above white (7) gives 4 * 8 + 7 = 39.
    Buffer frame;
    frame.reserve(Columns * Rows / 2);
    for (int x = Columns - 1; x >= 0; x--)
        for (int y = 0; y < Rows; y += 2) frame.push_back(static_cast<uint8_t>(bits(x, y) << 3 | bits(x, y + 1)));
    return frame;
}

void CSpiDisplay::Command(uint8_t code, Bytes data) {
    Board_GpioSetLow(DataSelectLine);
    Thread_Sleep(1);
    bool sent = Device.Write({&code, 1});
    Board_GpioSetHigh(DataSelectLine);
    Thread_Sleep(1);
    // The data is written even when the code failed, as Write stands before the test; either
    // failure is traced.
    sent = Device.Write(data) && sent;
    if (!sent) Trace(TraceClass::Display, TraceLevel::Error, "CSpiDisplay::Command", "%h was not sent", {code});
}

void CSpiDisplay::SendFrame(Bytes frame) {
    // The panel's columns run along the picture's height: 0 to 239 holds one picture column.
    Command(ColumnWindow, Buffer{0, 0, 0, 239});
    Command(RowWindow, Buffer{0, 0, 1, 175});
    Command(MemoryWrite, frame);
}

void CSpiDisplay::InitPanel() {
    Command(0xE9, Buffer{0x20});
    Command(SleepOut);
    Thread_Sleep(100);
    for (const PanelStep& step : PanelSteps())
        if (step.Variant == Variant || step.Variant < 0) Command(step.Code, step.Data);
    // Blackens the panel's memory before DisplayOn, or its old contents would show for a moment.
    SendFrame(Buffer(Columns * Rows / 2));
    Thread_Sleep(10);
    Command(DisplayOn);
    Thread_Sleep(10);
}

void CSpiDisplay::Refresh() {
    if (!Device.IsOpen()) return;
    // Only the worker touches IsSetUp, so it needs no lock.
    if (!std::exchange(IsSetUp, true)) InitPanel();
    Thread_Sleep(50); // the other line follows at once
    std::unique_lock held(Guard);
    const Buffer frame = Packed(Picture);
    // Released before the slow transfer, so that ShowText need not wait for it.
    held.unlock();
    SendFrame(frame);
}

void SpiDisplay_Start() {
    const auto device = Registry_Read("Board", "SpiDisplay");
    if (Board().IsSecond && device) SpiPanel = std::make_unique<CSpiDisplay>(*device, PanelVariant());
}

void SpiDisplay_Stop() { SpiPanel.reset(); }

bool SpiDisplay_Show(const Stringx& line1, const Stringx& line2) {
    if (!SpiPanel) return false;
    SpiPanel->ShowText(0, line1);
    SpiPanel->ShowText(1, line2);
    return true;
}
