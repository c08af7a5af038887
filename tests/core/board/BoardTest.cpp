/*
 * Drives the simulated board through text files in its device folder: tests lay down a key or a
 * card and see what the readers make of it, or switch lines and read the recorded events. The
 * drawer and buzzer tests use the shared functions instead of a board of their own.
 */
#include "core/board/Buzzer.h"
#include "core/board/IButton.h"
#include "core/board/Rfid.h"
#include "core/board/SimulatedBoard.h"

#include "TestRoot.h"
#include "core/file/File.h"

#include <gtest/gtest.h>

namespace {

void Lay(const char* file, std::string_view text) {
    const Path path = Path("\\host\\devices\\") + file;
    ASSERT_TRUE(File_Replace(path, {reinterpret_cast<const uint8_t*>(text.data()), text.size()}));
}

std::string TextOf(const char* file) {
    const auto bytes = File_Read(Path("\\host\\devices\\") + file).value_or(Buffer());
    return {bytes.begin(), bytes.end()};
}

// Outside the test, so that the lambda without captures can reach it.
std::string Typed;

} // namespace

TEST(Board, KeyLaidIntoTheFolderIsRead) {
    const TestRoot root;
    SimulatedBoard board;
    CIButton reader(board);
    EXPECT_FALSE(reader.IsKeyPresent());
    Lay("key.txt", "0000012A45F1\n");
    const auto key = reader.GetKey();
    ASSERT_TRUE(key);
    // The last six digits give Word1, the first six Word2.
    EXPECT_EQ(key->Word1, 0x2A45F1u);
    EXPECT_EQ(key->Word2, 0x000001u);
    Lay("key.txt", "0000012A");
    EXPECT_FALSE(reader.IsKeyPresent());

    reader.SetOverride(KeyId{1, 2});
    EXPECT_EQ(reader.GetKey(), (KeyId{1, 2}));
    // An empty KeyId means that no key is there, whatever the file says; {} below ends the
    // override.
    reader.SetOverride(std::optional<KeyId>());
    Lay("key.txt", "0000012A45F1");
    EXPECT_FALSE(reader.IsKeyPresent());
    reader.SetOverride({});
    EXPECT_TRUE(reader.IsKeyPresent());
}

TEST(Board, CardsAreTypedOnce) {
    const TestRoot root;
    SimulatedBoard board;
    RfidReader reader(board);
    TypeCharacter.Call = [](uint8_t letter) { Typed += static_cast<char>(letter); };
    const auto look = [&] {
        reader.Look();
        // Takes the typed text and empties it for the next look.
        return std::exchange(Typed, {});
    };
    EXPECT_EQ(look(), "");
    Lay("card.txt", "04A1b2C3D4E5F6\n");
    EXPECT_EQ(look(), "04A1B2C3\r");
    EXPECT_EQ(look(), "");
    reader.SetFraming({10, true, 17, 18, 0});
    File_Delete("\\host\\devices\\card.txt");
    // With the new framing, taking the card away types 18 and its number, filled with zeros to 20
    // digits; laying one down types 17. The literal is split because the hex escape would swallow
    // the digits.
    EXPECT_EQ(look(), "\x12"
                      "04A1B2C3D4E5F6000000");
    Lay("card.txt", "01");
    EXPECT_EQ(look(), "\x11"
                      "01000000000000000000");
    TypeCharacter.Call = nullptr;
}

TEST(Board, DrawersAndTextsAreSeen) {
    const TestRoot root;
    SimulatedBoard board;
    board.SetLine(3, true);
    // Setting a line to the state it has leaves no event.
    board.SetLine(3, true);
    board.SetLine(3, false);
    board.Sounds(0, 200);
    board.ShowText("Coffee", "1,20");
    EXPECT_EQ(board.GetLine(3), false);
    EXPECT_EQ(TextOf("events.txt"), "line 3 high\nline 3 low\nsound 200 ms, period 0\n");
    EXPECT_EQ(TextOf("display.txt"), "Coffee\n1,20\n");
}

TEST(Board, NobodyWaitsForTheEndOfAPulse) {
    const TestRoot root;
    EXPECT_TRUE(Board_PulseDrawer(0, 1000));
    EXPECT_EQ(TheBoard().GetLine(3), true);
    EXPECT_TRUE(Board_PulseDrawer(0, 0)); // but the next one does
    // The end of the second pulse may not have been written yet, so only the start is compared.
    EXPECT_TRUE(TextOf("events.txt").starts_with("line 3 high\nline 3 low\nline 3 high\n"));
    EXPECT_FALSE(Board_PulseDrawer(2, 0));
}

TEST(Board, BuzzerRunsOnce) {
    EXPECT_FALSE(Buzzer_Stop());
    EXPECT_TRUE(Buzzer_Start());
    EXPECT_FALSE(Buzzer_Start());
    Buzzer_Beep(0, 1);
    EXPECT_TRUE(Buzzer_Stop());
    Buzzer_Beep(0, 1); // nobody sounds it
}
