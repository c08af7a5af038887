/*
 * Turns the stock entries it is given into one of three lists: tagged text for the report file, a
 * slip for a normal printer, or plain lines for a fiscal one. Each of them picks its entries
 * through Listed and puts a line together from ItemNumber and RestOfLine, so the lists differ only
 * in widths, heads and framing. Nothing is kept between calls; the caller's entries are only read,
 * while item names, the dictionary and the setup are looked up as the text is built.
 */
#include "bill/stock/StockReport.h"

#include "core/DateTime.h"
#include "data/items/PluCursor.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "print/documents/FixedLines.h"

namespace {

constexpr TextId Title{Dizionario, "Stock PLU List"};
constexpr TextId Quantity{Dizionario, "Qty"};
constexpr TextId Minimum{Dizionario, "Min."};

Stringx ItemNumber(const StockEntry& entry) { return Stringx("|5I", {entry.Item}); }

// What follows the item's number: its name, what is available, and the minimum at the right edge.
Stringx RestOfLine(const char* form, const StockEntry& entry, int width) {
    // The entry holds only the number, so the name is read from the items for each line.
    CPluCursor item;
    item.Read(entry.Item);
    // The brackets count towards the width: a minimum of 5 becomes "(5)", and at width 33 the
    // padding argument is 30.
    const Stringx minimum("(|l)", {entry.Threshold});
    return Stringx(form, {item.Name, entry.Available, width - minimum.Length(), minimum});
}

// Copies what is to be listed and keeps the caller's order.
std::vector<StockEntry> Listed(std::span<const StockEntry> entries, StockList list) {
    std::vector<StockEntry> listed;
    std::ranges::copy_if(entries, std::back_inserter(listed),
                         [&](const StockEntry& entry) { return list == StockList::All || entry.IsLow(); });
    return listed;
}

Stringx Heads(const char* form) { return Stringx(form, {Dict_Text(Quantity), Dict_Text(Minimum)}); }

// The gap stands on both sides of the till number and decides the width: 10 for the date, 8 for
// the number's part, 8 for the time and twice the gap. So 8 fills 42 columns and 7 fills 40.
Stringx TimeLine(int gap) {
    const DateText now = Date_NowText();
    return Stringx("|t|?BPOS #|2# |?B|t", {now.Date, gap, Setup().PosNumber, gap, now.Time});
}

} // namespace

StockSection StockReport_Write(std::span<const StockEntry> entries, const Stringx& left, const Stringx& right,
                               StockList list) {
    const bool all = list == StockList::All;
    const char* title = all ? "STOCK LIST" : "UNDER STOCK LIST";
    const char* tag = all ? "STOCK_LIST" : "UNDER_STOCK";
    const Stringx rule("|?C\n", {38, '-'});

    StockSection section{Stringx("<|s>\n", {tag}), 0};
    Stringx& text = section.Text;
    // Heads, items and the total go through here; tags are added directly, as they must stay
    // markup.
    const auto escaped = [&](const Stringx& line) { text += Stringx("|@\n", {line}).View(); };
    text += Stringx("|s|@|s\n", {"<TITLE>", title, "</TITLE>"}).View();
    text += "<ROWS>\n";
    text += Stringx("|14a POS #|2#  |14A\n", {left, Setup().PosNumber, right}).View();
    text += rule.View();
    text += Stringx("|t\n", {title}).View();
    text += rule.View();
    escaped(Heads("|29S|9S"));
    for (const StockEntry& entry : Listed(entries, list)) {
        // Counted in both lists, though with UnderStock every listed entry adds one.
        section.UnderStock += entry.IsLow();
        // Four places hold -999 to 9999. Beyond that the quantity gets six and the name gives up
        // two, so the columns after them stay put.
        const bool isLong = entry.Available > 9999 || entry.Available < -999;
        const char* form = isLong ? " |16a|-6L|?_|s" : " |18a|-4L|?_|s";
        escaped(ItemNumber(entry) + RestOfLine(form, entry, 33).View());
    }
    text += Stringx("|38C\n", {'_'}).View();
    escaped(Stringx("|38A", {Stringx("|t |i", {"Qty Total", section.UnderStock})}));
    text += "</ROWS>\n";
    text += Stringx("|s|i|s\n", {"<TOTAL>", section.UnderStock, "</TOTAL>"}).View();
    text += Stringx("</|s>\n", {tag}).View();
    return section;
}

PrintOutcome StockReport_Print(std::span<const StockEntry> entries, const PrinterRecord& printer, StockList list) {
    PaperText paper(printer.Type, PaperText::NarrowPaper);
    paper.Start();
    if (printer.Logo) paper.Logo();
    Print_HeadLines(paper, printer.Header);
    paper.Line(TimeLine(8).View());
    paper.Line("|42J", {Dict_Text(Title)});
    paper.Mode(NormalPrint);
    paper.Rule();
    paper.Line(Heads("|32S|10S").View());
    for (const StockEntry& entry : Listed(entries, list)) {
        // Only the number is printed in reverse; it must be switched off before the rest of the
        // line.
        if (entry.IsLow()) paper.Command(PrinterCommand::Reverse, 1);
        paper.Append(ItemNumber(entry).View());
        if (entry.IsLow()) paper.Command(PrinterCommand::Reverse, 0);
        paper.Line(RestOfLine(" |20a|-6L|?_|s", entry, 37).View());
    }
    if (printer.Footer) paper.Line();
    Print_FootLines(paper, printer.Footer);
    paper.End(5, true);
    return Printer_PrintOrStandIn(printer, paper.Bytes());
}

PrintOutcome StockReport_PrintFiscal(std::span<const StockEntry> entries, const PrinterRecord& printer,
                                     StockList list) {
    std::string text;
    const auto put = [&](const Stringx& line) { text.append(line.View()).append("\r\n"); };
    put(TimeLine(7));
    put(Stringx("|40J", {Dict_Text(Title)}));
    put(Stringx("|40C", {'_'}));
    put(Heads("|30S|10S"));
    for (const StockEntry& entry : Listed(entries, list)) {
        put(ItemNumber(entry) + RestOfLine(" |20s|-6L|?_|s", entry, 35).View());
    }
    put(Stringx("|40C", {'_'}));
    return Printer_Print(printer, text);
}
