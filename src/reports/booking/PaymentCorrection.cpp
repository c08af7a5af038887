/*
 * Counts corrected payment amounts in the statistics, for the till and, if one is given, for the
 * waiter. On a server the waiter's usual cash drawer is worked out from the journal, and cash is
 * moved there. When that is another till's drawer, a flag is raised that
 * PaymentCorrection_TakeNews hands out once.
 */
#include "reports/booking/PaymentCorrection.h"

#include "data/bill/Rows.h"
#include "data/records/Payments.h"
#include "data/system/Role.h"
#include "journal/reader/Lookup.h"
#include "reports/booking/BookBill.h"
#include "reports/booking/Settlement.h"
#include "reports/stats/StatBatch.h"

#include <atomic>

namespace {

std::atomic<bool> HasNews = false;

// Most of a waiter's money lies where he takes cash most often, which needn't be where his receipts are printed.
uint8_t TillOf(uint16_t waiter) {
    constexpr int transactions = 1000;
    std::map<uint8_t, int> payments;
    for (const JournalDocEntry& sale : JournalList_Fill(Journal::Main, transactions)) {
        if (Track_CreditedWaiter(sale.Bill) != waiter) continue;
        // A cash payment weighs as much as 1000 others, so one of them normally outweighs a drawer
        // that took only cards.
        for (const TrackRow& row : Rows(sale.Bill))
            if (Is(row, RowType::Payment))
                payments[Payment_Drawer(row, sale.Bill.EntryTerminal)] += row.Sent ? transactions : 1;
    }
    // On a tie the lowest drawer number wins, since the map is sorted. Without payments it is this
    // till's own.
    const auto most = std::ranges::max_element(payments, {}, [](const auto& till) { return till.second; });
    return most == payments.end() ? Setup().PosNumber : most->first;
}

} // namespace

bool ReportFile_AddWaiterPayments(std::span<const PaymentAmountEntry> entries, uint16_t waiter, uint8_t terminal,
                                  uint32_t mark) {
    const bool isHere = terminal == Setup().PosNumber; // another till counts its own drawer
    const uint8_t drawer = isHere && Till_IsServer() && waiter ? TillOf(waiter) : terminal;
    StatBatch batch;
    batch.MarkMoney(mark);
    for (const PaymentAmountEntry& entry : entries) {
        if (entry.Amount == 0) continue;
        batch.Add(StatOf(StatKind::Payment, entry.Payment), entry.Quantity, entry.Amount);
        if (CPaymentCursor payment; isHere && payment.Read(entry.Payment) && payment.Record.IsCash)
            batch.AddDeposit(drawer, entry.Amount);
        if (waiter) batch.Add({StatKind::WaiterPayment, waiter, entry.Payment}, entry.Quantity, entry.Amount);
    }
    if (!batch.Commit(CSetupList::Of(false), drawer)) return false;
    // Only after the commit: a correction that wasn't counted is no news.
    if (drawer != terminal) HasNews = true;
    return true;
}

bool PaymentCorrection_TakeNews() { return HasNews.exchange(false); }
