// Items are programmed at a till that is not the server.
#include "till/link/Staff.h"

#include "data/items/Composition.h"
#include "data/items/ItemFields.h"
#include "data/records/Texts.h"
#include "sale/stock/StockControl.h"
#include "setup/items/ItemExtras.h"
#include "setup/items/editor/PluEditScreen.h"
#include "till/SettingsHand.h"
#include "zones/ItemProgrammingZones.h"
#include "zones/MenuCompositionZones.h"

namespace {

constexpr uint16_t Lemonade = 204, OrangeJuice = 205;

void ChangeLemonade(Till& till) {
    till.TouchText("Soft drinks");
    till.TouchText("Limonade");
    till.TouchButton(ItemField::Prices);
    till.Type("275\r");
    till.TouchButton(static_cast<uint16_t>(ItemPage::Stock));
    till.TouchButton(ItemField::StockMode);
    till.TouchText("Lan + Radio");
    till.TouchButton(ItemField::StockQuantity);
    till.Type("12\r");
    till.TouchButton(static_cast<uint16_t>(ItemPage::Notes));
    till.TouchAt({600, 220});
    till.Type("Home made\r");
    till.Type("3017620422003\r");
    till.Answer(true);
    till.TouchButton(ItemButton::Save);
}

void MakeBreakfast(Till& till) {
    till.TouchButton(ItemButton::New);
    till.Type("breakfast\r");
    till.TouchButton(ItemButton::Type);
    till.TouchText("Combo");
    till.TouchButton(ItemButton::Parts);
    ASSERT_EQ(till.Screen(), Screens::ComboComposition);
    till.TouchText("Jus d'orange");
    till.TouchButton(MenuCompositionZones::Add);
    till.TouchButton(MenuCompositionZones::LevelName);
    till.Type("juice\r");
    till.TouchButton(MenuCompositionZones::Save);
}

bool KnowsLemonade() {
    CPluCursor item;
    CNoteCursor note;
    const StockEntry stock = Stock().GetLevel(Lemonade);
    return item.Read(Lemonade) && item.Record.Prices[0] == 275 && note.Read(item.Record.NoteIndex) &&
           PluEdit_FindItemByCode("3017620422003") == Lemonade && stock.Level == 12 && stock.Threshold == 1;
}

bool KnowsBreakfast() {
    CPluCursor combo;
    for (const auto& item : Table<PluRecord>())
        if (Text(item.Record.Description) == "breakfast") combo.Read(item.Number);
    if (combo.Record.Type != PluType::ComboMenu) return false;
    const Composition parts = Composition_Read(combo);
    return parts.Parts() == std::vector<Component>{{OrangeJuice}} && parts.Levels[0].Name == "juice";
}

TEST(TwoTills, ItemsAndTheirStockAreProgrammedAtAClient) {
    LinkedTills shop;
    shop.Client.Do([](Till& till) {
        SettingsHand hand(till);
        hand.LogIn();
        for (const uint16_t screen : {Screens::ItemMenu, Screens::ItemProgramming}) hand.GoTo(screen);
        ChangeLemonade(till);
        MakeBreakfast(till);
    });
    for (TillProcess* till : {&shop.Server, &shop.Client}) {
        till->Until([] { return KnowsLemonade(); });
        till->Until([] { return KnowsBreakfast(); });
    }
    shop.Client.Do([](Till& till) {
        till.Touch(ItemProgrammingZones::Exit);
        SettingsHand hand(till);
        if (till.Screen() == Screens::Start) hand.LogIn();
        for (const uint16_t screen : {Screens::ItemMenu, Screens::StockLevels}) hand.GoTo(screen);
        hand.Open("Limonade");
        hand.Type("Stock Qty", "5");
        hand.Save();
        EXPECT_TRUE(till.Shows("17"));
    });
    shop.Server.Until([] { return Stock().GetLevel(Lemonade).Level == 17; });
}

} // namespace
