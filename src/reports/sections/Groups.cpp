/*
 * Prints two views of the group statistics: the sales made on groups themselves, and the sums of
 * groups by category. A group row has a default counter and a second one, GroupOnly, for sales on
 * the group without an item. GroupSection lists the second but returns both together, while
 * GroupCounterBlock uses the default counter alone. Rows whose group can't be read are left out of
 * both.
 */
#include "data/records/Groups.h"
#include "data/records/Texts.h"
#include "data/system/Dictionary.h"
#include "reports/form/Lines.h"
#include "reports/sections/Blocks.h"
#include "reports/sections/Sections.h"
#include "reports/stats/StatFile.h"

#include <array>

namespace {

constexpr int GroupOnly = 1; // the counter of what was sold on the group itself
constexpr LineText GroupOnlyLine{.Printer = "|-4L x |20a|14E", .Text = "|-4L x |20a|14E"};
constexpr LineText CategoryLine{.Printer = "|19a|-8L|15E",
                                .Text = "|19a|-8L|15E",
                                .FiscalA = "|16a|-6L|10E",
                                .FiscalB = "|20a|-7L |12E",
                                .Xml = "|19a|-8L|11E"};

} // namespace

int32_t GroupSection(ReportOut& out, ReportContext& run) {
    Section section(out, run, ReportTitle::Groups, {"GROUPS"});
    const StatFile groups(run.List.Folder, StatKind::Group);
    int32_t ofItems = 0, ofGroups = 0;
    bool isEmpty = true;
    for (const StatRow& row : groups.Rows(run.Slot())) {
        CGroupCursor group;
        if (!group.Read(row.Key)) continue;
        // Added before the test for zero, so groups without a line of their own still count in the
        // result. Groups with 1000 and 500 in the default counter, and 200 and 0 in GroupOnly,
        // show a total of 200 and return 1700.
        ofItems += row.Amount();
        const int32_t amount = row.Amount(GroupOnly);
        if (amount == 0) continue;
        ofGroups += amount;
        isEmpty = false;
        QuantityLine(out, GroupOnlyLine, row.Quantity(GroupOnly), {row.Quantity(GroupOnly), group.Name, amount});
    }
    if (!isEmpty) {
        out.Rule('_', StrongLine);
        // The strong total on the receipt printer is set within half the columns.
        const int width = out.Is(ReportForm::Printer) ? out.Width() / 2 : out.Width();
        const Stringx total("|t |E", {Dict_Text({Dizionario, "Total "}), ofGroups});
        out.Line(Stringx("|?S", {width, total}).View(), StrongLine);
    }
    // isEmpty tells whether a line was printed, not whether the sum is 0.
    return section.Close(ofItems + ofGroups, isEmpty);
}

void GroupCounterBlock(ReportOut& out, const ReportContext& run) {
    std::array<StatSum, 4> categories{};
    const StatFile groups(run.List.Folder, StatKind::Group);
    CGroupCursor group;
    for (const StatRow& row : groups.Rows(run.Slot())) {
        if (!group.Read(row.Key)) continue;
        StatSum& sum = categories[group.Record.Category];
        sum.Quantity += row.Quantity();
        sum.Amount += row.Amount();
    }
    // Tells whether the rule above the block has been drawn. Fiscal forms draw it at once, even if
    // no category follows.
    bool hasRule = out.IsFiscal();
    if (hasRule) out.Rule('-');
    for (uint16_t i = 0; i < categories.size(); i++) {
        const StatSum& sum = categories[i];
        if (sum.Quantity == 0 && sum.Amount == 0) continue;
        // The exchange returns the old value and sets true, so other forms draw one rule before
        // their first printed category and none if there is no category to print.
        if (!std::exchange(hasRule, true)) out.Rule();
        CategoryRecord category{};
        // Categories count from 0 here and from 1 in the table, so index 0 reads record 1. If the
        // read fails, the sums are still printed, with an empty name.
        const bool isKnown = Table_Read(static_cast<uint16_t>(i + 1), category);
        out.Line(CategoryLine, {isKnown ? Text(category.Name) : Stringx(""), sum.Quantity, sum.Amount});
    }
}
