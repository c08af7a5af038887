// Settings name serial ports for drawers and displays. A fiscal printer on such a port drives them itself.
#pragma once

#include "data/records/Printers.h"

#include <optional>

// This till's own; port 0: the first one on any port of that kind.
std::optional<PrinterRecord> FiscalPrinterOn(PortKind, uint8_t port = 0);
