// All that tills say to one another. A row names its records only: include their headers where you use it.
#pragma once

#include "net/link/BillCommands.h"
#include "net/link/BookCommands.h"
#include "net/link/SessionCommands.h"
