/*
 * Checks how the words of a command line become PlayOptions, and when a Rehearsal made from them
 * counts as failed. Each test has a temporary folder that passes for a game and sends its words
 * through Parse. Mistakes come back as text in the error field, which is empty when all went well.
 */
#include "Classes/Rehearsal.h"
#include "Tests/Support/TemporaryFolder.h"
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {
struct PlayOptionsTest : testing::Test {
    const TemporaryFolder folder;
    PlayOptionsTest() {
        std::filesystem::create_directories(folder / "Data");
        // This one file is enough for the folder to be accepted as a game.
        std::ofstream(folder / "Data/mainData") << "x";
    }

    // Adds the game folder unless the test leaves it out. The pointers in argv point into words,
    // so words must be complete before they are collected; "play" takes the place of the program
    // name.
    PlayOptions Parse(std::vector<std::string> words, bool withGame = true) {
        if (withGame) words.insert(words.end(), {"--data", folder.path});
        std::vector<const char*> argv = {"play"};
        for (const std::string& word : words) argv.push_back(word.c_str());
        return ParsePlayOptions(int(argv.size()), argv.data());
    }
};
} // namespace

TEST_F(PlayOptionsTest, FindTheGame) {
    // The folder itself, its Data folder and a path with ".." must all lead to the same bundle
    // folder.
    for (const char* way : {"", "Data", "Data/", "Data/../"}) {
        PlayOptions options = Parse({"--data", folder / way}, false);
        EXPECT_EQ(options.error, "") << way;
        EXPECT_EQ(options.bundleFolder, folder.path) << way;
    }
    EXPECT_THAT(Parse({"--data", folder / "nowhere"}, false).error, HasSubstr("There is no game in " + folder.path));
    EXPECT_THAT(Parse({}, false).error, HasSubstr("Say with --data where it is"));
}

TEST_F(PlayOptionsTest, ReadWhatIsAsked) {
    PlayOptions options = Parse({"--api", "es2", "--size", "320x480.5", "--frames", "20", "--picture", "a.png",
                                 "-batchmode", "--touch", "3:10,20", "--touch", "5-9:1,2-3.5,4", "--touch", "5-9:1,2"});
    EXPECT_EQ(options.error, "");
    EXPECT_EQ(options.highestAPI, 2);
    EXPECT_EQ(options.size, (App::Size{320, 480.5}));
    EXPECT_EQ(options.frames, 20);
    ASSERT_EQ(options.touches.size(), 3u);
    // A touch without a range, at frame 3, ends at frame 4.
    EXPECT_EQ(options.touches[0].lastFrame, 4);
    EXPECT_EQ(options.touches[1].to, (App::Point{3.5, 4}));
    EXPECT_EQ(options.touches[2].lastFrame, 9);
    // A touch without a second point ends where it began.
    EXPECT_EQ(options.touches[2].to, (App::Point{1, 2}));
}

TEST_F(PlayOptionsTest, RefuseWhatMakesNoSense) {
    const std::vector<std::string> cases[] = {{"--frames", "0"},          {"--frames", "5x"},  {"--api", "vulkan"},
                                              {"--size", "10"},           {"--size", "nanx5"}, {"--touch", "0:1,1"},
                                              {"--touch", "9-9:1,2-3,4"}, {"--touch", "3:10"}, {"--sound", "on"},
                                              {"--picture", "a.jpg"}};
    // Each message has to name the option at fault, which is the first word of the case.
    for (const auto& words : cases) EXPECT_THAT(Parse(words).error, HasSubstr(words[0])) << words[1];
    // Here the option is the last word, so its value is missing.
    EXPECT_THAT(Parse({"--picture"}, false).error, HasSubstr("--picture"));
}

TEST_F(PlayOptionsTest, APictureIsMissedWhenTheGameEndsBeforeItsFrame) {
    // No frame runs in either rehearsal, but only the first owes a picture.
    EXPECT_TRUE(Rehearsal(Parse({"--picture", "a.png"})).HasFailed());
    EXPECT_FALSE(Rehearsal(Parse({"--frames", "9"})).HasFailed());
}
