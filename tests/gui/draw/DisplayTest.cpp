/*
 * Draws on a small display of 320 by 200 and checks the outcome in two ways: by the texts that the
 * display has noted with their boxes, and by single pixels. The fixture starts the display before
 * each test and afterwards resets the viewport, the origin and the noting of texts, which are
 * shared by the whole program. Most tests draw on layer 0, the one a viewer is told about.
 */
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "gui/widgets/TextField.h"
#include "gui/widgets/TextPager.h"

#include "TestRoot.h"
#include "core/file/File.h"

#include <gtest/gtest.h>

namespace {

class Display : public testing::Test {
protected:
    void SetUp() override {
        TextMap::Wanted = true;
        ASSERT_TRUE(App.StartDisplay(320, 200, nullptr));
    }
    void TearDown() override {
        App.SetViewport({0, 0});
        App.StopDisplay();
        // One test moves the origin, and the next would draw in the wrong place.
        Origin = {};
        TextMap::Wanted = false;
    }
    static std::vector<std::string> Read(int layer = 0) {
        std::vector<std::string> texts;
        for (const ShownText& text : App.TextsOn(layer)) texts.push_back(text.Text);
        return texts;
    }
    static Colour At(Point at) {
        // An area of one pixel, as both corners belong to it.
        const auto pixel = App.SaveArea(0, {at.X, at.Y, at.X, at.Y});
        return pixel->At({0, 0});
    }
};
using Texts = std::vector<std::string>;

TEST_F(Display, TellsWhichTextsAPersonReads) {
    const TextStyle style{13, 0xFFFFFF};
    Screen_DrawText(10, 10, "Coffee", style);
    Screen_DrawText(10, 40, "Tea", style);
    EXPECT_EQ(Read(), (Texts{"Coffee", "Tea"}));
    const auto saved = App.SaveArea(0, {0, 0, 199, 99});
    // Covers everything from row 30 down, and with it Tea at 40. A text that is painted over no
    // longer counts as shown.
    App.FillRect(0, {0, 30, 199, 99}, 0);
    EXPECT_EQ(Read(), Texts{"Coffee"});
    App.RestoreArea(*saved, WholeArea, 0, {100, 100});
    EXPECT_EQ(Read(), (Texts{"Coffee", "Coffee", "Tea"}));
    // The copy carries its texts along: Coffee stood at 10 and the area is put back at 100, so it
    // begins at 110.
    EXPECT_EQ(App.TextsOn(0)[2].Box.X0, 110);
    App.Blit(0, {0, 0, 99, 30}, 1, {0, 0});
    EXPECT_EQ(Read(1), Texts{"Coffee"});
}

TEST_F(Display, AlignsTextFromTheLayoutsCorner) {
    Origin = {50, 20, 200, 100};
    // Right-aligned in 100 pixels from 10, the text ends at 10 + 100 - 1 = 109, and the origin's
    // 50 makes that 159. With From::Corner the origin is left out.
    Screen_DrawText(10, 0, "12,50", {13, 0xFFFFFF, NoColour, 'R'}, 100);
    Screen_DrawText(10, 0, "12,50", {13, 0xFFFFFF, NoColour, 'R'}, 100, From::Corner);
    const auto texts = App.TextsOn(0);
    ASSERT_EQ(texts.size(), 2u);
    EXPECT_EQ(texts[0].Box.X1, 50 + 10 + 100 - 1);
    EXPECT_EQ(texts[0].Box.Y0, 20);
    EXPECT_EQ(texts[1].Box.X1, 10 + 100 - 1);
}

TEST_F(Display, MakesTextSmallerBeforeItLosesFigures) {
    const std::pair<std::string, bool> cases[] = {{"Remise fidélité 10,00", true}, {"Remise fidélité clients", false}};
    for (const auto& [text, isWhole] : cases) {
        const TextStyle style{13, 0xFFFFFF, NoColour, 'R'};
        // Four fifths of the width that the text needs, so it can't fit in its normal size. The
        // text with an amount must still be shown whole, while the one without may lose letters.
        // Both ways of drawing are tried.
        const Rect box{10, 40, 10 + Font(13).Width(text) * 4 / 5, 60};
        App.FillRect(0, WholeArea, 0);
        Screen_DrawText(box.X0, 10, text, style, box.Width(), From::Corner);
        DrawInBox(0, box, text, style, Breaks::Never);
        for (const ShownText& shown : App.TextsOn(0)) {
            EXPECT_EQ(shown.Text == text, isWhole) << shown.Text;
            EXPECT_TRUE(shown.Box.X0 >= box.X0 && shown.Box.X1 <= box.X1) << shown.Text;
        }
    }
}

TEST_F(Display, MovesThePictureOnALargerPanel) {
    App.SetViewport({92, 66});
    App.FillRect(0, {0, 0, 9, 9}, 0xABCDEF);
    // Set back so that At reads the panel's own coordinates. The square from 0 to 9 must then lie
    // from 92 to 101 and from 66 to 75, with nothing beside it.
    App.SetViewport({0, 0});
    EXPECT_EQ(At({92, 66}), 0xABCDEFu);
    EXPECT_EQ(At({101, 75}), 0xABCDEFu);
    EXPECT_EQ(At({91, 66}), 0u);
    EXPECT_EQ(At({102, 75}), 0u);
}

// Keeps the areas it is told of until Next takes them, oldest first. The lock lets Changed come
// from another thread than the test's.
struct Viewer : ScreenViewer {
    std::mutex Guard;
    std::condition_variable Seen;
    std::vector<Rect> Areas;
    void Changed(const Surface&, Rect area) override {
        const std::lock_guard held(Guard);
        Areas.push_back(area);
        Seen.notify_all();
    }
    Rect Next() {
        std::unique_lock held(Guard);
        // Waits until there is an area, and goes on at once if one came before the call.
        Seen.wait(held, [this] { return !Areas.empty(); });
        const Rect area = Areas.front();
        Areas.erase(Areas.begin());
        return area;
    }
};

TEST_F(Display, ShowsAllAtOnceAfterItWasHeld) {
    Viewer viewer;
    App.Watch(&viewer);
    App.FillRect(0, {5, 6, 7, 8}, 1);
    EXPECT_EQ(viewer.Next(), (Rect{5, 6, 7, 8}));
    App.Hold(true);
    // Holding twice needs only one release, so the calls aren't counted.
    App.Hold(true);
    App.FillRect(0, {10, 10, 20, 20}, 1);
    App.FillRect(1, {0, 0, 99, 99}, 1); // a layer is never shown
    App.FillRect(0, {100, 50, 110, 60}, 1);
    App.Hold(false);
    // The two areas come as one rectangle around both: from 10,10 of the first to 110,60 of the
    // second.
    EXPECT_EQ(viewer.Next(), (Rect{10, 10, 110, 60}));
    // The viewer must be taken off before it goes out of scope. Only then is Areas read without
    // the lock.
    App.Watch(nullptr);
    EXPECT_TRUE(viewer.Areas.empty());
}

TEST_F(Display, RefusesWhatIsNotThere) {
    EXPECT_FALSE(App.FillRect(3, WholeArea, 1));
    EXPECT_FALSE(App.DrawImage(0, CImage(), 0, 0));
    EXPECT_FALSE(App.SaveArea(-1, WholeArea));
    // TearDown stops the display once more, so stopping it twice must be allowed.
    App.StopDisplay();
    EXPECT_FALSE(App.FillRect(0, WholeArea, 1));
}

TEST_F(Display, PagesThroughATextFile) {
    const TestRoot root;
    const Path path = "\\Flash Disk\\report.txt";
    // Both kinds of line end are mixed. In pages of two lines this makes one and two, then an
    // empty line and four, then five. The empty line takes up a row but is no text that Read would
    // find.
    const std::string_view report = "one\r\ntwo\n\nfour\nfive";
    ASSERT_TRUE(File_Replace(path, {reinterpret_cast<const uint8_t*>(report.data()), report.size()}));
    TextPager pager(2);
    ASSERT_TRUE(pager.Open(path));
    pager.ShowFirst();
    EXPECT_EQ(Read(), (Texts{"one", "two"}));
    EXPECT_TRUE(pager.ShowNext());
    EXPECT_EQ(Read(), Texts{"four"});
    // The last page is shown although the answer is false, which tells that no page follows it.
    EXPECT_FALSE(pager.ShowNext());
    EXPECT_EQ(Read(), Texts{"five"});
    EXPECT_TRUE(pager.ShowPrevious());
    EXPECT_TRUE(pager.ShowPrevious());
    EXPECT_FALSE(pager.ShowPrevious());
    EXPECT_EQ(Read(), (Texts{"one", "two"}));
    EXPECT_FALSE(pager.Open("\\Flash Disk\\missing.txt"));
}

TEST_F(Display, FitsFieldsToTheirText) {
    CTextField field;
    field.X = 10, field.Y = 10, field.Width = 120, field.Height = 60;
    field.Size = 0;
    const struct {
        const char* Text;
        TextForm Form;
        int Size;
        // The texts in the order in which they are drawn. Size 0 leaves the size to the field, and
        // a text that is too wide is broken: 61,10 in size 30 becomes 61 and ,10.
        Texts Expected;
    } cases[] = {{"Pichet blanc", TextForm::AsIs, 0, {"Pichet", "blanc"}},
                 {"-12.50", TextForm::AsIs, 0, {"-12.50"}},
                 {"Tea", TextForm::AsIs, 0, {"Tea"}},
                 {"1234", TextForm::Stars, 12, {"****"}},
                 {"tea", TextForm::Upper, 12, {"TEA"}},
                 {"61,10", TextForm::Amount, 30, {"61", ",10"}}};
    for (const auto& [text, form, size, expected] : cases) {
        App.FillRect(0, WholeArea, 0);
        field.Display = form;
        field.Size = static_cast<uint8_t>(size);
        field.SetText(text);
        EXPECT_EQ(Read(), expected);
        for (const ShownText& shown : App.TextsOn(0)) {
            EXPECT_GE(shown.Box.X0, 10);
            // The field's last column is 10 + 120 - 1 = 129 and its last row 10 + 60 - 1 = 69.
            EXPECT_LE(shown.Box.X1, 129);
            EXPECT_LE(shown.Box.Y1, 69);
        }
    }
    field.Visible = false;
    field.SetText("new");
    // A hidden field doesn't take the new text and keeps that of the last case.
    EXPECT_EQ(field.Text, "61,10");
}

} // namespace
