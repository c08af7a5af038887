// What a day has left behind, in each place that keeps it.
#pragma once

#include "till/Till.h"

struct Books {
    std::vector<int32_t> Signed, Journal;            // totals of the closed bills on the fiscal file and in the journal
    int32_t Paid = 0;                                // in the statistics of payments, less the change
    std::vector<std::string> Receipts, Kitchen, Bar; // sheets of paper

    void ExpectTotals(const std::vector<int32_t>& totals) const; // the same everywhere
};

Books Books_Of(Till&); // once every closed bill is printed and booked
