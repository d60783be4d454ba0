#include "Platform/App/System/Preferences.h"
#include "Platform/App/System/ReplaceFile.h"
#include "Tests/Support/TemporaryFolder.h"
#include <cmath>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace App;

namespace {
struct PreferencesTest : testing::Test {
    const TemporaryFolder folder;
    const std::string path = folder / "in a folder/Preferences.plist";
};
} // namespace

TEST_F(PreferencesTest, KeepEveryKindOfValueBetweenRuns) {
    const Property::Dictionary values = {
        {"int", {int64_t(-5)}},
        {"least", {INT64_MIN}},
        {"float", {double(0.1f)}},
        {"infinite", {INFINITY}},
        {"yes", {true}},
        {"empty", {std::string()}},
        {"text", {std::string(" <a & b>\r\n\x01 \xC3\xA4 \xF0\x9F\x98\x80 ")}},
        {"data", {Property::Data{0, 1, 255}}},
        {"nested", {Property::Array{{int64_t(1)}, {Property::Dictionary{{"a", {2.5}}}}}}},
    };
    Preferences first, second;
    first.Open(path);
    for (const auto& [key, value] : values) first.Set(key, value);
    ASSERT_TRUE(first.Synchronize());
    second.Open(path);
    for (const auto& [key, value] : values) EXPECT_EQ(second.Get(key), value) << key;
    EXPECT_EQ(second.GetAll().size(), values.size());
}

TEST_F(PreferencesTest, AnInterruptedOrImpossibleWriteLosesNothing) {
    Preferences preferences;
    preferences.Open(path);
    preferences.Set("coins", {int64_t(7)});
    ASSERT_TRUE(preferences.Synchronize());

    std::filesystem::rename(folder / "in a folder", folder / "moved");
    std::ofstream(folder / "in a folder") << "a file where the folder was";
    preferences.Set("coins", {int64_t(8)});
    EXPECT_FALSE(preferences.Synchronize());
    std::filesystem::remove(folder / "in a folder");
    std::filesystem::rename(folder / "moved", folder / "in a folder");

    Preferences other;
    other.Open(path);
    EXPECT_EQ(other.Get("coins").ToInt(), 7);
    EXPECT_TRUE(preferences.Synchronize());
    other.Open(path);
    EXPECT_EQ(other.Get("coins").ToInt(), 8);
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder / "in a folder"), {}), 1)
        << "a temporary file was left behind";
}

TEST_F(PreferencesTest, AnotherThreadWritesWhileTheyChange) {
    Preferences first, second;
    first.Open(path);
    first.Set("coins", {int64_t(7)});
    EXPECT_TRUE(first.BeginSynchronizing());
    first.Set("gems", {int64_t(1)});
    EXPECT_TRUE(first.Synchronize());
    EXPECT_FALSE(first.HasUnsavedChanges());
    second.Open(path);
    EXPECT_EQ(second.GetAll(), first.GetAll());

    first.Open("/dev/null/file");
    first.Set("coins", {int64_t(8)});
    EXPECT_TRUE(first.BeginSynchronizing());
    EXPECT_FALSE(first.Synchronize()) << "what the thread could not write is still to be written";
}

TEST_F(PreferencesTest, AKilledProcessLeavesTheOldValuesOrTheNew) {
    for (int round = 0; round < 20; ++round) {
        int written[2];
        ASSERT_EQ(pipe(written), 0);
        const pid_t writer = fork();
        if (writer == 0) {
            Preferences preferences;
            preferences.Open(path);
            preferences.Set("much", {Property::Data(100000)});
            for (int64_t value = 1;; ++value) {
                preferences.Set("first", {value});
                preferences.Set("second", {value});
                if (!preferences.Synchronize() || write(written[1], "", 1) != 1) _exit(1);
            }
        }
        char byte;
        EXPECT_EQ(read(written[0], &byte, 1), 1); // by now it writes the next values
        kill(writer, SIGKILL);
        waitpid(writer, nullptr, 0);
        close(written[0]);
        close(written[1]);

        Preferences left;
        left.Open(path);
        EXPECT_GT(left.Get("first").ToInt(), 0);
        EXPECT_EQ(left.Get("first"), left.Get("second"));
    }
    EXPECT_LE(std::distance(std::filesystem::directory_iterator(folder / "in a folder"), {}), 2)
        << "temporary files pile up";
}

TEST_F(PreferencesTest, TwoCopiesOfAProgramKeepEachOthersChanges) {
    Preferences first, second;
    first.Open(path);
    for (const char* key : {"both", "removed", "kept"}) first.Set(key, {int64_t(0)});
    ASSERT_TRUE(first.Synchronize());
    second.Open(path);

    first.Set("both", {int64_t(1)});
    first.Set("first", {int64_t(1)});
    first.Remove("removed");
    ASSERT_TRUE(first.Synchronize());
    second.Set("both", {int64_t(2)});
    second.Set("second", {int64_t(2)});
    ASSERT_TRUE(second.Synchronize());

    Preferences next;
    next.Open(path);
    const Property::Dictionary expected = {
        {"both", {int64_t(2)}}, {"first", {int64_t(1)}}, {"kept", {int64_t(0)}}, {"second", {int64_t(2)}}};
    EXPECT_EQ(next.GetAll(), expected);

    std::filesystem::remove(path);
    second.Set("both", {int64_t(3)});
    ASSERT_TRUE(second.Synchronize());
    next.Open(path);
    EXPECT_EQ(next.Get("kept").ToInt(-1), 0) << "without a file, all is written again";
}

TEST_F(PreferencesTest, ALinkStaysAndItsTargetIsReplaced) {
    std::filesystem::create_directories(folder / "in a folder");
    std::filesystem::create_symlink("../elsewhere/file", path);
    Preferences preferences;
    for (int64_t value : {1, 2}) {
        preferences.Open(path);
        preferences.Set("value", {value});
        ASSERT_TRUE(preferences.Synchronize());
        EXPECT_TRUE(std::filesystem::is_symlink(path));
        EXPECT_EQ(ReadProperties(folder / "elsewhere/file")["value"].ToInt(), value);
    }

    const std::string pipe = folder / "pipe";
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    EXPECT_FALSE(ReplaceFile(pipe, "devices and pipes aren't replaced"));
    EXPECT_TRUE(std::filesystem::is_fifo(pipe));
}

TEST(Properties, BrokenListsAreNone) {
    for (std::string_view bytes : {"", "bplist00", "<plist>", "<plist><dict><key>a</key></dict></plist>", "<?xml", "x"})
        EXPECT_TRUE(ParseProperties(bytes)["a"].IsNone()) << bytes;
    Property list = ParseProperties("<plist version=\"1.0\"><dict><key>UIStatusBarHidden</key><true/>"
                                    "<key>n</key><integer>-3</integer></dict></plist>");
    EXPECT_TRUE(list["UIStatusBarHidden"].ToBool());
    EXPECT_EQ(list["n"].ToInt(), -3);
}

TEST_F(PreferencesTest, AFileThatCannotBeReadIsKeptAside) {
    Preferences first;
    EXPECT_EQ(first.Open(path), "");
    first.Set("coins", {int64_t(7)});
    ASSERT_TRUE(first.Synchronize());
    const uintmax_t cutSize = std::filesystem::file_size(path) - 1;
    std::filesystem::resize_file(path, cutSize);

    Preferences second;
    EXPECT_NE(second.Open(path).find(path + ".damaged"), std::string::npos);
    std::filesystem::create_directory(path); // now a folder has the file's name
    EXPECT_NE(second.Open(path).find(path + ".damaged2"), std::string::npos);
    second.Set("gems", {int64_t(1)});
    EXPECT_TRUE(second.Synchronize());
    EXPECT_EQ(std::filesystem::file_size(path + ".damaged"), cutSize);

    std::fstream file(path, std::ios::in | std::ios::out | std::ios::binary);
    std::string bytes(std::filesystem::file_size(path), 0);
    file.read(bytes.data(), std::ssize(bytes));
    file.seekp(std::ptrdiff_t(bytes.find("gems"))).put('\0').flush();
    EXPECT_NE(second.Open(path).find(path + ".damaged3"), std::string::npos);
}

TEST(Properties, DeepNestingIsRefused) {
    constexpr int kDepth = 30000;
    std::string xml = "<plist>";
    for (int i = 0; i < 2 * kDepth; ++i) xml += i < kDepth ? "<array>" : "</array>";
    EXPECT_TRUE(ParseProperties(xml + "</plist>").IsNone());

    // Each array holds the next one; references have two bytes and offsets four.
    auto bigEndian = [](uint64_t number, int size) {
        std::string bytes;
        while (size--) bytes += char(number >> 8 * size);
        return bytes;
    };
    auto makeBinary = [&](int depth) {
        std::string objects = "bplist00", offsets;
        for (int i = 0; i < depth; ++i) {
            offsets += bigEndian(objects.size(), 4);
            objects += i + 1 < depth ? "\xA1" + bigEndian(i + 1, 2) : "\xA0";
        }
        return objects + offsets + bigEndian(0x0402, 8) + bigEndian(depth, 8) + bigEndian(0, 8) +
               bigEndian(objects.size(), 8);
    };
    EXPECT_FALSE(ParseProperties(makeBinary(10)).IsNone());
    EXPECT_TRUE(ParseProperties(makeBinary(kDepth)).IsNone());

    const TemporaryFolder folder;
    const std::string path = folder / "wide";
    const Property wide = {Property::Array(kDepth, {Property::Array{{Property::Dictionary{{"n", {int64_t(1)}}}}}})};
    ASSERT_TRUE(WriteProperties(wide, path));
    EXPECT_EQ(ReadProperties(path), wide) << "many arrays and dictionaries, but few inside each other";
}
