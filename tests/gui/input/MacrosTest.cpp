/*
 * Checks that stored macros play back as commands and typed text. Put stores a macro record,
 * Macro_Start begins it, and each Macro_PlayStep hands out one command in an EventRecord until it
 * returns false. Text inside a macro goes to App.Keys instead, a queue that outlives the test.
 */
#include "gui/input/Macros.h"

#include "Shop.h"
#include "data/records/Macros.h"
#include "gui/draw/Display.h"
#include "gui/screen/EventRecord.h"

#include <gtest/gtest.h>

namespace {

class Macros : public testing::Test {
protected:
    // The steps must fit into the record, as the copy doesn't check. A failed write ends just this
    // helper, not the test that called it.
    static void Put(uint16_t n, std::initializer_list<MacroStep> steps) {
        MacroRecord macro{};
        std::copy(steps.begin(), steps.end(), macro.Steps);
        macro.SlotCount = static_cast<uint16_t>(steps.size());
        ASSERT_TRUE(Table_Write(n, macro));
    }
    static MacroStep Step(Command code, std::optional<uint32_t> argument = {}) {
        MacroStep step{};
        step.Code = code;
        step.Argument = argument.value_or(77); // what a step without an argument holds doesn't count
        step.HasArgument = argument.has_value();
        return step;
    }
    // The count is tested before the next step is played, so a macro that doesn't end stops after
    // most commands.
    std::vector<std::pair<Command, int>> Play(size_t most = 10) {
        std::vector<std::pair<Command, int>> played;
        EventRecord event;
        while (played.size() < most && Macro_PlayStep(event))
            played.emplace_back(static_cast<Command>(event.Code), event.KeyId);
        return played;
    }
    Shop Store;
};
using Played = std::vector<std::pair<Command, int>>;

TEST_F(Macros, GiveTheirCommandsOneAfterTheOther) {
    // Digit counts from 1: 3 gives '2', and 11 gives the character after '9', a colon. Quantity
    // has no argument and gives 0, not the 77 left in the step.
    Put(1, {Step(Command::Digit, 3), Step(Command::Digit, 11), Step(Command::Quantity), Step(Command::Item, 101)});
    EXPECT_TRUE(Macro_Start(1));
    EXPECT_EQ(Play(),
              (Played{{Command::Digit, '2'}, {Command::Digit, ':'}, {Command::Quantity, 0}, {Command::Item, 101}}));
    EXPECT_FALSE(Macro_IsPlaying());
    // Nothing was stored under 2.
    EXPECT_FALSE(Macro_Start(2));
}

TEST_F(Macros, TypeTheirTextForTheCommandBeforeIt) {
    // The text lies over the raw bytes of three steps, from the second byte on; the first stays 0.
    MacroStep text[3]{};
    strcpy(reinterpret_cast<char*>(text) + 1, "No ice");
    Put(1, {Step(Command::InfoLine), text[0], text[1], text[2], Step(Command::Done)});
    // Leftover keys would be read as part of the text.
    App.Keys.Clear();
    Macro_Start(1);
    EventRecord event;
    // Playing the one command already puts the whole text into the queue, and the text steps don't
    // come out as commands: Done is next.
    ASSERT_TRUE(Macro_PlayStep(event));
    std::string typed;
    for (KeyMessage key; App.Keys.Get(key);) typed += static_cast<char>(key.Key.Letter);
    EXPECT_EQ(typed, "No ice");
    EXPECT_EQ(Play(), (Played{{Command::Done, 0}}));
}

// The macros call each other in a circle. The limit of 5000 lets the test end even if playback
// doesn't; the playback itself must give up before 1000 commands.
TEST_F(Macros, ThatCallThemselvesComeToAnEnd) {
    Put(1, {Step(Command::Drawer), Step(Command::Macro, 2)});
    Put(2, {Step(Command::Macro, 1)});
    Macro_Start(1);
    EXPECT_LT(Play(5000).size(), 1000u);
    EXPECT_FALSE(Macro_IsPlaying());
}

} // namespace
