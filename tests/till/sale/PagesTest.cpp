/*
 * Draws keypad pages of a running till one after the other and checks, by the texts on the screen
 * and the keys left in one shared page record, that each request leads to the page it names.
 */
#include "till/Till.h"

#include "data/items/PluCursor.h"
#include "data/keys/KeyPages.h"
#include "gui/keys/KeypadPage.h"

namespace {

TEST(KeyPages, OfTheDemoShopShowItsGroupsItemsAndTables) {
    TillFolder().Run([](Till& till) {
        KeypadLayoutRecord page;
        const auto show = [&](uint32_t request) {
            till.Do([&] { EXPECT_EQ(Keypad_DrawLayout(page, request), PageDrawn::Yes); });
        };
        show(KeyPage::Default);
        for (const char* text : {"Wines", "Desserts", "Noisette"}) EXPECT_TRUE(till.Shows(text)) << text;
        // The item is renamed between two draws, so the next page has to read it anew and may not
        // repeat the text drawn before.
        till.Do([] {
            CPluCursor item;
            item.Read(103);
            item.SetDescription("Macchiato");
            EXPECT_TRUE(item.Write());
        });
        show(KeyPage::Last);
        EXPECT_TRUE(till.Shows("Macchiato"));
        EXPECT_FALSE(till.Shows("Noisette"));
        show(KeyPage::CurrentRoom);
        EXPECT_FALSE(till.Shows("Macchiato"));
        // A key that leads to a room has the page in its low value and the room in the top byte of
        // Value.
        const auto terrace = std::ranges::find_if(page.Own(), [](const KeypadKey& key) {
            return key.On && key.LowValue() == KeyPage::Room && key.Value >> 24 == 1;
        });
        ASSERT_NE(terrace, page.Own().end());
        show(terrace->Value);
        EXPECT_EQ(page.GroupNo, 1);
        EXPECT_TRUE(std::ranges::any_of(page.Own(), [](const KeypadKey& key) { return key.Kind == Command::Track; }));
    });
}

} // namespace
