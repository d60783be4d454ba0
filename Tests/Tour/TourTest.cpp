// The sample on an upright phone, played by finger from the title screen on.
#include "Classes/Rehearsal.h"
#include "Runtime/GfxDevice/threaded/CommandPayload.h"
#include "Runtime/Player/EngineInterface.h"
#include "Samples/Levels/SampleLevels.h"
#include "Samples/Scripts/Harbour/Shipowner.h"
#include "Samples/Scripts/Title/WayBack.h"
#include "ScriptApi/Services/Application.h"
#include "Tests/Soak/SampleInShell.h"
#include "Tests/Soak/Soak.h"
#include "Tests/Support/Pictures.h"
#include "Tests/Support/Reports.h"
#include "Toolkit/Events/UICamera.h"
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>

namespace Api = UlmarEngine;

namespace {
constexpr int kWidth = 120, kHeight = 200;

// Plays the sample with one finger. The game is a member and so is built before the constructor's
// body runs its first frames.
struct Visitor {
    Visitor() { game.RunFrames(2); }

    void Tap(App::Point point) {
        const int finger = game.machine.PressFinger(point);
        game.RunFrames();
        game.machine.LiftFinger(finger);
        // The frames after the lift give the click time to load another level, on which the
        // callers rely.
        game.RunFrames(4);
    }
    void TapButton(const std::string& name) {
        // The button must be in the loaded level, since its name is looked up there.
        const Api::Vector3 place = Api::GameObject::Find(name + " button")->transform()->position();
        const Api::Vector3 pixel = Api::Brix::UICamera::mainCamera()->WorldToScreenPoint(place);
        // The camera counts pixels from the bottom and the machine from the top, so a height of
        // 150 becomes 200 - 150 = 50.
        Tap({pixel.x, kHeight - pixel.y});
    }
    void TapMenu() { Tap({WayBack::GetPlace().center().x, WayBack::GetPlace().center().y}); }

    SampleInShell game{{.size = {kWidth, kHeight}}};
};

// The level's name also names its reference picture. Small differences are allowed, up to a share
// of unlike pixels.
void ExpectLevel(const std::string& level) {
    ASSERT_EQ(Api::Application::loadedLevelName().Utf8(), level);
    const std::string picture = GetScratchFolder() + "/Tour.png", reference = "Tests/Tour/Pictures/" + level + ".png";
    ASSERT_TRUE(SavePictureOfScreen(picture));
    KeepPictureIfAsked(picture, reference);
    const TestPicture expected = TestPicture::Load(reference, kWidth, kHeight);
    EXPECT_LE(TestPicture::Load(picture, kWidth, kHeight).GetShareUnlike(expected), kMostUnlikeShare) << level;
}

void TakeTour() {
    const std::vector<LevelSource> levels = GetSampleLevels();
    Visitor visitor;
    ExpectLevel("Title");
    // The first level is the title screen, where the tour starts. Each other level has a button of
    // its own name there, except Fishing, which is behind "Play".
    for (const LevelSource& level : std::span(levels).subspan(1)) {
        visitor.TapButton(level.name == "Fishing" ? "Play" : level.name);
        ExpectLevel(level.name);
        visitor.TapMenu();
        // The next button exists only on the title screen, so the tour cannot go on from
        // elsewhere.
        ASSERT_EQ(Api::Application::loadedLevelName(), "Title") << "from " << level.name;
    }
}

std::string ReadPurse() { return Api::Object::FindObjectOfType<Shipowner>()->purse->text().Utf8(); }

// Starts a new game, checks the purse it loads, and sends one boat. The wait ends as soon as the
// purse changes, or after 100 frames of 0.2 seconds, which is 20 seconds of game time.
void GoFishing(const std::string& purseBefore, const std::string& purseAfter) {
    constexpr int kMostFrames = 100;
    constexpr double kLongFrame = 0.2; // seconds
    Visitor visitor;
    visitor.TapButton("Play");
    EXPECT_EQ(ReadPurse(), purseBefore);
    visitor.TapButton("Send a boat");
    for (int frame = 0; frame < kMostFrames && ReadPurse() == purseBefore; ++frame) {
        // The clock moves before the frame, so that this frame already sees the longer step.
        visitor.game.machine.time += kLongFrame;
        visitor.game.RunFrames();
    }
    EXPECT_EQ(ReadPurse(), purseAfter);
}
} // namespace

TEST(Tour, AFingerReachesEveryLevelAndComesBack) { PlayInChild(TakeTour); }

/// The smallest ring of device commands wraps all the time. CI also runs this with the thread sanitizer.
TEST(Tour, LooksTheSameOnTwoThreads) {
    PlayInChild([] {
        // The device has to be chosen before the tour starts the game.
        EngineChooseThreadedDevice(kSmallestRingSize);
        TakeTour();
    });
}

TEST(Fishing, WhatABoatEarnsIsThereAtTheNextStart) {
    const std::string saves = GetPackedSample() + "/Saves";
    // Both days use the same folder, so the second can start with 12 $ only if the first one saved
    // it.
    for (const auto& day : {std::pair("0 $", "12 $"), {"12 $", "24 $"}})
        PlayInChild([&] {
            // The folder must be set before the game starts and reads its save.
            setenv("XDG_DATA_HOME", saves.c_str(), 1);
            GoFishing(day.first, day.second);
        });
}

TEST(Fishing, GoesOnAfterTheSaveWasDamaged) {
    // A folder apart from that of the test above, so that the first game starts with an empty
    // purse.
    const std::string home = GetPackedSample() + "/Damaged saves";
    const auto fish = [&](const char* purseBefore, const char* purseAfter, size_t reports) {
        PlayInChild([&] {
            setenv("XDG_DATA_HOME", home.c_str(), 1);
            GoFishing(purseBefore, purseAfter);
            EXPECT_EQ(TakeReports().size(), reports);
        });
    };
    fish("0 $", "12 $", 0);
    // The first game has created this folder, so it has to run before the path is looked up.
    const std::filesystem::path folder = std::filesystem::directory_iterator(home)->path(),
                                save = folder / "harbour.sav";
    std::filesystem::resize_file(save, std::filesystem::file_size(save) - 1); // the coins stay intact
    fish("12 $", "24 $", 1);
    // Now nothing can be read, so the game starts again from 0 $ and reports it once.
    std::ofstream(save) << "damage";
    fish("0 $", "12 $", 1);
    // The save written after the damage loads without a report.
    fish("12 $", "24 $", 0);
    EXPECT_TRUE(std::filesystem::exists(folder / "harbour.sav.damaged"));
    // The second damaged save gets a name of its own and does not replace the first.
    EXPECT_TRUE(std::filesystem::exists(folder / "harbour.sav.damaged2"));
}
