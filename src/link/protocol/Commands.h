// All that tills say to one another. A row names its records only: include their headers where you use it.
#pragma once

#include "link/protocol/BillCommands.h"
#include "link/protocol/BookCommands.h"
#include "link/protocol/SessionCommands.h"
