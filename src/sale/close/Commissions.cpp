#include "sale/close/Commissions.h"

#include "core/Money.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/records/Waiters.h"
#include "data/system/SetupRecord.h"

namespace {

constexpr int Whole = 10000; // rates are hundredths of a percent
constexpr int Classes = 9;   // the eight VAT codes, and without VAT

struct Earned {
    std::array<int64_t, Classes> Sold{}, ByItem{}; // turnover; commissions of the items themselves
};

uint16_t RateOfItem(uint16_t number) {
    CPluCursor item;
    return item.Read(number) ? item.Record.Commission : 0;
}

int32_t Share(int64_t amount, int rate) { return Amount_DivRound(amount * rate, Whole); }

// Sums by the waiter's place on the bill. Whoever changes an item's price changes what its seller earns.
std::array<Earned, WaiterRoom> Collect(const TrackRecord& bill) {
    std::array<Earned, WaiterRoom> waiters;
    uint8_t seller = WaiterRoom; // nobody
    size_t vat = 0;
    int itemRate = 0;
    for (const TrackRow& row : Rows(bill)) {
        if (LineRows(row)) {
            seller = row.WaiterSlot;
            vat = std::min<size_t>(row.VatCode, Classes - 1);
            itemRate = row.Commission ? RateOfItem(row.Item) : 0;
        }
        const bool earns = (ItemRows + CondimentRows + ModifierRows)(row);
        if (!earns || seller >= WaiterRoom || row.SecondTotal) continue; // who gives something away earns nothing by it
        const int64_t amount = SubtractingRows(row) ? -int64_t{row.Amount} : int64_t{row.Amount};
        waiters[seller].Sold[vat] += amount;
        waiters[seller].ByItem[vat] += Share(amount, itemRate);
    }
    return waiters;
}

int32_t Total(const std::array<int64_t, Classes>& amounts, int rate) {
    int64_t total = 0;
    for (int i = 0; i < Classes; ++i) {
        const int64_t part = Share(amounts[i], rate);
        const bool withoutTax = Setup().NoTaxOnCommissions && !Setup().TaxExcluded && i < Classes - 1;
        total += withoutTax ? Amount_DivRound(part * Whole, Whole + Setup().VatRates[i]) : part;
    }
    return static_cast<int32_t>(total);
}

} // namespace

void Bill_ComputeCommissions(TrackRecord& bill) {
    const auto waiters = Collect(bill);
    for (int i = 0; i < WaiterRoom; ++i) {
        CWaiterCursor waiter;
        const bool known = bill.WaiterSlots[i] && waiter.Read(bill.WaiterSlots[i]);
        bill.WaiterShares[i] = known ? Total(waiters[i].Sold, waiter.Record.Commission) : 0;
        bill.ItemShares[i] = known ? Total(waiters[i].ByItem, Whole) : 0;
    }
}
