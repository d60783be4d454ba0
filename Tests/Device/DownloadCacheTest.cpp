/*
 * Checks the download cache on disk: keys made from addresses, info files, expiry, making room,
 * and taking over a finished download. The fixture points XDG_STATE_HOME to a temporary folder, so
 * the cache root lies inside it, and MakeEntry builds entries under "Shared". Tests that create a
 * Cache wait for its index before they look at sizes or folders.
 */
#include "Runtime/Core/Files/File.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Device/CacheInfoFile.h"
#include "Runtime/Device/CachingManager.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/TemporaryFolder.h"
#include <cstdlib>
#include <ctime>
#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {
struct DownloadCacheTest : testing::Test {
    const TemporaryFolder home;
    DownloadCacheTest() {
        // Has to be set before GetCacheRoot is called, so that the root lies in the temporary
        // folder.
        setenv("XDG_STATE_HOME", home.path.c_str(), 1);
        root = GetCacheRoot();
    }
    ~DownloadCacheTest() override { unsetenv("XDG_STATE_HOME"); }
    std::string root;

    /// A cached download of that size. It has an info file unless the time of writing is 0.
    std::string MakeEntry(const std::string& name, int64_t written, size_t size = 10) {
        const std::string folder = root + "/Shared/" + name;
        CreateDirectoryRecursive(folder);
        const std::string bytes(size, 'x');
        WriteBytesToFile(bytes.data(), size, folder + "/level");
        if (written) WriteEntryInfo(folder, {"level"}, written);
        return folder;
    }
};
} // namespace

TEST_F(DownloadCacheTest, KeysHashTheLastPartOfTheAddress) {
    const std::string key = GetCacheKey("http://a.example/x/farm.data", 0);
    EXPECT_EQ(key.size(), 40u);
    EXPECT_EQ(GetCacheKey("http://b.example/farm.data?user=1", 0), key);
    // The query is cut off before the last slash is looked for, or the key would be made from
    // "other".
    EXPECT_EQ(GetCacheKey("http://b.example/farm.data?from=/other", 0), key);
    EXPECT_NE(GetCacheKey("http://a.example/x/farm.data", 2), key);
    // A version other than 0 enters the key as "@" and the number behind the name.
    EXPECT_EQ(GetCacheKey("farm.data@2", 0), GetCacheKey("farm.data", 2));
}

TEST_F(DownloadCacheTest, IncompleteInfoFilesAreRefused) {
    const std::string folder = MakeEntry("a", 5'000'000'000);
    int64_t time;
    std::vector<std::string> names;
    ASSERT_TRUE(ReadEntryInfo(folder, time, &names));
    EXPECT_EQ(time, 5'000'000'000) << "after 2038, too";
    EXPECT_THAT(names, ElementsAre("level"));
    // An empty file, one that stops early, a first line other than -1, fewer names than the count
    // of 2, and a negative count.
    for (const char* broken : {"", "-1\n", "-1\n5\n", "1700000000\n1\n0\n", "-1\n5\n2\nonly one\n", "-1\n5\n-3\n"}) {
        WriteBytesToFile(broken, strlen(broken), folder + "/__info");
        EXPECT_FALSE(ReadEntryInfo(folder, time, &names)) << broken;
    }
}

TEST_F(DownloadCacheTest, EntriesExpireAfter150Days) {
    // An entry one second older than this has expired. The young one gets a minute to spare, so it
    // can't expire while the test runs.
    const int64_t limit = time(nullptr) - Cache::kExpirationDelay;
    const std::string old = MakeEntry("old", limit - 1), young = MakeEntry("young", limit + 60),
                      unknown = MakeEntry("unknown", 0);
    Cache cache(root + "/Shared", 1000);
    cache.WaitForIndex();
    EXPECT_FALSE(IsDirectoryCreated(old));
    EXPECT_TRUE(IsDirectoryCreated(young) && IsDirectoryCreated(unknown));
    // An entry without an info file has no known age, so it is kept and its size still counts.
    EXPECT_EQ(cache.GetUsedBytes(), GetFolderSize(young) + GetFolderSize(unknown));
    std::string info;
    ASSERT_TRUE(ReadTextFile(info, root + "/Shared/__info"));
    EXPECT_TRUE(info.ends_with("\n1\n0\n")) << info;
}

TEST_F(DownloadCacheTest, TheOldestGoFirstWhenSpaceRunsOut) {
    const int64_t now = time(nullptr);
    Cache cache(root + "/Shared", 1000);
    cache.WaitForIndex();
    const std::string used = MakeEntry("used", now - 30), first = MakeEntry("first", now - 20),
                      second = MakeEntry("second", now - 20), last = MakeEntry("last", now);
    // The sizes are given by the caller and not measured: 4 × 250 fill the 1000 bytes, though the
    // files hold 10 each.
    for (const std::string& folder : {used, last, first, second}) cache.AddEntry(folder, 250);
    File lock;
    ASSERT_TRUE(lock.Open(used + "/level", kReadFile) && lock.Lock());

    EXPECT_TRUE(cache.EnsureSpace(0));
    // Freeing 200 bytes takes one entry of 250. The oldest is locked, so one of the two next
    // oldest goes.
    EXPECT_TRUE(cache.EnsureSpace(200));
    EXPECT_TRUE(IsDirectoryCreated(used) && IsDirectoryCreated(second)) << "one is in use, the other didn't have to go";
    EXPECT_FALSE(IsDirectoryCreated(first));

    cache.AddEntry(last, 300); // downloaded again
    // The new size replaces the old one of the same folder: 750 - 250 + 300 = 800.
    EXPECT_EQ(cache.GetUsedBytes(), 800u);
    // The locked 250 bytes leave room for just 750, so this fails, but the entries that could be
    // deleted are gone.
    EXPECT_FALSE(cache.EnsureSpace(800));
    EXPECT_EQ(cache.GetUsedBytes(), 250u);
}

TEST_F(DownloadCacheTest, TakesADownloadAndDeletesOldTemporaryFolders) {
    const std::string leftover = root + "/Temp/leftover", busy = root + "/Temp/busy";
    CreateDirectoryRecursive(leftover);
    CreateDirectoryRecursive(busy);
    // The held lock marks the folder as still being used.
    File lock;
    ASSERT_TRUE(lock.Open(busy + "/__lock", kWriteNewFile) && lock.Lock());

    CachingManager manager;
    EXPECT_TRUE(IsDirectoryCreated(leftover)) << "nothing was downloaded yet";
    // Making the first temporary folder triggers the cleanup, which spares the locked one.
    const std::string folder = manager.MakeTempDownloadFolder();
    EXPECT_TRUE(IsDirectoryCreated(folder) && folder.starts_with(root + "/Temp/"));
    EXPECT_FALSE(IsDirectoryCreated(leftover));
    EXPECT_TRUE(IsDirectoryCreated(busy));

    // The order of a finished download: write the info file, move the folder to its final place,
    // then add it to the cache. The info file is all it holds, so its size is the whole usage.
    const size_t infoSize = manager.WriteEntryInfoNow(folder, {});
    const std::string place = manager.GetEntryPath("http://a.example/farm.data", 1);
    ASSERT_TRUE(infoSize && RenameFile(folder, place));
    manager.AddEntry(place, infoSize);
    EXPECT_EQ(manager.GetCurrentCache().GetUsedBytes(), infoSize);
}
