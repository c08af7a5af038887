// Money that is booked while its slip is being printed, which nobody prints again.
#pragma once

#include "core/Stringx.h"

class PaperNote {
public:
    explicit PaperNote(const Stringx& slip); // on the disk until the printer has had it
    ~PaperNote();
    PaperNote(const PaperNote&) = delete;
    PaperNote& operator=(const PaperNote&) = delete;
};

void PaperNote_Start(); // names the slip that the power may have cut short
void PaperNote_Tell(const Stringx& slip);
