#include "Shop.h"

#include "data/records/Groups.h"
#include "gui/widgets/Gridx.h"

#include <gtest/gtest.h>

namespace {

std::string Cells(const Gridx& grid, size_t column) {
    std::string texts;
    for (const GridxRow& row : grid.Rows) texts += std::string(row.Cells[column].Text.View()) + ' ';
    return texts;
}

TEST(GridTable, ShowsRecordsThroughFilters) {
    Shop shop;
    for (const int n : {2, 3, 5})
        shop.Put<GroupRecord>(n, "Group" + std::to_string(n), [&](GroupRecord& group) { group.MaxPrice = n * 100; });
    Gridx grid(3);
    grid.AddColumn("No.", CellType::Record);
    grid.AddColumn("Name", CellType::Text, {sizeof(GroupRecord::Name), offsetof(GroupRecord, Name)});
    grid.AddColumn("Price", CellType::Amount, {4, offsetof(GroupRecord, MaxPrice)});
    grid.TableId = GroupPair;
    const auto wanted = [](std::string_view text, uint32_t value) {
        return text.empty() ? value > 200 : text.starts_with("Group");
    };

    grid.LoadFromTable(false, std::vector<GridxFilter>{nullptr, wanted, wanted});
    EXPECT_EQ(Cells(grid, 0), "3 5 ");
    EXPECT_EQ(Cells(grid, 1), "Group3 Group5 ");
    EXPECT_EQ(Cells(grid, 2), "3,00 5,00 ");
    EXPECT_EQ(grid.Rows[1].Number, 5);

    grid.Clear();
    grid.TableId = 200;
    grid.LoadFromTable(true);
    EXPECT_TRUE(grid.Rows.empty());
}

} // namespace
