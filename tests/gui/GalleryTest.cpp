// Each widget as a person sees it, on the till's own flash disk. With Q7R_GALLERY=folder the pictures are kept there.
#include "gui/ScreenPicture.h"
#include "gui/TestScreen.h"

#include "core/file/Folder.h"
#include "data/system/SetupRecord.h"
#include "gui/Hooks.h"
#include "gui/screen/Ask.h"
#include "gui/screen/LogWindow.h"
#include "gui/screen/Messages.h"
#include "gui/screen/Modal.h"
#include "gui/screen/OnScreenKeyboard.h"
#include "gui/screen/StatusBar.h"
#include "gui/screen/TextMemory.h"
#include "gui/widgets/ButtonGroup.h"
#include "gui/widgets/EditField.h"
#include "gui/widgets/Gridx.h"
#include "gui/widgets/PopupMenu.h"

namespace {

// Runs whenever the till calls one of the two hooks that SetUp fills, such as while a box waits
// for an answer. It lets a test act while its own call is still blocked inside that box. It must
// hold a function by then, as calling an empty one throws.
std::function<void()> WhileOpen;

class Gallery : public TestScreen {
protected:
    // TestScreen has already started the display with empty folders. The real pictures are copied
    // to the test's own disk and the configuration is replaced before the screen list is loaded
    // and a screen entered. The hooks come last, so entering the screen doesn't run WhileOpen.
    void SetUp() override {
        const std::filesystem::path made = Q7R_TERMINAL "/Flash Disk/Q7R", own = Root.Folder + "/Flash Disk/Q7R";
        std::filesystem::create_directories(own);
        for (const char* folder : {"Img", "Icone"})
            std::filesystem::copy(made / folder, own / folder, std::filesystem::copy_options::recursive);
        ConfigRecord config{};
        strcpy(config.Folders[static_cast<int>(DataFolders::Images)], "\\Flash Disk\\Q7R\\Img");
        strcpy(config.Folders[static_cast<int>(DataFolders::Icons)], "\\Flash Disk\\Q7R\\Icone");
        Config_Use(config);
        ScreenList_Load();
        EventRecord event;
        event.NextScreen = 34;
        ASSERT_TRUE(Screen_Enter(event));
        // The comma runs WhileOpen first and then returns Nothing as the result of the tick.
        BackgroundTick.Call = [] { return WhileOpen(), TickResult::Nothing; };
        ServeLink.Call = [] { WhileOpen(); };
    }
    // The hooks outlive the test, and WhileOpen may still refer to variables of a test that has
    // ended. Without this a later call would reach them.
    void TearDown() override {
        BackgroundTick.Call = nullptr;
        ServeLink.Call = nullptr;
    }

    static void Keep(const std::string& name) {
        // Without the variable no picture is written, but the checks of the test run all the same.
        if (const char* folder = getenv("Q7R_GALLERY")) SaveScreenPng(std::string(folder) + "/" + name + ".png");
    }

    // Keeps the box as it stands open, then touches it there.
    static void Show(const std::string& name, int x, int y, auto open) {
        WhileOpen = [&] {
            // Returning leaves WhileOpen in place, so the next call tries again.
            if (Touch_HasJustClosed({x, y})) return; // a person looks first
            Keep(name);
            Touch(x, y);
            // Must be the last statement: it replaces the lambda that is running, and its captures
            // go with it. From here on further calls do nothing, so the box is touched once.
            WhileOpen = [] {};
        };
        open();
    }

    // The corners belong to the box, so a text may end exactly on its edge.
    static void ExpectTextsInside(Rect box) {
        for (const ShownText& text : App.TextsOn(ClassCApp::ScreenLayer)) {
            EXPECT_TRUE(text.Box.X0 >= box.X0 && text.Box.X1 <= box.X1) << text.Text;
            EXPECT_TRUE(text.Box.Y0 >= box.Y0 && text.Box.Y1 <= box.Y1) << text.Text;
        }
    }
};

TEST_F(Gallery, MessageBoxes) {
    constexpr Rect box{152, 198, 871, 569};
    Show("notice", 500, 500, [] { Tell({14, "This job is not allowed_to |t", 14}, {"Camille"}); });
    Show("notice-long", 500, 500, [] {
        Tell({32, "The bill is full, nothing can be added to it any more before it is paid_|t", 32},
             {"Jean-Christophe de la Rochefoucauld-Montmorency"});
    });
    Show("question", 600, 500, [] { EXPECT_TRUE(Confirm({27, "Erase all?_This can't be undone"})); });
    // The same question as before, touched on the left instead of the right, must give the other
    // answer.
    Show("question-no", 250, 500, [] { EXPECT_FALSE(Confirm({27, "Erase all?_This can't be undone"})); });
    {
        // A WaitBox doesn't block, so it is kept and checked directly. The end of the block takes
        // it off the screen, which the check below relies on.
        const WaitBox wait({2, "Please wait..._Printing"});
        Keep("wait");
        ExpectTextsInside(box);
    }
    EXPECT_TRUE(Texts().empty());
}

TEST_F(Gallery, Buttons) {
    App.FillRect(0, {330, 33, 1023, 767}, 0x14264A);
    // A deque leaves its elements where they are when it grows, so a button that has been shown
    // isn't moved.
    std::deque<CButton> buttons;
    int x = 340;
    // exchange hands out the old x and stores the next, so the six buttons stand at 340, 440 and
    // so on up to 840.
    for (const uint16_t picture : {3, 6, 7, 12, 16, 18})
        buttons.emplace_back(picture, std::exchange(x, x + 100), 40, picture).Show();
    CButton plain({.Value = 1, .Box = {340, 130, 490, 190}, .Picture = 53, .Caption = "Invoice"});
    CButton longText({.Value = 2,
                      .Box = {500, 130, 650, 190},
                      .Picture = 53,
                      .Caption = "Receipt with the details of all customers"});
    plain.Show();
    longText.Show();
    App.InvertRect(0, plain.Area());
    CButtonBar bar(3);
    bar.Add({.Id = 1, .Box = {340, 220, 432, 283}, .Selected = 710, .Normal = 510});
    bar.Add({.Id = 2, .Box = {440, 220, 532, 283}, .Selected = 712, .Normal = 512});
    bar.Select(2);
    Keep("buttons");
}

TEST_F(Gallery, Grid) {
    App.FillRect(0, {330, 33, 1023, 767}, 0x0B1324);
    Gridx grid(6);
    grid.AddColumn("", CellType::Check);
    grid.AddColumn("Qty", CellType::Number);
    grid.AddColumn("Item", CellType::Text);
    grid.AddColumn("Amount", CellType::Amount);
    const uint16_t widths[] = {24, 40, 260, 110};
    for (int i = 0; i < 4; i++) grid.Columns[i].Width = widths[i];
    grid.Columns[1].H = 'R';
    grid.Columns[2].Font = 13;
    grid.VisibleRows = 22;
    grid.TitleY = 60;
    grid.TitleFont = 13;
    grid.SetTextColour(0xCCDEFF);
    grid.SetBackColour(0x22427B);
    grid.SelectedInk = 0x332100;
    grid.SelectedBack = 0xDDBD84;
    const char* names[] = {"Coffee", "Grilled vegetables with goat cheese and honey", "Crème brûlée", "Plat du jour"};
    // Thirty rows for 22 visible ones, so the grid has more than it can show. The amounts grow
    // from 250 to 250 + 29 * 12345 = 358255, which tries the column with short and long figures.
    for (int i = 0; i < 30; i++) grid.SetRow(i, {i % 3 == 0, i % 12 + 1, names[i % 4], 250 + i * 12345});
    grid.Rows[4].Struck = true;
    grid.Create({340, 85});
    grid.SelectRow(2);
    grid.Draw();
    Keep("grid");
}

void PressKeys(std::string_view letters) {
    // The cast keeps a character above 127 from becoming a negative number.
    for (const char letter : letters) App.Keys.Post({{WindowKey::Character, static_cast<uint8_t>(letter)}, false});
}

TEST_F(Gallery, Keyboards) {
    const Path memory = "\\Flash Disk\\Guests.txt";
    {
        // The block ends this TextMemory before the keyboard opens the same file.
        TextMemory typed(memory);
        for (const char* text : {"table calme", "table terrasse", "table 6 pers."}) typed.Add(text);
    }
    int turn = 0;
    // Runs the steps one after the other, each when the keys before it have been taken.
    const auto play = [&](std::vector<std::function<void()>> steps) {
        turn = 0;
        // The steps are moved into the lambda, because play returns before the keyboard opens. The
        // counter stays outside, as it is captured by reference.
        WhileOpen = [&, steps = std::move(steps)] {
            // turn advances only when both queues are empty and steps are left. An even turn lets
            // one call pass, so that the keyboard can show what it has taken, and an odd one runs
            // a step: turn 1 becomes 2 and runs steps[0], turn 3 becomes 4 and runs steps[1].
            // Three steps thus end at turn 6.
            if (!App.Keys.HasEvents() && !App.Touches.HasEvents() && turn < static_cast<int>(steps.size()) * 2 &&
                turn++ % 2)
                steps[turn / 2 - 1]();
        };
    };
    play({[] { PressKeys("TA"); }, [&] { Keep("keyboard-text"); }, [] { Touch(250, 322); }, // the second completion
          [] { PressKeys("\r"); }});
    const auto text = Keyboard_Ask({.Title = "GUEST TEXT", .Memory = memory});
    ASSERT_TRUE(text);
    // The completion replaces the typed TA, so the text comes back in the spelling that was
    // remembered.
    EXPECT_EQ(text->Text, "table calme");

    play({[] { PressKeys("12,5"); }, [&] { Keep("keyboard-amount"); }, [] { PressKeys("\r"); }});
    // With two decimals the number is returned in hundredths: 12,5 is 12.50 and so 1250.
    EXPECT_EQ(AskNumber("Price", 0, 100000, 2), 1250);

    constexpr Point shift{60, 656}, accents{151, 724}, firstLetter{60, 520};
    // Makes a step for play. The point is captured by value, since the step runs after this call
    // has ended.
    const auto touch = [](Point at) { return [at] { Touch(at.X, at.Y); }; };
    play({touch(shift), touch(firstLetter), touch(accents), touch(firstLetter), [&] { Keep("keyboard-accents"); },
          [] { PressKeys("\r"); }});
    // One key touched twice: with shift it gives Q, on the page of accents à. The second letter is
    // small, although shift wasn't touched again.
    EXPECT_EQ(AskText("Name", "", 20), Stringx("Qà"));

    // A copy of the setup, put back after the Greek part. The check between is an EXPECT, so the
    // setup is put back even if it fails.
    const SetupRecord french = ::Setup();
    SetupRecord greek = french;
    greek.Country = Region::GreekRestaurant;
    greek.Language = UiLanguage::English;
    Setup_Use(greek);
    play({touch(accents), touch(firstLetter), [&] { Keep("keyboard-greek"); }, [] { PressKeys("\r"); }});
    // The touches that gave à before now give the byte C1, which is the capital alpha in the Greek
    // code pages.
    EXPECT_EQ(AskText("Name", "", 20), Stringx("\xC1")) << "alpha";
    Setup_Use(french);

    play({[] { PressKeys("\x1B"); }});
    // Escape gives no text at all, not the "Camille" that the field began with.
    EXPECT_FALSE(AskText("Name", "Camille", 20));
    EXPECT_TRUE(Texts().empty()) << "the screen is as it was";
}

TEST_F(Gallery, ProgressLog) {
    {
        LogWindow log("EchoNF525.bin", "LogBack.bmp");
        // More lines than the window shows. The first ones leave the screen, but the saved file
        // must still begin with them.
        for (int i = 1; i <= 25; i++) log.Add(Stringx("Check |i", {i}));
        log.Add("Looking at the archive", LogWindow::Goes::Waiting);
        Keep("log-busy");
        log.Add("Completed SUCCESSFULLY", LogWindow::Goes::On, 0x2C05BA, 0x0E910D);
        Keep("log");
        // Posts a touch at each call, so Wait gets one whenever it starts to listen.
        WhileOpen = [] { Touch(500, 300); };
        log.Wait();
        ASSERT_TRUE(log.Save("\\Flash Disk"));
        const auto texts = Texts();
        EXPECT_EQ(std::count(texts.begin(), texts.end(), "Check 1"), 0) << "the last lines are seen";
        EXPECT_EQ(std::count(texts.begin(), texts.end(), "Check 25"), 1);
    }
    EXPECT_TRUE(Texts().empty());
    const auto files = Folder_Entries("\\Flash Disk\\*.log", Files);
    // The log chooses the file's name itself, so it is found by its ending. An ASSERT, because
    // files[0] is read next.
    ASSERT_EQ(files.size(), 1u);
    const Buffer log = File_Read(files[0].Full()).value_or(Buffer());
    EXPECT_TRUE(std::string(log.begin(), log.end()).starts_with("Check 1\r\nCheck 2\r\n"));
}

TEST_F(Gallery, PopupMenu) {
    CPopupMenu menu;
    for (const char* text :
         {"Print again", "Send by e-mail", "Change the payment", "A caption that is too long for the row"})
        menu.AddItemAuto(1, text);
    // Choice 5 to Choice 12 bring the menu to twelve entries.
    for (int i = 5; i < 13; i++) menu.AddItemAuto(1, Stringx("Choice |i", {i}));
    menu.Load(1);
    int turn = 0;
    std::vector<ShownText> shown;
    // The first call presses, the second takes the picture while the finger is still down and then
    // releases it, and later calls do nothing. The texts are copied here because they are checked
    // after Run has returned.
    WhileOpen = [&] {
        switch (turn++) {
        case 0: Touch(450, 230); break;
        case 1:
            Keep("popup");
            shown = App.TextsOn(ClassCApp::ScreenLayer);
            Touch(450, 230, TouchPhase::Release);
            break;
        default: break;
        }
    };
    EXPECT_TRUE(menu.Run(400, 100, "What to do?", true, 10));
    const auto title = std::ranges::find(shown, "What to do?", &ShownText::Text);
    ASSERT_NE(title, shown.end());
    // 120 lies 20 below the 100 that was given to Run.
    EXPECT_NEAR((title->Box.Y0 + title->Box.Y1) / 2, 120, 2) << "in the middle of the head";
}

TEST_F(Gallery, StatusBarAndEntry) {
    StatusBar.Init(0, 0, 1024, 2);
    // The widths add up to 1024, the width given to Init: 8 + 142 + 170 + 130 + 70 + 110 + 150 +
    // 110 + 134. Whoever widens an item must take as much from another.
    const struct {
        StatusKind Kind;
        uint16_t Width;
        uint8_t Colour;
        const char* Text;
    } items[] = {{StatusKind::Text, 8, 16, ""},
                 {StatusKind::Clock, 142, 16, ""},
                 {StatusKind::Text, 170, 9, "Camille 12"},
                 {StatusKind::Text, 130, 16, "SINGLE ITEM"},
                 {StatusKind::Text, 70, 16, "POS 3"},
                 {StatusKind::Text, 110, 16, "Price list 1"},
                 {StatusKind::Text, 150, 16, "Lunch"},
                 {StatusKind::Text, 110, 5, "Dupont & Fils SARL Paris"},
                 {StatusKind::Text, 134, 5, "Table 12"}};
    for (const auto& item : items) StatusBar.SetText(StatusBar.AddItem(item.Kind, item.Width, item.Colour), item.Text);
    StatusBar.Refresh();
    CEditField field(18, 434, 14, 13, 0xFFFFFF, 0x0B1324);
    // The byte 80 is the euro sign in Windows-1252.
    field.Append("1234,56\x80");
    CEditField hidden(500, 434, 14, 13, 0xFFFFFF, 0x0B1324, true);
    hidden.Append("1234");
    Keep("status");
}

} // namespace
