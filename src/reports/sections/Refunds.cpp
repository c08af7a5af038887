/*
 * Lists refunded items, each with its total and below it the reasons. The records of a statistics
 * row are indexed by reason, so a first loop adds them up for the item's line and a second prints
 * the reasons that have a value.
 */
#include "data/items/PluCursor.h"
#include "data/records/Texts.h"
#include "reports/form/Lines.h"
#include "reports/sections/Sections.h"
#include "reports/stats/StatFile.h"

#include <cstdlib>

namespace {

constexpr uint8_t RefundSpacing = 20; // of lines on receipt printers
constexpr LineText RefundedLine{.Printer = " |-4L x |24a|10E", .Text = " |-4L x |24a|10E", .Xml = " |-4L x |22a|9E"};
constexpr LineText ReasonLine{.Printer = "|7_|-5L x |25a|46_|10E",
                              .Text = "|5B|-4L x |20a|10E",
                              .Xml = "|5B|-4L x |17a|9E",
                              .Style = {SmallPrint}};

} // namespace

int32_t RefundSection(ReportOut& out, ReportContext& run) {
    Section section(out, run, ReportTitle::ItemsRefunded, {.Tag = "PLU_REFUND", .TellsEmpty = false});
    // Stays in force for the whole list and is set back before the section closes.
    out.Command(PrinterCommand::Spacing, RefundSpacing);
    const StatFile refunds(run.List.Folder, StatKind::Refund);
    int32_t sum = 0;
    for (const StatRow& row : refunds.Rows(run.Slot())) {
        CPluCursor item;
        if (!item.Read(row.Key)) continue;
        StatSum ofItem;
        for (size_t reason = 0; reason < row.Records.size(); reason++) {
            // The sign is dropped for each reason before adding, so -2 and 1 give 3. Amounts keep
            // their sign.
            ofItem.Quantity += std::abs(row.Quantity(static_cast<int>(reason)));
            ofItem.Amount += row.Amount(static_cast<int>(reason));
        }
        QuantityLine(out, RefundedLine, ofItem.Quantity, {ofItem.Quantity, item.Name, ofItem.Amount});
        for (uint16_t reason = 0; reason < row.Records.size(); reason++) {
            const int32_t quantity = std::abs(row.Quantity(reason)), amount = row.Amount(reason);
            if (quantity == 0 && amount == 0) continue;
            RefundReasonRecord record{};
            // Reasons count from 0 in the statistics and from 1 in the table, so index 0 reads
            // record 1.
            Table_Read(static_cast<uint16_t>(reason + 1), record);
            QuantityLine(out, ReasonLine, quantity, {quantity, Text(record.Text), amount});
        }
        sum += ofItem.Amount;
    }
    out.Command(PrinterCommand::Spacing, NormalLines);
    // Decided by the amount, so refunds that add up to 0 count as empty.
    return section.Close(sum, sum == 0);
}
