#include "gui/TestScreen.h"

#include "data/keys/KeypadLayout.h"
#include "gui/keys/PanelLayout.h"
#include "gui/screen/Modal.h"
#include "gui/settings/Panel.h"
#include "gui/widgets/Button.h"
#include "zones/Codes.h"

namespace {

TouchZone Zone(uint16_t x0, uint16_t y0, uint16_t x1, uint16_t y1, uint8_t code, uint8_t arg = 0, uint16_t value = 0) {
    return {.On = 1,
            .OnPress = 1,
            .OnRelease = 0,
            .OnDrag = 0,
            .X0 = x0,
            .Y0 = y0,
            .X1 = x1,
            .Y1 = y1,
            .Code = code,
            .Arg = arg,
            .Value = value};
}

class Layouts : public TestScreen {
protected:
    Layouts() {
        const std::string names = "Screens\r\nFirst,1\r\nSecond Third\n";
        Write(DataFolders::Images, "LSTALLOC.txt", Buffer(names.begin(), names.end()));
        Write(DataFolders::Images, "First.bin",
              Joined(LayoutHeader{100, 50, 400, 300, 0, 3, 1}, Zone(10, 10, 20, 20, 200, 7, 42),
                     Zone(0, 0, 50, 50, 201), Zone(60, 0, 70, 10, 202, 0, 1)));
        Write(DataFolders::Images, "Second.bin", Joined(LayoutHeader{0, 0, 1024, 768, 0, 1, 0}, Zone(0, 0, 9, 9, 214)));
        WritePicture(DataFolders::Images, "First.bmp", 400, 300, 0x112233);
        ScreenList_Load();
        Event.NextScreen = 0;
        Event.CurScreen = 31;
    }
    bool Poll(int x, int y, TouchPhase phase = TouchPhase::Press) {
        Touch(x, y, phase);
        return Event_Poll(Event);
    }
    EventRecord Event;
};

TEST_F(Layouts, AScreenIsEnteredAndLeft) {
    ASSERT_TRUE(Screen_Enter(Event));
    EXPECT_TRUE(Event.Running);
    EXPECT_EQ(Event.CurScreen, 0);
    EXPECT_EQ(Event.NextScreen, 31);
    EXPECT_EQ(At(101, 51), 0x112233u);
    EXPECT_EQ(At(99, 49), 0u);
    Screen_Leave(Event);
    EXPECT_FALSE(Event.Running);
    EXPECT_EQ(Event.NextScreen, 31);
}

TEST_F(Layouts, APanelBesideTheLayoutTellsItsKeys) {
    const PanelLayoutHeader header{{}, 500, 400, 30, 20, 3, {}};
    const PanelLayoutKey off{0, 1, 0, 0, 99, 99, {}, 'a', {}}, small{1, 1, 10, 10, 20, 20, {}, 'b', {}},
        large{1, 1, 0, 0, 50, 50, {}, 'c', {}};
    Write(DataFolders::Images, "First.binX", Joined(header, off, small, large));
    Write(DataFolders::Images, "Second.binX", Joined(header, off, small));
    EXPECT_FALSE(PanelLayout_Load(1)) << "cut off";
    const auto panel = PanelLayout_Load(0);
    ASSERT_TRUE(panel);
    EXPECT_EQ(PanelLayout_HitTest(*panel, {20, 20}, 1), 1u);
    EXPECT_EQ(PanelLayout_HitTest(*panel, {21, 20}, 1), 2u);
    EXPECT_FALSE(PanelLayout_HitTest(*panel, {60, 60}, 1));
    EXPECT_FALSE(PanelLayout_HitTest(*panel, {20, 20}, 2));
    EXPECT_TRUE(PanelLayout_DrawPicture(header, 0));
    EXPECT_EQ(At(529, 419), 0x112233u);
    EXPECT_EQ(At(530, 419), 0u);
}

TEST_F(Layouts, RowsAreMarkedOnSeveralPages) {
    PanelArea area;
    area.CreateZones();
    ListPanel list(area);
    list.HasNumbers = false;
    list.Marked.emplace();
    for (uint32_t n = 1; n <= 20; n++) list.Rows.push_back({n, Stringx("Row |l", {n})});
    list.Show();
    const auto send = [&](uint8_t what, uint16_t row = 0) {
        Event.Arg = what;
        Event.KeyId = row;
        list.HandleEvent(Event);
    };
    for (const uint16_t row : {4, 1, 2, 1}) send(ZoneCode::Choose, row);
    send(ZoneCode::PageDown);
    send(ZoneCode::Choose, 0);
    EXPECT_EQ(*list.Marked, (std::set<uint32_t>{3, 5, 16}));
    list.ShowsMarkedOnly = true;
    list.Draw();
    EXPECT_EQ(Texts(), (std::vector<std::string>{"Row 3", "Row 5", "Row 16"}));
}

TEST_F(Layouts, ATouchGivesTheEventOfItsZone) {
    ASSERT_TRUE(Screen_Enter(Event));
    ASSERT_TRUE(Poll(120, 70)); // the right lower corner belongs to the zone
    EXPECT_EQ(Event.Code, 200);
    EXPECT_EQ(Event.Arg, 7);
    EXPECT_EQ(Event.KeyId, 42);
    EXPECT_EQ(Event.ZoneIndex, 0);
    ASSERT_TRUE(Poll(121, 70));
    EXPECT_EQ(Event.Code, 201);
    EXPECT_FALSE(Poll(155, 60));
    EXPECT_EQ(Event.Code, EventCode::None);
    EXPECT_FALSE(Event_Poll(Event));
    EXPECT_EQ(Event.ZoneIndex, EventRecord::NoZone);
    EXPECT_FALSE(Poll(120, 70, TouchPhase::Release));
    ScreenLayout_EnableZones(0, 1, false);
    EXPECT_FALSE(Poll(120, 70));
}

TEST_F(Layouts, ZonesCanBeSwitchedAndAdded) {
    Event.FirstDisabledZone = 1;
    Event.DisabledZoneCount = 200; // beyond the last zone
    ASSERT_TRUE(Screen_Enter(Event));
    EXPECT_TRUE(ScreenLayout_Zone(0).On);
    EXPECT_FALSE(ScreenLayout_Zone(1).On);
    EXPECT_EQ(Event.DisabledZoneCount, 0);
    ScreenLayout_EnableZones(1, 1, true);
    EXPECT_FALSE(ScreenLayout_Zone(1).On) << "a range has two zones at least";
    for (int i = 3; i < 200; i++) EXPECT_EQ(ScreenLayout_AddZone(true, {200, 0, 210, 10}, 215, 0, 0), i);
    EXPECT_EQ(ScreenLayout_AddZone(true, {}, 215, 0, 0), ScreenLayout::NoZone);
    EXPECT_EQ(ScreenLayout_Zone(999).Code, 0);
}

TEST_F(Layouts, DamagedFilesLeaveAnEmptyScreen) {
    const struct {
        Buffer File;
        bool Loaded;
        size_t Zones;
    } cases[] = {{{}, false, 0},
                 {Buffer(10), false, 0},
                 {Joined(LayoutHeader{0, 0, 10, 10, 0, 0x7FFF, 0}), true, 0},
                 {Joined(LayoutHeader{0, 0, 10, 10, 0, 2, 0}, Zone(0, 0, 5, 5, 1), uint32_t(0)), true, 1},
                 {Buffer(20'000, 0xFF), true, 200}};
    for (const auto& [file, loaded, zones] : cases) {
        Write(DataFolders::Images, "Second.bin", file);
        Event.NextScreen = 1;
        EXPECT_EQ(Screen_Enter(Event), loaded) << file.size();
        EXPECT_EQ(CurrentLayout.Zones.size(), zones) << file.size();
        EXPECT_TRUE(Event.Running);
        Poll(5, 5);
    }
    for (const uint16_t missing : {2, 3, 9999}) {
        Event.NextScreen = missing;
        EXPECT_FALSE(Screen_Enter(Event));
        EXPECT_FALSE(Poll(5, 5));
    }
}

TEST_F(Layouts, AScreenOverAnotherPutsItBack) {
    ASSERT_TRUE(Screen_Enter(Event));
    Screen_DrawText(10, 10, "below", {13, 0xFFFFFF});
    {
        const Modal over;
        EXPECT_TRUE(CurrentLayout.Zones.empty());
        EXPECT_NE(At(200, 100), 0x112233u);
        App.FillRect(0, {0, 0, 600, 600}, 0x445566);
        const Modal another({0, 0, 10, 10});
    }
    EXPECT_EQ(At(200, 100), 0x112233u);
    EXPECT_EQ(Texts(), std::vector<std::string>{"below"});
    EXPECT_TRUE(Poll(120, 70));

    Screen_ShadeArea(true, -100, WholeArea);
    Screen_ShadeArea(true, -100, {0, 0, 5, 5});
    Screen_UnshadeArea();
    EXPECT_NE(At(200, 100), 0x112233u);
    Screen_UnshadeArea();
    EXPECT_EQ(At(200, 100), 0x112233u);

    EventRecord popup;
    popup.NextScreen = 1;
    popup.Enter = EnterMode::SaveThenDraw;
    ASSERT_TRUE(Screen_EnterAt(popup, 30, 40, true));
    App.FillRect(0, {0, 0, 600, 600}, 0x445566);
    EXPECT_EQ(Origin.X, 30);
    ScreenLayout_Restore();
    EXPECT_EQ(Origin.X, 100);
    EXPECT_EQ(At(200, 100), 0x112233u);
    EXPECT_TRUE(Poll(120, 70));
}

// Answers with the value of the button that was touched.
struct Chooser : Popup<int> {
    CButton Button{{.Value = 7, .Box = {300, 300, 360, 340}}};
    Chooser() { Button.Show(); }
    void On(EventRecord& event) override {
        if (event.Code == EventCode::Button) Close(event.KeyId);
    }
};

TEST_F(Layouts, APopupCoversTheButtonsBelow) {
    ASSERT_TRUE(Screen_Enter(Event));
    CButton below({.Value = 1, .Box = {0, 0, 100, 40}});
    below.Show();
    {
        Chooser chooser;
        Touch(50, 20);
        Touch(120, 70); // a zone of the screen's layout
        Touch(330, 320);
        EXPECT_EQ(chooser.Run(), 7);
    }
    EXPECT_TRUE(Poll(50, 20));
    EXPECT_EQ(Event.KeyId, 1);
}

TEST_F(Layouts, EventsLeftForTheNextScreen) {
    Event.Running = true;
    Screen_Post(Event, SameScreen, 5, 1, 2, 3);
    EXPECT_TRUE(Event.Running);
    ASSERT_TRUE(Event_TakePending(Event));
    EXPECT_EQ(Event.Code, 5);
    EXPECT_FALSE(Event_TakePending(Event));
    Screen_Post(Event, 1, 5, 1, 2, 3);
    EXPECT_FALSE(Event.Running);
    EXPECT_EQ(Event.NextScreen, 1);
}

TEST_F(Layouts, KeysOfAKeyPageAnswerOutsideTheLayout) {
    KeypadLayoutRecord page{};
    page.KeyCount = 2;
    page.Keys[0].On = 1;
    page.Keys[0].Place = {600, 500, 660, 540};
    page.Keys[0].Kind = Command::Item;
    page.Keys[1].Place = {700, 500, 760, 540}; // off
    page.Keys[1].Kind = Command::Track;
    ASSERT_TRUE(Screen_Enter(Event));
    Event.KeyLayerPanel = &page;
    EXPECT_FALSE(Poll(600, 520)) << "on its edge";
    ASSERT_TRUE(Poll(630, 520));
    EXPECT_EQ(Event.Code, EventCode::PanelKey);
    EXPECT_EQ(Event.KeyChar, 0);
    EXPECT_EQ(At(630, 520), 0u) << "its flash is over";
    EXPECT_FALSE(Poll(730, 520));
    Event.DisabledKeysToo = true;
    Touch(730, 520);
    Touch(731, 520);
    ASSERT_TRUE(Event_Poll(Event));
    EXPECT_TRUE(Event.DoublePress);
    Touch(730, 520);
    Touch(630, 520); // another key: it is the next event
    ASSERT_TRUE(Event_Poll(Event));
    EXPECT_FALSE(Event.DoublePress);
    ASSERT_TRUE(Event_Poll(Event));
    EXPECT_EQ(Event.KeyChar, 0);

    page.Keys[1].Value = 7;
    for (const Command opens : {Command::Track, Command::LinkPage}) {
        page.Keys[1].Kind = opens;
        Touch(730, 520);
        Touch(731, 520);
        ASSERT_TRUE(Event_Poll(Event));
        EXPECT_FALSE(Event.DoublePress) << "nobody waits for that at a table";
        EXPECT_FALSE(Event_Poll(Event)) << "the finger tapped twice, and another page is there now";
        EXPECT_TRUE(Poll(630, 520));
    }
    {
        const Modal over;
        Poll(630, 520); // closes it
    }
    EXPECT_FALSE(Poll(631, 521)) << "the finger tapped twice, and the key below is there again";
    EXPECT_TRUE(Poll(605, 520)) << "a tap of its own";
    Screen_UsePanelButtons(false);
    EXPECT_FALSE(Poll(630, 520));
    Screen_UsePanelButtons(true);
}

// Goes to the screen that the touched zone names.
struct Menu : Screen {
    int Turns = 0;
    void On(EventRecord& event) override {
        if (event.Code == ZoneCode::Leave) Screen_GoToKeyTarget(event);
    }
    void Turn(EventRecord&) override { Turns++; }
};

TEST_F(Layouts, OneLoopForEveryScreen) {
    Menu menu;
    Touch(1000, 700); // nothing there
    Touch(165, 55);
    menu.Run(Event);
    EXPECT_EQ(Event.NextScreen, 1);
    EXPECT_GE(menu.Turns, 1);
}

void Type(std::string_view text) {
    for (const char letter : text) App.Keys.Post({{WindowKey::Character, static_cast<uint8_t>(letter)}});
}

TEST_F(Layouts, TextsOfReadersComeWhole) {
    const auto read = [&](bool raw) {
        std::string codes;
        while (Event_ReadKey(Event, raw)) codes += std::to_string(Event.Code) + ' ';
        return codes;
    };
    Type("$123\r");
    EXPECT_EQ(read(false), "0 0 0 0 205 ");
    EXPECT_STREQ(Event.CaptureText, "123");
    EXPECT_EQ(Event.CapturePrefix, '$');
    Type("$123\r");
    EXPECT_EQ(read(true), "243 243 243 243 243 ");

    Type("&" + std::string(2000, 'x') + "\r");
    read(false);
    EXPECT_EQ(Event.Code, EventCode::Captured);
    EXPECT_EQ(strlen(Event.CaptureText), 517u);
}

} // namespace
