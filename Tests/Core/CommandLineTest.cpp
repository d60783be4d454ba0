/*
 * Checks how an argument array becomes switches and values, and that each new setup replaces what
 * the previous one left.
 */
#include "Runtime/Core/CommandLine.h"
#include <gmock/gmock.h>

using testing::ElementsAre;

TEST(CommandLine, SwitchesAndValues) {
    EXPECT_TRUE(IsInteractiveSession());
    EXPECT_FALSE(HasCommandLineSwitch("opt"));

    const char* arguments[] = {"player", "-OPT", "a",      "b",           "-x",          "c",
                               "-opt",   "d",    "-empty", "--batchmode", "-automated=1"};
    SetupCommandLine(std::size(arguments), arguments);
    // "--batchmode" with two dashes is not the "-BatchMode" used below, so the session stays
    // interactive.
    EXPECT_TRUE(IsInteractiveSession());
    EXPECT_TRUE(HasCommandLineSwitch("Opt"));
    EXPECT_FALSE(HasCommandLineSwitch("op"));
    // The first of two equal switches wins, so the later "-opt d" adds nothing.
    EXPECT_THAT(GetCommandLineValues("opt"), ElementsAre("a", "b"));
    EXPECT_EQ(GetCommandLineValue("x"), "c");
    EXPECT_EQ(GetCommandLineValue("empty"), "");
    EXPECT_EQ(GetCommandLineValue("none"), "");

    const char* batch[] = {"player", "-BatchMode"};
    SetupCommandLine(std::size(batch), batch);
    EXPECT_FALSE(IsInteractiveSession());
    SetupCommandLine(0, nullptr);
    EXPECT_TRUE(IsInteractiveSession());
}
