// Where the checks and the making of the fiscal files tell what they do. This one tells nobody.
#pragma once

#include "core/Stringx.h"

class FiscalLog {
public:
    enum Tone { Plain, Warning, Fault, Success };

    virtual ~FiscalLog() = default;
    virtual void Add(const Stringx&, Tone = Plain) {}

    void Completed() { Add("Completed SUCCESSFULLY", Success); }
};
