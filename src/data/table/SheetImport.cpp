#include "data/table/SheetImport.h"

void ImportLog::Add(const Stringx& label, int sheet, uint16_t number) {
    Stringx shown = label;
    shown.Trim();
    if (shown.IsEmpty()) return;
    const auto at =
        std::lower_bound(List.begin(), List.end(), shown,
                         [](const ImportedRecord& record, const Stringx& text) { return record.Label < text; });
    if (at == List.end() || !(at->Label == shown)) List.insert(at, {shown, sheet, number});
}
