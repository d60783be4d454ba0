// The sample game as a person at the desk gets it: packed, loaded, played and saved as a picture.
#include "Classes/Main.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/threaded/CommandPayload.h"
#include "Runtime/Player/EngineInterface.h"
#include "Runtime/Player/PlayerAreas.h"
#include "Runtime/Screenshot/Screenshot.h"
#include "Samples/Levels/SampleLevels.h"
#include "Samples/Scripts/SampleScripts.h"
#include "Tests/Support/Pictures.h"
#include <algorithm>
#include <filesystem>
#include <gtest/gtest.h>
#include <unistd.h>

namespace {
/// A level is played for so many frames, and then looks like Pictures/LEVEL.png.
struct Visit {
    const char* level;
    int frames;
};
const Visit kVisits[] = {
    {"Title", 3},  {"Fishing", 3},    {"Day", 30},    {"Night", 10},     {"Gallery", 10}, {"Quay", 95},
    {"Mill", 110}, {"Promenade", 50}, {"Market", 10}, {"Fireworks", 20}, {"Office", 5},   {"Island", 20},
};

const char* const kAPIs[] = {"es3", "es2", "metal"};

#ifdef __SANITIZE_ADDRESS__
constexpr bool kIsSanitized = true; // the sanitizer is slow: a level is played with one graphics library only
#else
constexpr bool kIsSanitized = false;
#endif

/// The level's number, by which graphics libraries and ring sizes are paired differently from level to level.
size_t GetTurn(const Visit& visit) {
    return size_t(std::ranges::find(kVisits, std::string_view(visit.level), &Visit::level) - kVisits);
}

constexpr int kWidth = 216, kHeight = 144;
// Only Metal draws shadows in cascades and softens them, which moves their outlines too.
constexpr double kMostUnlikeShareOnMetal = 0.03;

TestPicture Load(const std::string& path) { return TestPicture::Load(path, kWidth, kHeight); }

/// Each program runs in a child process: the player lives once, and the driver's threads would not survive a fork.
void BecomeSampleProgram() {
    GetPlayerAreas().push_back(RegisterSampleScripts);
    SetReportObserver([](const char* message, int, int32_t) {
        fprintf(stderr, "The sample logs nothing while all is well, but: %s\n", message);
        _exit(1);
    });
}

int Pack(const std::string& folder) {
    BecomeSampleProgram();
    return !PackGame(folder + "/Data", GetSampleLevels());
}

int Play(const std::string& folder, const Visit& visit, const char* api, const std::string& picture,
         const std::vector<const char*>& moreArguments = {}) {
    BecomeSampleProgram();
    for (const char* name : {"XDG_DATA_HOME", "XDG_CACHE_HOME", "XDG_STATE_HOME"}) setenv(name, folder.c_str(), 1);
    const std::string size = std::to_string(kWidth) + "x" + std::to_string(kHeight);
    const std::string frames = std::to_string(visit.frames);
    std::vector<const char*> arguments = {"ulmar",     "--off-screen", "--data",    folder.c_str(), "--level",
                                          visit.level, "--api",        api,         "--size",       size.c_str(),
                                          "--frames",  frames.c_str(), "--picture", picture.c_str()};
    arguments.insert(arguments.end(), moreArguments.begin(), moreArguments.end());
    return UlmarMain(int(arguments.size()), const_cast<char**>(arguments.data()));
}

/// The smallest command ring wraps all the time, and most data is streamed through it.
int PlayThroughTheSmallestRing(const std::string& folder, const Visit& visit, const char* api,
                               const std::string& picture) {
    EngineChooseThreadedDevice(kSmallestRingSize);
    return Play(folder, visit, api, picture);
}

struct SampleGame : testing::Test {
    void SetUp() override {
        if (std::filesystem::exists(s_Folder + "/Data/mainData")) return; // packed once for all levels
        ASSERT_EXIT(exit(Pack(s_Folder)), testing::ExitedWithCode(0), "");
    }
    static void TearDownTestSuite() { std::filesystem::remove_all(s_Folder); }

    static inline const std::string s_Folder = testing::TempDir() + "ulmar-sample-" + std::to_string(getpid());
};
struct SampleLevel : SampleGame, testing::WithParamInterface<Visit> {};
} // namespace

INSTANTIATE_TEST_SUITE_P(All, SampleLevel, testing::ValuesIn(kVisits),
                         [](const auto& info) { return std::string(info.param.level); });

TEST_P(SampleLevel, PlaysWithoutReportsAndMatchesItsPicture) {
    const std::string reference = std::string("Tests/Sample/Pictures/") + GetParam().level + ".png";
    size_t turn = GetTurn(GetParam());
    for (const char* api : kAPIs) {
        if (kIsSanitized && api != kAPIs[GetTurn(GetParam()) % std::size(kAPIs)]) continue;
        SCOPED_TRACE(api);
        const std::string picture = s_Folder + "/" + GetParam().level + "-" + api + ".png";
        ASSERT_EXIT(exit(Play(s_Folder, GetParam(), api, picture)), testing::ExitedWithCode(0), "");
        if (api == kAPIs[0]) KeepPictureIfAsked(picture, reference);

        const TestPicture direct = Load(picture);
        const bool isMetal = api == std::string_view("metal");
        EXPECT_LE(direct.GetShareUnlike(Load(reference)), isMetal ? kMostUnlikeShareOnMetal : kMostUnlikeShare)
            << "Look at it: ./play --level " << GetParam().level << " --frames " << GetParam().frames
            << " --picture FILE";

        const bool hasSmallestRing = turn++ % 2;
        SCOPED_TRACE(hasSmallestRing ? "threaded, through the smallest ring" : "threaded");
        ASSERT_EXIT(exit(hasSmallestRing ? PlayThroughTheSmallestRing(s_Folder, GetParam(), api, picture)
                                         : Play(s_Folder, GetParam(), api, picture, {"--threaded"})),
                    testing::ExitedWithCode(0), "");
        EXPECT_EQ(Load(picture).GetShareUnlike(direct), 0);
    }
}

/// The thread sanitizer runs this, at some twenty seconds a level; the tour does the same for OpenGL ES 3.
TEST_F(SampleGame, StartsThroughTheSmallestRing) {
    const std::string picture = s_Folder + "/ring.png";
    for (const auto& [level, api] : {std::pair("Mill", "es2"), {"Day", "metal"}}) {
        const Visit visit = {level, 4};
        EXPECT_EXIT(exit(PlayThroughTheSmallestRing(s_Folder, visit, api, picture)), testing::ExitedWithCode(0), "")
            << level;
    }
}

TEST_F(SampleGame, TouchesLeadFromTheQuayThroughAllLevelsToTheGallery) {
    const std::vector<const char*> touches = {"--touch", "3:9,9",  "--touch", "9:9,9",
                                              "--touch", "15:9,9", "--touch", "21:9,9"};
    const std::string picture = s_Folder + "/round.png";
    ASSERT_EXIT(exit(Play(s_Folder, {"Quay", 30}, "es3", picture, touches)), testing::ExitedWithCode(0), "");
    EXPECT_LE(Load(picture).GetShareUnlike(Load("Tests/Sample/Pictures/Gallery.png")), kMostUnlikeShare);
}

/// A screenshot is taken in the middle of presenting, and a supersized one draws the scene again there.
TEST_F(SampleGame, AScreenshotOnTwoThreadsShowsTheFrame) {
    const std::string picture = s_Folder + "/first.png", screenshot = s_Folder + "/screenshot.png";
    const auto play = [&](int supersize) {
        RequestScreenshot(screenshot, supersize);
        return Play(s_Folder, {"Night", 1}, "es3", picture, {"--threaded"});
    };
    for (int supersize : {1, 2}) {
        std::filesystem::remove(screenshot);
        ASSERT_EXIT(exit(play(supersize)), testing::ExitedWithCode(0), "");
        EXPECT_LE(Load(screenshot).GetShareUnlike(Load(picture)), kMostUnlikeShare) << supersize;
    }
}

TEST(SampleLevels, AreAllVisited) {
    for (const LevelSource& level : GetSampleLevels())
        EXPECT_TRUE(std::ranges::count(kVisits, level.name, &Visit::level)) << level.name << " needs a row in kVisits";
}
