/*
 * Builds the XML text of a report: a head that names the till, the operator and the period, then a
 * body of numbered blocks. The table of blocks says which section writers run and in what order.
 * Each writer puts its lines into the one output and returns a sum, and the block ends with the
 * total of those sums that count. Stock has no section writer of the common kind, so an adapter
 * gives it the same form.
 */
#include "reports/run/XmlReport.h"

#include "bill/stock/StockControl.h"
#include "bill/stock/StockReport.h"
#include "data/system/SetupRecord.h"
#include "reports/form/Lines.h"
#include "reports/sections/Sections.h"

namespace {

struct Member {
    PrintSection Print;
    bool Counts = false; // into the total of its block
};
using Block = std::vector<Member>;

// Writes the full list and then the under-stock list from one reading of the entries, so both show
// the same state. The result is the number under stock, taken from the first pass. The cast needs
// an XmlOut, which WriteBlock passes.
int32_t WriteStock(ReportOut& out, ReportContext& run) {
    const std::vector<StockEntry> entries = Stock().Entries();
    int32_t count = 0;
    for (const StockList list : {StockList::All, StockList::UnderStock}) {
        const StockSection section = StockReport_Write(entries, run.Date, run.Time, list);
        static_cast<XmlOut&>(out).Append(section.Text.View());
        if (list == StockList::All) count = section.UnderStock;
    }
    return count;
}

// The place in the table is the block's number, counted from 1, so reordering renumbers the tags.
// In the last block only the financial report makes the total, though three sections print before
// it.
const Block Blocks[] = {
    {{ItemSection, true}, {CondimentSection}},
    {{PluOfferSection, true}, {RefundSection, true}},
    {{OperatorSection, true}, {WaiterSoldSection}, {WaiterPaymSection}, {WaiterOfferSection}},
    {{DocumentSection, true}, {PaymentSection}, {MealVoucherSection}},
    {{CoverSection, true}, {DiscountSection, true}, {SurchargeSection, true}},
    {{CustomerSection, true}},
    {{WriteStock, true}},
    {{VatSection}, {VatOfferedSection}, {StatisticSection}, {FinancialReport, true}},
};

void WriteHead(XmlOut& xml, const ReportContext& run, uint32_t zNumber) {
    xml.Tag("<HEADREPORT>");
    xml.Tag("<DATE>|@</DATE>", {run.Date});
    xml.Tag("<TIME>|@</TIME>", {run.Time});
    xml.Tag("<POS_ID>|i</POS_ID>", {Setup().PosNumber});
    xml.Tag("<OPERATOR>|@</OPERATOR>", {Waiter_Name(run.Operator)});
    xml.Tag("<ZREPORT>|l</ZREPORT>", {zNumber});
    xml.Tag("<PERIOD>|@</PERIOD>", {Stringx("|t", {Period_Name(run.Period)})});
    xml.Tag("</HEADREPORT>");
}

void WriteBlock(XmlOut& xml, ReportContext& run, int number, const Block& block) {
    xml.Tag("<B|i>\n<STATS>", {number});
    int32_t total = 0;
    for (const Member& member : block) {
        const int32_t sum = member.Print(xml, run);
        if (member.Counts) total += sum;
    }
    // Told by the first member alone, so WriteStock must stay at the front of its block. Its total
    // is a count and takes another number format than the sums of the other blocks.
    const bool isCount = block.front().Print == WriteStock;
    xml.Tag("</STATS>");
    xml.Tag(isCount ? "<TOTAL>|l</TOTAL>" : "<TOTAL>|E</TOTAL>", {total});
    xml.Tag("</B|i>", {number});
}

} // namespace

std::string XmlReport_Text(ReportContext& run, uint32_t zNumber) {
    XmlOut xml;
    xml.Tag("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<REPORTROOT>");
    WriteHead(xml, run, zNumber);
    xml.Tag("<BODYREPORT>");
    int number = 0;
    for (const Block& block : Blocks) WriteBlock(xml, run, ++number, block);
    xml.Tag("</BODYREPORT>\n</REPORTROOT>");
    return xml.Text();
}
