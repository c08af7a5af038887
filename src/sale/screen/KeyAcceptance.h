// Which command of the sales keyboard may run now: the key before it, a pending refusal and the operating mode decide.
#pragma once

#include "data/keys/Commands.h"
#include "sale/screen/Sale.h"

// Turns a touched key, or the command given, into the event's command; a refused one becomes Command::Refused.
void Reg_AcceptCommand(EventRecord&, CommandRecord&, RegEntry&);

void Reg_SkipKeySequenceOnce(); // the next command may follow any key
