// The checks and the making of the fiscal files, line by line before the person's eyes.
#pragma once

#include "fiscal/files/FiscalLog.h"
#include "gui/screen/LogWindow.h"

class FiscalLogWindow : public FiscalLog {
public:
    void Add(const Stringx&, Tone = Plain) override;

    // A fault is saved, and stands until it is touched; else the window stands for some seconds, if anybody can see it.
    void End(bool isSeen = true);

private:
    LogWindow Window{"EchoNF525.bin", "LogBack.bmp"};
    bool HasFault = false;
};
