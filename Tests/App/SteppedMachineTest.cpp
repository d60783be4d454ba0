#include "Platform/App/SteppedMachine.h"
#include "Platform/App/Clock.h"
#include "Platform/App/MainLoop.h"
#include "Platform/App/Notifications.h"
#include "Platform/App/System/Environment.h"
#include "Tests/Support/RunUntil.h"
#include "Tests/Support/TemporaryFolder.h"
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>

using namespace App;
using testing::ElementsAre;

namespace {
struct Delegate : ApplicationDelegate {
    std::vector<std::string> heard;
    void DidFinishLaunching(const LaunchOptions&) override { heard.push_back("launched"); }
    void DidBecomeActive() override { heard.push_back("active"); }
    void WillResignActive() override { heard.push_back("inactive"); }
    void DidEnterBackground() override { heard.push_back("background"); }
    void WillEnterForeground() override { heard.push_back("foreground"); }
    void WillTerminate() override { heard.push_back("terminated"); }
};
} // namespace

TEST(Application, TellsItsDelegateAndObserversOfEachStepOnce) {
    SteppedMachine machine;
    Delegate delegate;
    int activations = 0;
    Observe(kDidBecomeActive, &machine, [&](const Notification&) { ++activations; });
    Launch(delegate);
    Activate();
    Activate();
    EnterBackground();
    Activate();
    Terminate();
    Terminate();
    StopObserving(&machine);
    EXPECT_THAT(delegate.heard, ElementsAre("launched", "active", "inactive", "background", "foreground", "active",
                                            "inactive", "background", "terminated"));
    EXPECT_EQ(activations, 2);
}

TEST(MainLoop, DisplayLinksTickAtTheirIntervalAndWorkRunsWhenItIsDue) {
    SteppedMachine machine;
    int everyFrame = 0, everySecond = 0, late = 0;
    DisplayLink one([&] { ++everyFrame; }), two([&] { ++everySecond; });
    two.frameInterval = 2;
    RunOnMainThread([&] { ++late; }, 0.5);
    machine.Step(6);
    one.paused = true;
    machine.Step(2);
    EXPECT_EQ(everyFrame, 6);
    EXPECT_EQ(everySecond, 4);
    EXPECT_EQ(late, 0);
    machine.time += 0.5;
    machine.Step();
    EXPECT_EQ(late, 1);
}

TEST(MainLoop, WorkAskedForByWorkWaitsForTheNextPass) {
    SteppedMachine machine;
    std::string order;
    RunOnMainThread([&] {
        RunOnMainThread([&] { order += 'c'; });
        order += 'a';
    });
    RunOnMainThread([&] { order += 'b'; });
    machine.Step();
    EXPECT_EQ(order, "ab");
    machine.Step();
    EXPECT_EQ(order, "abc");
}

TEST(Desktop, OpensAnAddressAsItStandsWithTheUsersOwnSettings) {
    namespace fs = std::filesystem;
    const TemporaryFolder folder;
    const std::string said = folder / "said";
    std::ofstream(folder / "xdg-open") << "#!/bin/sh\n"
                                          "printf '%s %s' \"$1\" \"$XDG_CONFIG_HOME\" > \"$0.part\"\n"
                                          "mv \"$0.part\" '" +
                                              said + "'\n";
    fs::permissions(folder / "xdg-open", fs::perms::owner_all);
    const std::string path = getenv("PATH");
    setenv("PATH", (folder.path + ":" + path).c_str(), true);
    setenv("XDG_CONFIG_HOME", "/home/ada/settings", true);
    SetConfigFolder("/games/settings");

    SteppedMachine machine;
    const std::string address = "https://example.com/?q=$(id);'a b'&x=%20#top";
    EXPECT_TRUE(machine.Machine::OpenURL(address));
    EXPECT_TRUE(RunUntil([] {}, [&] { return fs::exists(said); }));
    std::string line;
    std::getline(std::ifstream(said), line);
    EXPECT_EQ(line, address + " /home/ada/settings");
    for (const char* refused : {"", "page.html", "/page:1", ":", "--help", "-a:b"})
        EXPECT_FALSE(machine.Machine::OpenURL(refused)) << refused;

    unsetenv("XDG_CONFIG_HOME");
    setenv("PATH", path.c_str(), true);
}
