// What people hear of a print.
#pragma once

#include "print/ports/Printing.h"

// False: it isn't on paper. Also tells when it is, but somebody should look at it.
bool Print_Tell(const PrintOutcome&);
bool Print_TellDoubt(const PrintOutcome&); // tells only that: whoever asks says himself what isn't on paper
bool Kitchen_Tell(const PrintOutcome&);    // there are several printers: always says which one

void Printer_TellFault(uint16_t printer); // that has just failed; it is asked for the reason
