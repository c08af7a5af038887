// Which function runs for which command of the sales screen, and when it may.
#pragma once

#include "data/keys/Commands.h"
#include "sale/screen/Sale.h"

enum class CommandResult : uint8_t {
    Done,      // the key's follow-up page may come
    Refused,   // it was said why; the page stays
    NeedsLogIn // nobody is signed on
};
CommandResult SaleCommand_Run(Sale&); // the event's command
