#include "gui/TestScreen.h"

#include "gui/lists/GridPager.h"
#include "gui/screen/EventRecord.h"

namespace {

class Grid : public TestScreen {
protected:
    Grid() : List(3) {
        List.AddColumn("Item", CellType::Text);
        List.AddColumn("", CellType::Number);
        List.AddColumn("Price", CellType::Amount);
        List.VisibleRows = 8;
        List.SetBackColour(0x22427B);
        List.SetTextColour(0xCCDEFF);
        List.SelectedBack = 0xDDBD84;
        List.SelectedInk = 0x332100;
    }
    void Fill(int count) {
        for (int i = 0; i < count; i++) List.SetRow(9999, {Stringx("Item |i", {i}), i, i * 100});
    }
    bool IsShown(std::string_view text) { return std::ranges::count(Texts(), text) > 0; }
    std::string Names() {
        std::string names;
        for (const GridxRow& row : List.Rows) names += row.Cells[0].Text.View().back();
        return names;
    }
    Gridx List;
};

TEST_F(Grid, ATouchSelectsTheRowBelow) {
    Fill(3);
    List.Create({100, 50});
    List.Draw();
    EventRecord event;
    Touch(150, 50 + 22 + 5);
    ASSERT_TRUE(Event_Poll(event));
    EXPECT_EQ(event.Code, 215);
    EXPECT_EQ(event.Arg, 1);
    EXPECT_EQ(List.SelectRow(), 1);
    List.Draw();
    EXPECT_EQ(At(203, 50 + 23), 0xDDBD84u);
    EXPECT_EQ(At(203, 51), 0x22427Bu);
    Touch(150, 50 + 4 * 22 + 5);
    EXPECT_FALSE(Event_Poll(event)) << "there is no fifth row";
}

TEST_F(Grid, Pages) {
    List.Create({100, 50});
    EXPECT_TRUE(List.Draw());
    EXPECT_TRUE(Texts().empty());
    Fill(20);
    const std::pair<uint16_t, uint16_t> tops[] = {
        {Gridx::LastFullPage, 12}, {Gridx::LastPage, 16}, {Gridx::SameTop, 16}, {3, 3}};
    for (const auto& [wanted, top] : tops) {
        EXPECT_TRUE(List.Draw(true, wanted));
        EXPECT_EQ(List.TopRow(), top);
    }
    EXPECT_FALSE(List.Draw(true, Gridx::PageOfSelected));
    List.SelectRow(9);
    EXPECT_TRUE(List.Draw(true, Gridx::PageOfSelected));
    EXPECT_EQ(List.TopRow(), 8);
    EXPECT_FALSE(List.PageDown());
    EXPECT_EQ(List.TopRow(), 12) << "the last page is a full one";
    EXPECT_TRUE(IsShown("Item 19"));
    EXPECT_TRUE(List.PageUp());
    EXPECT_FALSE(List.PageUp());
    EXPECT_FALSE(List.PageUp());
    EXPECT_TRUE(IsShown("Item 0"));
    EXPECT_FALSE(IsShown("Item 19"));
}

TEST_F(Grid, PageButtonsHideAtTheEnds) {
    List.Create({100, 50});
    Fill(10);
    List.Draw();
    CButton up({.Value = 1, .Box = {700, 0, 760, 40}}), down({.Value = 2, .Box = {700, 100, 760, 140}});
    GridPager pager(List, up, down);
    pager.Filled();
    EXPECT_FALSE(up.IsVisible());
    EventRecord event;
    Touch(720, 120);
    ASSERT_TRUE(Event_Poll(event));
    EXPECT_TRUE(pager.On(event));
    EXPECT_EQ(List.TopRow(), 2);
    EXPECT_TRUE(up.IsVisible());
    EXPECT_FALSE(down.IsVisible());
    event.KeyId = 9;
    EXPECT_FALSE(pager.On(event));
}

TEST_F(Grid, CellsOfEachKind) {
    Gridx grid(4);
    for (const CellType type : {CellType::Number, CellType::Amount, CellType::Picture, CellType::Check})
        ASSERT_TRUE(grid.AddColumn("", type));
    EXPECT_FALSE(grid.AddColumn("", CellType::Text));
    const auto texts = [](const GridxRow& row) {
        std::string all;
        for (const GridxCell& cell : row.Cells)
            all += std::string(cell.Text.View()) + "|" + std::to_string(static_cast<int>(cell.Value)) + " ";
        return all;
    };
    EXPECT_EQ(texts(grid.SetRow(0, {-5, 1250, 3, 1})), "-5|-5 12,50|1250 |2 |1 ");
    EXPECT_EQ(texts(grid.SetRow(0, {-1, -1, 0, 0})), "|-1 |-1 |-1 |0 ");
    EXPECT_EQ(texts(grid.SetRow(0, {"text"})), "0|0 |-1 |-1 |0 ") << "a text where a number belongs is none";
    EXPECT_EQ(grid.Rows.size(), 1u);
}

TEST_F(Grid, Selection) {
    Fill(5);
    EXPECT_EQ(List.SelectRow(1), 1);
    EXPECT_EQ(List.SelectRow(3), 3);
    EXPECT_EQ(List.Selected(), std::vector<uint16_t>{3});
    EXPECT_EQ(List.SelectRow(3), Gridx::NoRow);
    EXPECT_EQ(List.ToggleLastSelected(), Gridx::NoRow);
    List.KeepsSelection = true;
    List.SelectRow(2);
    EXPECT_EQ(List.SelectRow(2), 2);
    EXPECT_EQ(List.SelectRow(99), Gridx::NoRow);

    List.MultipleSelection = true;
    List.SelectRow(4);
    List.SelectRow(0);
    EXPECT_EQ(List.Selected(), (std::vector<uint16_t>{2, 4, 0})) << "in the order of the touches";
    EXPECT_EQ(List.ToggleLastSelected(), 0);
    EXPECT_TRUE(List.GoToFirstSelected());
    List.RemoveCurrentRow();
    EXPECT_EQ(List.Selected(), std::vector<uint16_t>{3}) << "a removed row isn't selected any more";
    EXPECT_EQ(Names(), "0134");
    List.SelectRow(0);
    List.DeleteSelected();
    EXPECT_EQ(Names(), "13");
}

TEST_F(Grid, Order) {
    const int prices[] = {500, -100, 300, 500, 200};
    for (int i = 0; i < 5; i++) List.InsertRowSorted(2, {Stringx("|i", {i}), 0, prices[i]});
    EXPECT_EQ(Names(), "14203");
    List.SortByColumn(0, false);
    EXPECT_EQ(Names(), "43210");
    List.SortByColumn(2, true);
    EXPECT_EQ(Names(), "42301") << "equal ones keep their order";
}

} // namespace
