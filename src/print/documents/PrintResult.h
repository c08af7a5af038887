// What became of a document that was sent to a printer.
#pragma once

#include <cstdint>

enum class PrintResult : uint8_t { NotPrinted = 0, Printed = 1, MarkNotFound = 2, PaperEnd = 3, PaperLow = 4 };

constexpr bool WasPrinted(PrintResult result) {
    return result != PrintResult::NotPrinted && result != PrintResult::MarkNotFound;
}
