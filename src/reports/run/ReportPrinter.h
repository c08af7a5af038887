// The printer that the settings name for reports.
#pragma once

#include "data/records/Printers.h"

PrinterRecord Report_Printer(); // without a port when there is none
