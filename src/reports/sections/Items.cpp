/*
 * Prints the item report as a tree of groups, departments, items and modifiers. The constructor
 * loads the details, and Print then walks through the group statistics and looks up the details of
 * each group. The report's sum is built from group amounts, while items only explain them; what
 * they leave unexplained is printed as a difference at the end of the group. Sum and Aggregate
 * grow during Print, so an ItemList serves for one run of it, and ItemSection makes a new one for
 * each call.
 */
#include "data/items/DeptCursor.h"
#include "data/records/Groups.h"
#include "data/records/Modifiers.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "reports/form/Lines.h"
#include "reports/sections/DepartmentTree.h"
#include "reports/sections/Sections.h"
#include "reports/stats/ItemModifiers.h"

#include <algorithm>

namespace {

constexpr LineText GroupLine{.Printer = "|-7L x |20a|11E",
                             .Text = "|-7L x |21a|11E",
                             .FiscalA = "|-4L x |16a|9E",
                             .FiscalB = "|-6L x |21a|10E",
                             .Xml = "|-7L x |19a|9E",
                             .Style = {DoubleHeight | Emphasised, FiscalStyle::Title, FiscalStyle::Name}};
constexpr LineText DepartmentLine{.Printer = "|4_|-7L x |20a|32_|9E",
                                  .Text = "|4_|-7L x |19a|9E",
                                  .FiscalA = "   |-4L |15a|9E",
                                  .FiscalB = "|4B|-6L |19a|10E",
                                  .Xml = "|4_|-7L x |20a|29_|9E",
                                  .Style = {Emphasised, FiscalStyle::Name, FiscalStyle::Line}};
constexpr LineText ItemLine{.Printer = "|6_|-7L x |20a|32_|9E",
                            .Text = "|6_|-7L x |21a|33_|9E",
                            .FiscalA = "|5B|-4L |15a|7E",
                            .FiscalB = "|9B|-4L |17a|9E",
                            .Xml = "|9_|-7L x |20a|28_|10E"};
// Differs from ItemLine only in the printer's layout and style, so a change to the other layouts
// there applies here too.
constexpr LineText SmallItemLine{.Printer = "|9_|-7L x |20a|46_|9E",
                                 .Text = ItemLine.Text,
                                 .FiscalA = ItemLine.FiscalA,
                                 .FiscalB = ItemLine.FiscalB,
                                 .Xml = ItemLine.Xml,
                                 .Style = {SmallPrint}};
constexpr LineText ModifierLine{.Printer = "|17B|-9L |19a|9E",
                                .Text = "|14B|-7L |11a|9E",
                                .FiscalB = "|12B|-7L |11a|9E",
                                .Xml = "|17B|-9L |19a|9E"};
constexpr LineText DifferenceLine{.Printer = "|6_|25a |9E",
                                  .Text = "|8_|24a|10E",
                                  .FiscalA = "|8B|15a|9E",
                                  .FiscalB = "|10B|21a|9E",
                                  .Xml = "  |26a |9E"};
constexpr LineText DiscountLine{
    .Printer = "|30a |11E", .Text = "|30a |11E", .FiscalA = "|20a |11E", .FiscalB = "|28a |11E", .Xml = "|27a |9E"};
// Has no layout for FiscalA and Xml, because PrintAggregate returns early for both.
constexpr LineText AggregateLine{.Printer = "|32a |9E",
                                 .Text = "|32a |9E",
                                 .FiscalB = "|30a |9E",
                                 .Style = {DoubleHeight, FiscalStyle::Line, FiscalStyle::Title}};

const Stringx CondimentText() { return Dict_Text({Diz_Condimenti, "CONDIMENTS     "}); }
const Stringx DiscountText() { return Dict_Text({Diz_ScontiMagg, "DISCOUNT/Surcharge"}); }

class ItemList {
public:
    ItemList(ReportOut& out, ReportContext& run)
        : Out(out), Run(run), Items(run.List.Folder, StatKind::Item), Tree(DepartmentTree_Of(Items, run.Slot())),
          DepartmentCounts(Departments_ByGroup()), Modifiers(ItemModifiers_Read(run.List.Folder)) {}

    int32_t Print() {
        Section section(Out, Run, Out.Is(ReportForm::FiscalB) ? ReportTitle::Groups : ReportTitle::Items,
                        {"PLU", "Generic PLU", '-', false});
        const StatFile groups(Run.List.Folder, StatKind::Group);
        bool isEmpty = true;
        for (const StatRow& row : groups.Rows(Run.Slot())) {
            CGroupCursor group;
            // A group that can't be read adds nothing to Sum or Aggregate.
            if (!group.Read(row.Key)) continue;
            if (group.Record.AggregateReport) Aggregate += row.Amount();
            PrintGroup(group, row.Sum());
            isEmpty = false;
        }
        // This row lies behind those of the groups and holds what was booked on none of them.
        int32_t discounts = groups.Row(Stat_Entries(StatKind::Group) + 1, Run.Slot()).Amount();
        if (const auto ofNone = Tree.find(0); ofNone != Tree.end()) { // a sheet can bring items without a group
            StatSum sold;
            for (const auto& [number, department] : ofNone->second) sold.Add(department.Sum);
            // PrintGroup searches the tree by the cursor's number, so this relies on a fresh
            // cursor having number 0.
            PrintGroup({}, sold);
            // PrintGroup has just added these sales to Sum, so they are taken out here to keep the
            // total unchanged. With -200 in the row and 500 sold without a group, discounts
            // becomes -700, and 500 - 700 is again -200.
            discounts -= sold.Amount;
            isEmpty = false;
        }
        if (discounts != 0) Out.Line(DiscountLine, {DiscountText(), discounts});
        Sum += discounts;
        // Closed before the aggregate is printed, so that block stands below the section.
        section.Close(Sum, isEmpty);
        if (Aggregate != 0) PrintAggregate();
        return Sum;
    }

private:
    void PrintGroup(const CGroupCursor& group, const StatSum& sold) {
        Sum += sold.Amount;
        if (Out.Is(ReportForm::Printer)) Out.Line(std::string(41, '_'));
        if (Out.Is(ReportForm::Xml)) Out.Rule('-');
        QuantityLine(Out, GroupLine, sold.Quantity, {sold.Quantity, group.Name, sold.Amount});
        // Without item statistics the report is a plain list of groups. Leaving here also skips
        // EndGroup, which would otherwise show the full amount of each group as a difference.
        if (Tree.empty()) return;

        int32_t ofDepartments = 0;
        const auto found = Tree.find(group.Number);
        if (found != Tree.end()) {
            for (const auto& [number, department] : found->second) {
                // The department's name is printed only if the group has more than one; otherwise
                // the items stand directly below the group.
                PrintDepartment(department, DepartmentCounts[group.Number] > 1);
                ofDepartments += department.Sum.Amount;
            }
        }
        // A group that sold 10000 with departments of 9200 leaves 800. For a group that isn't in
        // the tree, the whole amount is left.
        EndGroup(sold.Amount - ofDepartments);
    }

    void PrintDepartment(const DepartmentNode& node, bool hasName) {
        // Dense spacing stays on through the items and modifiers until EndGroup sets it back.
        Out.Command(PrinterCommand::Spacing, DenseLines);
        CDeptCursor department;
        if (hasName) {
            department.Read(node.Department);
            QuantityLine(Out, DepartmentLine, node.Sum.Quantity, {node.Sum.Quantity, department.Name, node.Sum.Amount});
        }
        for (const StatRow& row : node.Items) {
            CPluCursor item;
            item.Read(row.Key);
            QuantityLine(Out, Setup().ReportBigPlu ? ItemLine : SmallItemLine, row.Quantity(),
                         {row.Quantity(), item.Name, row.Amount()});
            // Only items marked for it list their modifiers.
            if (item.Record.OnReporting) PrintModifiers(row.Key);
        }
    }

    void PrintModifiers(uint16_t item) {
        // A binary search, so Modifiers has to be sorted by item. The unary plus makes the
        // projection return a plain value instead of the field itself.
        const auto ofItem = std::ranges::equal_range(Modifiers, item, {}, [](const auto& stat) { return +stat.Item; });
        // A copy, because the constant can't be changed and the print size has to follow the same
        // setting as the item lines.
        LineText line = ModifierLine;
        line.Style.Mode = Setup().ReportBigPlu ? NormalPrint : SmallPrint;
        for (const ItemModifierStat& stat : ofItem) {
            const int32_t quantity = stat.Sold.Quantity[Run.Slot()];
            // Modifiers not sold in this period are skipped; each record holds the values of
            // several periods, selected by the slot.
            if (quantity == 0) continue;
            CModifierCursor modifier;
            modifier.Read(stat.Modifier);
            Out.Line(line, {quantity, modifier.Name, +stat.Sold.Amount[Run.Slot()]});
        }
    }

    // What the items don't explain came from condiments and discounts.
    void EndGroup(int32_t difference) {
        // Fiscal forms name only the condiments, the others both sources.
        const Stringx text = Out.IsFiscal() ? CondimentText() : Stringx("|t/|t", {CondimentText(), DiscountText()});
        if (difference != 0) Out.Line(DifferenceLine, {text, difference});
        Out.Command(PrinterCommand::Spacing, NormalLines);
        if (Out.Is(ReportForm::FiscalA)) Out.Line(Stringx("|7_|25C", {'_'}).View());
        if (Out.Is(ReportForm::FiscalB)) Out.Line(Stringx("|10_|30C", {'_'}).View());
    }

    void PrintAggregate() {
        if (Out.Is(ReportForm::FiscalA) || Out.Is(ReportForm::Xml)) return;
        Out.Rule('-');
        Out.Line(AggregateLine, {Dict_Text({Dizionario, "Aggregate Report"}), Aggregate});
        Out.Rule('-');
        if (Out.Is(ReportForm::FiscalB)) Out.Line(" ");
        if (!Out.Is(ReportForm::Printer)) Out.Line(Out.IsFiscal() ? " " : "");
        Out.Command(PrinterCommand::Feed, 3);
    }

    ReportOut& Out;
    ReportContext& Run;
    // Has to be declared before Tree, whose initialiser reads it. Members are initialised in the
    // order of their declaration, whatever the order in the constructor.
    const StatFile Items;
    const DepartmentTree Tree;
    // Not const, since it is read with operator[], which adds a 0 for a missing group. As 0 is not
    // above 1, such a group prints no department names.
    std::map<uint16_t, int> DepartmentCounts;
    const std::vector<ItemModifierStat> Modifiers;
    int32_t Sum = 0, Aggregate = 0;
};

} // namespace

int32_t ItemSection(ReportOut& out, ReportContext& run) { return ItemList(out, run).Print(); }
