// The money of a bill: how it was paid, on which taxes and documents its total falls.
#pragma once

#include "data/bill/TrackRecord.h"
#include "reports/stats/StatBatch.h"

#include <array>
#include <map>

constexpr int VatCount = 8;
constexpr int Untaxed = VatCount; // in place of a VAT code

struct SettlementTotals {
    std::array<int32_t, VatCount> Gross{};   // by VAT code
    std::array<int32_t, VatCount> Offered{}; // what it would have been
    std::map<uint16_t, StatSum> Tenders;     // by payment
    int32_t Cash = 0;                        // for the drawer, with the change
    int32_t PaidWithChange = 0;              // the part of the bill paid with what gives change
    int32_t Change = 0;
    int32_t SlipChange = 0; // given as a slip
};

SettlementTotals Settlement_Of(const TrackRecord&);

struct Tender {
    uint16_t Payment;
    StatSum Sum;
};
Tender TenderOf(const TrackRow& payment);

uint16_t Track_CreditedWaiter(const TrackRecord&); // who has taken its money

struct BillStatistics;
void BookTenders(StatBatch&, const TrackRecord&, const SettlementTotals&); // for the waiter and the till
void BookSettlement(StatBatch&, const TrackRecord&, const SettlementTotals&, const BillStatistics&);
uint16_t CounterSales_OfTheDay();
