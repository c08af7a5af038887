// The printer that the settings name for reports.
#pragma once

#include "data/records/Printers.h"

#include <optional>

std::optional<PrinterRecord> Report_Printer(); // when it has a port
Stringx Report_PrinterName();
