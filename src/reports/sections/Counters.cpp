// Sections that list one counter a row: how often, what, for how much.
#include "data/records/Condiments.h"
#include "data/records/Promotions.h"
#include "reports/form/Lines.h"
#include "reports/form/Section.h"
#include "reports/sections/Sections.h"
#include "reports/stats/StatFile.h"

namespace {

// One layout for each form; the same three values fill them all, in the order quantity, name,
// amount.
constexpr LineText CounterLine{.Printer = "|-4L x |20a|14E",
                               .Text = "|-4L x |20a|14E",
                               .FiscalA = "|-4L x |16a|9E",
                               .FiscalB = "|-6L x |21a|10E",
                               .Xml = "|-4L x |20a|11E"};

// R has to be the record type that the keys of kind belong to, or rows would get the names of
// other things. The result is what Close gives back for the sum.
template<class R> int32_t ListCounters(ReportOut& out, const ReportContext& run, Section& section, StatKind kind) {
    const StatFile file(run.List.Folder, kind);
    const std::vector<StatRow> rows = file.Rows(run.Slot());
    int32_t sum = 0;
    for (const StatRow& row : rows) {
        TableCursor<R> record;
        // The row is printed and summed whatever this finds, so the total covers all rows of the
        // file.
        ReadOrNumber(record, row.Key);
        QuantityLine(out, CounterLine, row.Quantity(), {row.Quantity(), record.Name, row.Amount()});
        sum += row.Amount();
    }
    // Empty goes by the rows, not by the sum: 500 and -500 add up to 0 and are still a filled
    // section.
    return section.Close(sum, rows.empty());
}

} // namespace

int32_t CondimentSection(ReportOut& out, ReportContext& run) {
    Section section(out, run, ReportTitle::Condiments, {.Tag = "CONDIMENT", .TotalRule = '-'});
    return ListCounters<CondimentRecord>(out, run, section, StatKind::Condiment);
}

int32_t PromotionSection(ReportOut& out, ReportContext& run) {
    Section section(out, run, ReportTitle::Promotions, {"PROMOTION"});
    return ListCounters<PromotionRecord>(out, run, section, StatKind::Promotion);
}
