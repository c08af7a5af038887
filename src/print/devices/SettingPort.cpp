/*
 * Searches the printer table for a fiscal printer on a given port and gives a copy of the first
 * match, or nothing.
 */
#include "print/devices/SettingPort.h"

#include "data/system/SetupRecord.h"

std::optional<PrinterRecord> FiscalPrinterOn(PortKind kind, uint8_t port) {
    for (const auto& printer : Table<PrinterRecord>()) {
        const PrinterRecord& record = printer.Record;
        const bool isFiscal = record.CountsSales() || record.Type == PrinterType::Signer;
        // A printer with PosId 0 belongs to any till.
        const bool isOurs = record.PosId == 0 || record.PosId == Setup().PosNumber;
        if (isFiscal && isOurs && record.Kind() == kind && record.IsConnected() && (port == 0 || record.Port == port)) {
            return record;
        }
    }
    return {};
}
