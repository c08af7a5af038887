// What people call an open bill: "T #12", and "T #12.1" one part of a table that was divided equally.
#pragma once

#include "bill/BillDesk.h"
#include "core/Stringx.h"

Stringx Bill_Name(BillKey);
