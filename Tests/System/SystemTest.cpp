/*
 * Checks what the engine reports about the device it runs on: its generation and pixel density by
 * model name, the resolution to draw at, and the answers of the system queries. The queries are
 * asked of a stepped machine, whose fields the test changes between calls to see that the answers
 * follow.
 */
#include "Platform/App/SteppedMachine.h"
#include "Runtime/System/DeviceModel.h"
#include "Runtime/System/SystemLanguage.h"
#include "Runtime/System/SystemQueries.h"
#include <gtest/gtest.h>

TEST(System, KnowsDevicesByTheirModel) {
    struct Case {
        const char* model;
        int generation;
        float dpi;
    };

    // Models that are not known by their full name fall back on their family, as "iPad5,1" does on
    // the unknown tablet, which still has a density. A name of no family gives generation 0 and a
    // density of -1.
    for (const Case& c : {Case{"iPhone5,3", 17, 326},
                          {"iPhone5,2", 13, 326},
                          {"iPhone7,1", 22, 401},
                          {"iPad4,7", 23, 326},
                          {"iPad4,4", 20, 326},
                          {"iPad4,3", 19, 264},
                          {"iPad2,5", 15, 163},
                          {"iPad5,1", kUnknownTablet, 264},
                          {"iPhone1,2", kUnknownPhone, 326},
                          {"iPhone2,12", kUnknownPhone, 326},
                          {"iPod9,1", kUnknownPlayer, 326},
                          {"x86_64", 0, -1}}) {
        EXPECT_EQ(FindDeviceGeneration(c.model), c.generation) << c.model;
        EXPECT_EQ(FindScreenDPI(c.generation), c.dpi) << c.model;
    }
}

TEST(System, ChoosesTheResolutionToDrawAt) {
    auto choose = [](int setting, int generation) {
        int width, height;
        ShellDefaultRenderingResolution(640, 960, setting, generation, width, height);
        return std::pair(width, height);
    };
    // The same setting scales by device: 640 by 960 becomes 384 by 576 at 0.6 and 480 by 720 at
    // 0.75.
    EXPECT_EQ(choose(kFastResolution, kPhone4), std::pair(384, 576));
    EXPECT_EQ(choose(kFastResolution, kUnknownDevice), std::pair(480, 720));
    EXPECT_EQ(choose(kSharpResolution, kTablet1), std::pair(480, 720));
    EXPECT_EQ(choose(k768x1024, kPhone4), std::pair(768, 1024));
    EXPECT_EQ(choose(kNativeResolution, kPhone4), std::pair(640, 960));
}

TEST(System, QueriesTheMachine) {
    App::SteppedMachine machine;
    EXPECT_EQ(GetOperatingSystem(), "Linux 1.0");
    EXPECT_TRUE(IsSystemVersionInRange("1.0", "1.1"));
    // The lower bound belongs to the range and the upper one does not, so 1.0 is outside of 0.5 to
    // 1.0.
    EXPECT_FALSE(IsSystemVersionInRange("0.5", "1.0"));
    EXPECT_EQ(GetInternetReachability(), kReachableViaLocalAreaNetwork);
    machine.network = App::Network::None;
    EXPECT_EQ(GetInternetReachability(), kNotReachable);
    SetIdleTimerEnabled(false);
    EXPECT_TRUE(machine.idleTimerDisabled && !GetIdleTimerEnabled());

    // Only the first language counts: "xx" gives 40 although the "en" behind it is known.
    for (auto [tag, language] :
         {std::pair("zh-Hans", 6), {"pt-BR", 28}, {"iw", 17}, {"hr", 31}, {"xx", 40}, {"", 40}}) {
        machine.device.languages = {tag, "en"};
        EXPECT_EQ(GetSystemLanguage(), language) << tag;
    }
    machine.device.languages.clear();
    EXPECT_EQ(GetSystemLanguage(), kUnknownLanguage);
}
