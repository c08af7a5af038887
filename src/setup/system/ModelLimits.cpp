#include "setup/system/ModelLimits.h"

#include "data/records/Documents.h"
#include "data/records/Printers.h"
#include "data/records/Waiters.h"
#include "data/system/SetupEdit.h"
#include "platform/BoardTraits.h"

namespace {

template<class R, class Limit> void LimitAll(Limit limit) {
    for (auto& cursor : Table<R>()) {
        const R before = cursor.Record;
        limit(cursor.Record);
        if (!std::ranges::equal(BytesOf(before), BytesOf(cursor.Record))) cursor.Write();
    }
}

} // namespace

void Model_ApplyLimits() {
    if (!Board().Reduced) return;
    SetupEdit settings;
    settings->ViewRefund = settings->PrintRefundDocument = 1;
    if (settings->JournalKind == JournalType::None) settings->JournalKind = JournalType::Variant;
    LimitAll<WaiterRecord>([](WaiterRecord& waiter) { waiter.AllowTraining = 0; });
    LimitAll<DocumentRecord>([](DocumentRecord& document) {
        document.ResetOnZReport = document.DisablePrinting = document.SpareFlag = document.NoPrintProgressive = 0;
    });
    LimitAll<PrinterRecord>([](PrinterRecord& printer) {
        if (printer.Type == PrinterType::Thermal || printer.Type == PrinterType::Slip ||
            printer.Type == PrinterType::Maker)
            return;
        printer.Type = PrinterType::Thermal;
        printer.PortType = static_cast<uint8_t>(PortKind::Disabled);
    });
}
