// What each waiter sold, offered and voided, and why he voided it.
#include "data/items/DeptCursor.h"
#include "data/records/Groups.h"
#include "data/system/Dictionary.h"
#include "reports/form/Lines.h"
#include "reports/sections/DepartmentTree.h"
#include "reports/sections/Sections.h"
#include "reports/sections/waiters/OpenBillSums.h"
#include "reports/sections/waiters/WaiterCounters.h"

namespace {

constexpr LineText GroupLine{
    .Printer = "|-7L x |31a", .Text = "|-4L x |34a", .FiscalB = "|-4L x |33a", .Xml = "|-4L x |31a", .Style = BoldLine};
constexpr LineText DepartmentLine{.Printer = "|4_|-7L x |17a|32_|9E",
                                  .Text = "|4_|-4L x |20a|32_|9E",
                                  .FiscalB = "|4B|-4L x |20a|31_|9E",
                                  .Xml = "|4_|-4L x |20a|29_|9E"};
constexpr LineText ItemLine{.Printer = "|12_|-4L x |20a|46_|9E",
                            .Text = "|12_|-4L x |20a|32_|9E",
                            .FiscalB = "|6B|-4L x |20a|31_|9E",
                            .Xml = "|12_|-4L x |20a|29_|9E",
                            .Style = SmallLine};

// Behind a rule that begins at the indent.
void PrintGroupAmount(ReportOut& out, int32_t amount) {
    const bool isXml = out.Is(ReportForm::Xml);
    const int indent = isXml ? 14 : out.IsFiscal() ? 6 : 2, end = isXml || out.IsFiscal() ? out.Width() : 21;
    // The amount is made into text first, as its length decides how long the rule is. With indent
    // 2, end 21 and an amount of 5 characters the rule takes 14, and 2 + 14 + 5 = 21. An amount
    // that is too long still gets a rule of 1.
    const Stringx money = Money_Text(amount);
    out.Line(Stringx("|?B|?C|s", {indent, std::max(end - indent - money.Length(), 1), '_', money}).View(), WideLine);
}

// Prints one group with its items and returns its amount. The departments are gone through twice,
// because the heading already carries the quantity of the whole group.
int32_t PrintGroup(ReportOut& out, uint16_t number, const DepartmentsByNumber& departments, bool namesDepartments) {
    StatSum sum;
    for (const auto& [code, node] : departments) sum.Add(node.Sum);
    CGroupCursor group;
    group.Read(number);
    out.Command(PrinterCommand::Spacing, NormalLines);
    QuantityLine(out, GroupLine, sum.Quantity, {sum.Quantity, group.Name});
    // Items are set closer together than headings. The spacing is put back after the loop, or the
    // amount and whatever follows would be printed dense too.
    out.Command(PrinterCommand::Spacing, DenseLines);
    for (const auto& [code, node] : departments) {
        // Without department lines the items follow the group directly, but the sums are the same.
        if (namesDepartments) {
            CDeptCursor department;
            department.Read(node.Department);
            QuantityLine(out, DepartmentLine, node.Sum.Quantity, {node.Sum.Quantity, department.Name, node.Sum.Amount});
        }
        for (const StatRow& row : node.Items) {
            CPluCursor item;
            item.Read(row.Key);
            QuantityLine(out, ItemLine, row.Quantity(), {row.Quantity(), item.Name, row.Amount()});
        }
    }
    out.Command(PrinterCommand::Spacing, NormalLines);
    PrintGroupAmount(out, sum.Amount);
    return sum.Amount;
}

void PrintWaiterTotal(ReportOut& out, int32_t sum) {
    out.Rule();
    if (out.Is(ReportForm::Xml)) return out.Line(AtRight(Total_Text(sum), out.Width()));
    // Double width again: 21 characters fill the line, except on fiscal printers, which use their
    // own width.
    out.Line(AtRight(Money_Text(sum), out.IsFiscal() ? out.Width() : 21), WideLine);
}

// The common body of the three item sections, which differ in the kind of file, title and tag. It
// goes from waiter to group, department and item, and adds the group amounts up to the waiter's
// sum and the total.
int32_t ListItems(ReportOut& out, ReportContext& run, StatKind kind, ReportTitle title, const char* tag) {
    Section section(out, run, title, {.Tag = tag, .TellsEmpty = false, .Order = XmlFrame::PeriodFirst});
    std::map<uint16_t, int> departmentCounts = Departments_ByGroup();
    int32_t total = 0;
    bool isEmpty = true;
    for (const auto& [waiter, file] : WaiterFiles_WithOpenBills(run.List, kind)) {
        const DepartmentTree tree = DepartmentTree_Of(file, run.Slot(), DrinkCards::Listed);
        // A waiter with no items in this period gets no heading, and if all are like that the
        // section is closed as empty.
        if (tree.empty()) continue;
        RuledTitle(out, Stringx("|4# |t", {waiter, Waiter_Name(waiter)}), '_', {DoubleHeight | Emphasised});
        int32_t sum = 0;
        for (const auto& [group, departments] : tree)
            sum += PrintGroup(out, group, departments, departmentCounts[group] > 1);
        PrintWaiterTotal(out, sum);
        total += sum;
        isEmpty = false;
    }
    return section.Close(total, isEmpty);
}

} // namespace

int32_t WaiterSoldSection(ReportOut& out, ReportContext& run) {
    return ListItems(out, run, StatKind::WaiterSold, ReportTitle::WaiterSold, "WAITER_SOLD");
}

int32_t WaiterOfferSection(ReportOut& out, ReportContext& run) {
    return ListItems(out, run, StatKind::WaiterOffered, ReportTitle::WaiterOffered, "WAITER_OFFERT");
}

int32_t WaiterVoidSection(ReportOut& out, ReportContext& run) {
    return ListItems(out, run, StatKind::WaiterVoided, ReportTitle::WaiterVoided, nullptr);
}

// Lists the void reasons of each waiter with quantity and amount. Unlike the block in the
// operators section it goes on to the last counter, so voids without a declared reason are part of
// its sums.
int32_t WaiterVoidCauseSection(ReportOut& out, ReportContext& run) {
    Section section(out, run, ReportTitle::WaiterVoidCauses, {});
    StatFile file(run.List.Folder, StatKind::WaiterVoids);
    // Voids on bills that are still open are added before the rows are read, or they would be
    // missing from this report.
    file.Add(OpenBills_Count(run.List));
    int32_t total = 0;
    for (const StatRow& row : file.Rows(run.Slot())) {
        out.Line(Stringx("|3# |t", {row.Key, Waiter_Name(row.Key)}).View());
        int32_t sum = 0;
        for (int reason = 1; reason <= StatReasons; reason++) {
            const StatSum voided = row.Sum(reason - 1);
            // Either value is enough for a line: a void of 2 pieces worth 0 is still shown.
            if (voided.Quantity == 0 && voided.Amount == 0) continue;
            // The last number has no text record of its own and gets a fixed word. A reason
            // without a record keeps its line, with an empty text.
            const Stringx text = reason == StatReasons ? Word("Undeclared") : Reason_Text(reason).value_or("");
            out.Line(Stringx("|2I) |26a |22_|-7L|34_|8E", {reason, text, voided.Quantity, voided.Amount}).View());
            sum += voided.Amount;
        }
        out.Line(Stringx("|24B|19C", {'_'}).View());
        out.Line(Stringx("|34_|8E", {sum}).View());
        total += sum;
    }
    return section.Close(total, total == 0);
}
