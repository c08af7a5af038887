// Lists of the items whose stock is counted, with what is available and when they count as low.
#pragma once

#include "core/Stringx.h"
#include "data/items/StockLevel.h"
#include "print/ports/Printing.h"

enum class StockList : uint8_t { All, UnderStock };

struct StockSection { // of the report file
    Stringx Text;
    int UnderStock; // items that are low, in both lists
};
StockSection StockReport_Write(std::span<const StockEntry>, const Stringx& left, const Stringx& right, StockList);

PrintOutcome StockReport_Print(std::span<const StockEntry>, const PrinterRecord&, StockList);
PrintOutcome StockReport_PrintFiscal(std::span<const StockEntry>, const PrinterRecord&, StockList);
