// "GrandTotal.csv": each closing of a day, month or year with its taxes, and what the till has ever sold. One signature
// covers a closing and the one before it.
#pragma once

#include "data/system/SystemData.h"
#include "fiscal/FiscalRecords.h"
#include "fiscal/Nf525.h"
#include "fiscal/rows/SignedCsv.h"

#include <array>

using PeriodAmounts = std::array<int64_t, 3>; // of the day, the month and the year

struct TaxRateTotals {
    uint16_t Rate = TaxCounterRecord::Free;
    PeriodAmounts Net{}, Vat{}, Total{};
};

// As the last closing left it.
struct GrandTotalState {
    uint32_t NextRowUid = 1, NextClosing = 1;
    std::array<uint32_t, 3> Numbers{}; // of the last closings of each kind, 0: none yet
    int64_t Grand = 0, Absolute = 0, Negative = 0;
    std::array<TaxRateTotals, 9> Rates;
    PeriodAmounts Total{}, Vat{};
    ReportPeriod LastPeriod = ReportPeriod::Day;
    Stringx YearSince; // when the first day behind the last yearly closing was closed, yyyymmddhhmmss; empty: none yet
    Stringx Previous = NoSignature;
};

Path GrandTotal_File();
bool GrandTotal_WriteHeader(const Path& = GrandTotal_File());
FileCheck GrandTotal_Load(GrandTotalState&, const Path& = GrandTotal_File()); // cuts off an unfinished last closing
FileCheck GrandTotal_VerifyFile(const Path&);                                 // all signatures
Stringx GrandTotal_LastGdh();     // when the last closing was, yyyymmddhhmmss
Stringx GrandTotal_LastSummary(); // for the audit trail

// A file of an older release gets the columns of this one. Only its last closing stays, and begins a new chain.
bool GrandTotal_Restructure();

struct ClosingOrder {
    ReportPeriod Period;
    Stringx Stamp; // yyyymmddhhmmss
    uint32_t Number;
};
// What the counters hold becomes part of all three periods when a day is closed. Gives the closing's summary for the
// audit trail; nothing: it is not on file.
std::optional<Stringx> GrandTotal_WriteClosing(const ClosingOrder&, const TaxCounterRecord&);
