#include "reports/booking/PaymentCorrection.h"

#include "data/records/Payments.h"
#include "data/system/Role.h"
#include "data/system/SetupRecord.h"
#include "link/protocol/AskOnce.h"
#include "reports/stats/StatBatch.h"

bool ReportFile_AddWaiterPayments(std::span<const PaymentAmountEntry> entries, uint16_t waiter, uint8_t terminal) {
    StatBatch batch;
    if (Till_IsClient()) batch.MarkMoney(AskedOnce_Mark());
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
