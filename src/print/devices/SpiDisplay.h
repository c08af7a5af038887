// The small colour display that the newer board shows to the customer: a line on red above a large one on black.
// The registry names its device, below "Board" as "SpiDisplay"; without one it stays dark.
#pragma once

#include "core/Stringx.h"
#include "core/sync/Worker.h"
#include "gui/draw/Surface.h"
#include "platform/Spi.h"

constexpr uint8_t SpiDisplayPort = 10; // in the settings of the customer display

class CSpiDisplay {
public:
    static constexpr int Columns = 400, Rows = 240;

    CSpiDisplay(const std::string& device, int panelVariant);

    void ShowText(int line, const Stringx&);
    static Buffer Packed(const Surface&); // turned as the panel wants it; a bit for each colour, two pixels a byte

private:
    void Refresh();
    void InitPanel();
    void Command(uint8_t code, Bytes data = {});
    void SendFrame(Bytes);

    const SpiDevice Device;
    const int Variant;
    bool IsSetUp = false;
    Lock Guard;
    Surface Picture{Columns, Rows};
    Worker Thread{[this] { Refresh(); }};
};

void SpiDisplay_Start(); // on the newer board
void SpiDisplay_Stop();
bool SpiDisplay_Show(const Stringx& line1, const Stringx& line2);
