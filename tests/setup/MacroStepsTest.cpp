/*
 * Checks how steps and texts share the slots of a macro, and how a slot reads.
 */
#include "setup/macros/MacroSteps.h"

#include <gtest/gtest.h>

namespace {

TEST(MacroSteps, AStepIsAddedOnlyWhileItFits) {
    MacroRecord macro{};
    macro.Steps[0] = {Command::Item, 7, 1}; // of an earlier recording
    for (int i = 0; i < 36; i++) ASSERT_TRUE(Macro_AddStep(macro, Command::Done));
    EXPECT_FALSE(macro.Steps[0].HasArgument);
    // Two slots are left, too few for this text. It must leave both free, since two more steps fit
    // before the next is refused.
    EXPECT_FALSE(Macro_AddText(macro, "three slots"));
    EXPECT_TRUE(Macro_AddStep(macro, Command::Done) && Macro_AddStep(macro, Command::Item, 101));
    EXPECT_FALSE(Macro_AddStep(macro, Command::Done));
    EXPECT_EQ(Macro_SlotText(macro, 37), "PLU 101");
}

TEST(MacroSteps, TheLettersOfATextAreNotTakenForSteps) {
    MacroRecord macro{};
    Macro_AddText(macro, "AAAAAAAAAAAAAAAAAAAA");
    Macro_AddStep(macro, Command::Done);
    EXPECT_EQ(Macro_SlotText(macro, 1), "AAAAAAAAAAAAAAAA");
    EXPECT_EQ(Macro_SlotText(macro, 3), "DONE");
}

} // namespace
