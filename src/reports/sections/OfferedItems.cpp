/*
 * Lists the items offered, added up over the waiters whose files are collected with their open
 * bills. The sums are complete before printing starts, so an item has one line however many
 * waiters offered it.
 */
#include "data/items/PluCursor.h"
#include "reports/form/Lines.h"
#include "reports/sections/Sections.h"
#include "reports/sections/waiters/OpenBillSums.h"

#include <map>

namespace {

constexpr LineText OfferedLine{.Printer = "|-6L x |20a |11E", .Text = "|-6L x |20a |11E", .Xml = "|-6L x |19a |9E"};

std::map<uint16_t, StatSum> OfferedByAll(const ReportContext& run) {
    std::map<uint16_t, StatSum> items;
    // If one waiter offered 2 of an item and another 3, the entry holds 5.
    for (const auto& [waiter, file] : WaiterFiles_WithOpenBills(run.List, StatKind::WaiterOffered))
        for (const StatRow& row : file.Rows(run.Slot())) items[row.Key].Add(row.Sum());
    return items;
}

} // namespace

int32_t PluOfferSection(ReportOut& out, ReportContext& run) {
    Section section(out, run, ReportTitle::ItemsOffered, {"PLU_OFFERT"});
    int32_t sum = 0;
    bool isEmpty = true;
    CPluCursor item;
    for (const auto& [number, offered] : OfferedByAll(run)) {
        // An item that can't be read is missing from the total as well.
        if (!item.Read(number)) continue;
        out.Line(OfferedLine, {offered.Quantity, item.Name, offered.Amount});
        sum += offered.Amount;
        isEmpty = false;
    }
    if (!out.Is(ReportForm::Xml)) {
        out.Rule();
        out.Line(AtRight(Money_Text(sum), 21), WideLine);
    }
    return section.Close(sum, isEmpty);
}
