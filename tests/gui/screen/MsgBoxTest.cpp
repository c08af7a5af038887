#include "gui/TestScreen.h"

#include "FullDisk.h"
#include "core/DateTime.h"
#include "core/file/File.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "gui/Hooks.h"
#include "gui/input/OperatorKey.h"
#include "gui/screen/Messages.h"

namespace {

std::function<void()> Turn; // what happens while a box is open

class MessageBoxes : public TestScreen {
protected:
    MessageBoxes() {
        std::filesystem::create_directory(Root.Folder + "/Flash Disk/Icone/Msg");
        MsgBoxLayout layout{};
        layout.TextLeft = 10;
        layout.TextRight = 389;
        layout.FirstLine = 20;
        layout.TextBottom = 120;
        layout.Yes = {200, 150, 390, 190};
        layout.No = {10, 150, 190, 190};
        layout.TextColour = 0xFFFFFF;
        Write(DataFolders::Icons, "Msg\\OkNo_MsgBkg.bin", Joined(layout));
        WritePicture(DataFolders::Icons, "Msg\\OkNo_MsgBkg.bmp", 400, 200, 0x22427B);
        layout.No = {};
        Write(DataFolders::Icons, "Msg\\Ok_MsgBkg.bin", Joined(layout));
        WritePicture(DataFolders::Icons, "Msg\\Ok_MsgBkg.bmp", 400, 200, 0x22427B);
        App.FillRect(0, WholeArea, 0x808080);
        BackgroundTick.Call = [] { return Turn(), TickResult::Nothing; };
    }
    ~MessageBoxes() override {
        BackgroundTick.Call = nullptr;
        SystemData.KeyLoginFlag = false;
        App_SetKeyReader(nullptr);
    }
    // Reads the open box, then touches it.
    std::vector<std::string> ReadAndTouch(int x, int y, auto open) {
        std::vector<std::string> read;
        Turn = [&] {
            read = Texts();
            Touch(x, y);
        };
        open();
        EXPECT_EQ(At(400, 400), 0x808080u) << "the screen is as before";
        return read;
    }
};

// Boxes of 400 x 200 stand at 312, 284.
TEST_F(MessageBoxes, ANoticeIsReadAndClosed) {
    const Msg message{12, "Table |i is open_on |t", 34};
    EXPECT_EQ(ReadAndTouch(600, 450,
                           [&] {
                               Tell(message, {12, "POS_2"});
                           }),
              (std::vector<std::string>{"{34} Table 12 is open", "on POS_2"}));
}

TEST_F(MessageBoxes, AQuestionHasTwoAnswers) {
    ReadAndTouch(600, 450, [] { EXPECT_TRUE(Confirm({22, "Save?"})); });
    ReadAndTouch(400, 450, [] { EXPECT_FALSE(Confirm({22, "Save?"})); });
}

TEST_F(MessageBoxes, TheTapThatAsksDoesNotAnswer) {
    Touch(600, 450); // a key below "Yes"
    Touch_ReadPoint();
    bool isSecondTap = true;
    Turn = [&] { Touch(std::exchange(isSecondTap, false) ? 600 : 400, 450); };
    EXPECT_FALSE(Confirm({22, "Erase?"}));
}

TEST_F(MessageBoxes, ABarOfWhatIsUnderWayDoesNotRunOverOk) {
    MsgBoxLayout layout{};
    layout.No = {10, 150, 390, 190};
    Write(DataFolders::Icons, "Msg\\050_MsgBkg.bin", Joined(layout));
    WritePicture(DataFolders::Icons, "Msg\\050_MsgBkg.bmp", 400, 200, 0x22427B);
    const auto barAfterAStep = [] { return Thread_Sleep(150), At(330, 454); };
    const WaitBox wait({50, "Printing"});
    EXPECT_NE(barAfterAStep(), 0x22427Bu);
    Turn = [&] {
        EXPECT_EQ(barAfterAStep(), 0x22427Bu);
        Touch(600, 450);
    };
    Tell({1, "No paper"});
    EXPECT_NE(barAfterAStep(), 0x22427Bu);
}

TEST_F(MessageBoxes, WithoutTheirFilesTheyCanBeReadAndClosed) {
    std::filesystem::remove_all(Root.Folder + "/Flash Disk/Icone/Msg");
    EXPECT_EQ(ReadAndTouch(5, 5, [] { Tell({1, "No flash disk"}); }), std::vector<std::string>{"No flash disk"});
    ReadAndTouch(5, 5, [] { EXPECT_FALSE(Confirm({1, "Erase?"})); });
}

TEST_F(MessageBoxes, LongTextsStayInside) {
    const Stringx name(60, "W");
    std::vector<ShownText> shown;
    Turn = [&] {
        shown = App.TextsOn(0);
        Touch(600, 450);
    };
    Tell({1, "|t"}, {name});
    ASSERT_EQ(shown.size(), 1u);
    EXPECT_GE(shown[0].Box.X0, 322);
    EXPECT_LE(shown[0].Box.X1, 701);
}

TEST_F(MessageBoxes, TheOperatorsKeyEndsThem) {
    CIButton reader;
    reader.SetOverride(std::optional<KeyId>(KeyId{0x112233, 0x445566}));
    App_SetKeyReader(&reader);
    SystemData.KeyLoginFlag = true;
    OperatorKey_Poll();
    Turn = [&] { reader.SetOverride(std::optional<KeyId>()); };
    Tell({1, "Take your key"});
    Turn = [&] { reader.SetOverride(std::optional<KeyId>(KeyId{0x112233, 0x445566})); };
    EXPECT_FALSE(Confirm({1, "Sure?"}));

    reader.SetOverride(std::optional<KeyId>());
    Stringx id;
    CMsgBox box;
    EXPECT_TRUE(box.AskKey(1, false, id, "Place your key"));
    EXPECT_EQ(id, "445566112233");
    Turn = [&] { Touch(5, 5); };
    EXPECT_FALSE(box.AskKey(1, true, id, "Place another"));
}

TEST_F(MessageBoxes, ACountdownPassesMidnight) {
    ASSERT_TRUE(Time_SetSystem({31, 12, 2025, 23, 59, 58}));
    Turn = [] { Time_SetSystem({1, 1, 2026, 0, 0, 3}); };
    CMsgBox box;
    box.ShowModeless(1, "Switching off");
    EXPECT_TRUE(box.Countdown(5, 10, 10));
    Turn = [] { Touch(5, 5); };
    box.ShowModeless(1, "Switching off");
    EXPECT_FALSE(box.Countdown(5, 10, 10));
}

TEST_F(MessageBoxes, TestsAnswerInAPersonsPlace) {
    std::string read;
    AnswerMessage = [&](const Msg& message, const Stringx& text) {
        read = text.View();
        return message.Number == 22;
    };
    EXPECT_TRUE(Confirm({22, "Save |t?"}, {"it"}));
    EXPECT_EQ(read, "Save it?");
    EXPECT_TRUE(Texts().empty());
    AnswerMessage = nullptr;
}

TEST_F(MessageBoxes, TellWhatTheDiskHasStopped) {
    std::string said;
    AnswerMessage = [&](const Msg&, const Stringx& text) {
        said = text.View();
        return true;
    };
    for (const auto& [reason, told] :
         {std::pair(ENOSPC, "Export (disk full)_failure"), std::pair(ENODEV, "Export (disk removed)_failure")}) {
        {
            const FullDisk full(0, reason);
            EXPECT_FALSE(File_Replace("\\export.csv", TextBytes("items")));
        }
        Tell(Says::Failure, {"Export"});
        EXPECT_EQ(said, told);
    }
    Tell(Says::Failure, {"Export"});
    EXPECT_EQ(said, "Export_failure") << "another one, of which nothing is known";
    AnswerMessage = nullptr;
}

} // namespace
