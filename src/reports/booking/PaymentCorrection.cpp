#include "reports/booking/PaymentCorrection.h"

#include "data/records/Payments.h"
#include "data/system/SetupRecord.h"
#include "reports/stats/StatBatch.h"

bool ReportFile_AddWaiterPayments(std::span<const PaymentAmountEntry> entries, uint16_t waiter, uint8_t terminal,
                                  uint32_t mark) {
    StatBatch batch;
    batch.MarkMoney(mark);
    for (const PaymentAmountEntry& entry : entries) {
        if (entry.Amount == 0) continue;
        batch.Add(StatOf(StatKind::Payment, entry.Payment), entry.Quantity, entry.Amount);
        const bool isHere = terminal == Setup().PosNumber;
        if (CPaymentCursor payment; isHere && payment.Read(entry.Payment) && payment.Record.IsCash)
            batch.AddDrawer(entry.Amount);
        if (waiter) batch.Add({StatKind::WaiterPayment, waiter, entry.Payment}, entry.Quantity, entry.Amount);
    }
    return batch.Commit(CSetupList::Of(false), terminal);
}
