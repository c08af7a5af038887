/*
 * Presses keys on a sales desk that has a display, and checks which bill rows the three lines of
 * the list show and which row a touched line stands for.
 */
#include "sale/screen/SaleDesk.h"

#include "gui/draw/Display.h"
#include "gui/draw/FontSet.h"
#include "sale/screen/OrderView.h"

namespace {

class OrderList : public SaleDesk {
protected:
    OrderList() {
        Fonts_CreateAll(0);
        App.StartDisplay(1024, 768, nullptr);
        Page.VisibleRows = 3;
        Page.RowHeight = 28;
        SaleView().Place(Page);
    }
    ~OrderList() override {
        SaleView().Hide();
        App.StopDisplay();
    }

    std::vector<std::string> Lines() const {
        std::vector<std::string> texts;
        for (const GridxRow& line : SaleView().List.Rows) texts.emplace_back(line.Cells[3].Text.View());
        return texts;
    }
};

TEST_F(OrderList, ATouchFindsItsRowBehindHiddenOnes) {
    for (const uint16_t item : {Coffee, Soup, Steak}) Press(Command::Item, item);
    Bill.Row[1].Type = RowType::Document; // shows no line
    OrderView_Refresh(TheSale);
    EXPECT_EQ(Lines(), (std::vector<std::string>{"Coffee", "Steak"}));
    Event.Arg = 1; // the second line
    Press(Command::RowTouched);
    EXPECT_FALSE(Bill.Row[1].Marked);
    EXPECT_TRUE(Bill.Row[2].Marked);
    Event.Arg = 2;
    EXPECT_EQ(Press(Command::RowTouched), CommandResult::Refused);
}

TEST_F(OrderList, TheNewestRowsAreInSight) {
    for (int i = 0; i < 5; ++i) Press(Command::Item, Coffee);
    EXPECT_EQ(SaleView().RowAt(0), 2);
    EXPECT_EQ(SaleView().RowAt(2), 4);
    EXPECT_EQ(SaleView().RowAt(3), -1);
}

} // namespace
