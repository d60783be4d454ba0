/*
 * Tests the loader from fed bytes to finished files, in memory and through the download cache.
 * Containers are written by the test, fed through LoadedContainer and decoded by a worker, while
 * results become visible when the loaders are updated. Most cases run for both plain and
 * compressed bodies. The rest cover what is special to one form, a full disk, the engine's
 * shutdown and the reuse of the LZMA dictionary.
 */
#include "Runtime/Core/Hash/CRC32.h"
#include "Runtime/Core/MemoryCounters.h"
#include "Runtime/Core/StartupShutdown.h"
#include "Runtime/Core/Time.h"
#include "Runtime/WebContainer/LzmaDecoder.h"
#include "Runtime/WebContainer/LzmaMemory.h"
#include "Runtime/WebContainer/RegisterWebContainers.h"
#include "Tests/Support/Reports.h"
#include "Tests/WebContainer/LoadedContainer.h"
#include "Tests/WebContainer/TestDownloadCache.h"
#include <csignal>
#include <gmock/gmock.h>
#include <sys/resource.h>

using testing::ElementsAre;

/// Pseudo-random letters, which compress to about half their size.
static std::string MakeText(size_t size, uint32_t seed = 1) {
    std::string text(size, 0);
    // The same seed gives the same text. The hundreds digit of the new seed picks one of ten
    // letters: seed 1 becomes 1015568748, whose last three digits 748 give 7 and so "h".
    for (char& c : text) c = char('a' + (seed = seed * 1664525 + 1013904223) % 1000 / 100);
    return text;
}

// The empty file in the middle checks that an entry without bytes neither gets lost nor shifts the
// next one.
static const std::vector<WebContainerFile> kFiles = {
    {"CAB-1", MakeText(250000, 1)}, {"CAB-1.resource", ""}, {"sharedassets0.assets", MakeText(102400 * 3, 2)}};

// Covers the contents in the order of the files, without names, directory or padding. The loader's
// checksum has to be built in the same way, or the tests that pass this value would fail.
static uint32_t HashFiles(const std::vector<WebContainerFile>& files) {
    uint32_t state = CRC32Begin();
    for (const WebContainerFile& file : files) state = CRC32Update(state, file.content.data(), file.content.size());
    return CRC32End(state);
}

struct WebContainerForms : testing::TestWithParam<bool> {
    std::string Write(const std::vector<WebContainerFile>& files, WebContainerOptions options = {}) {
        // The test parameter wins over whatever the caller has set for compression.
        options.compressed = GetParam();
        return WriteWebContainer(files, options);
    }
};
INSTANTIATE_TEST_SUITE_P(, WebContainerForms, testing::Bool(),
                         [](auto& info) { return info.param ? "Compressed" : "Plain"; });

TEST_P(WebContainerForms, FilesComeOutAsTheyWentIn) {
    // From pieces that split the header and the directory at odd places to one piece that holds
    // the whole container.
    for (size_t pieceSize : {777, 131072, 10000000}) {
        LoadedContainer container({}, 0, HashFiles(kFiles));
        container.Load(Write(kFiles), pieceSize);
        ASSERT_EQ(container.loader.GetError(), "");
        EXPECT_TRUE(container.loader.IsDone());
        EXPECT_EQ(container.loader.GetStream()->GetStorageKind(),
                  GetParam() ? kCompressedInMemory : kUncompressedInMemory);
        EXPECT_EQ(container.GetFiles(), kFiles);
    }
}

TEST_P(WebContainerForms, ASuccessfulFinishIsReadyWithoutLevels) {
    LoadedContainer container;
    container.Load(Write({{"a", "1"}}, {.levelsToDownload = 0, .filesOfLevel = {}}));
    EXPECT_TRUE(container.loader.IsDone());
    EXPECT_EQ(container.loader.GetError(), "");
}

TEST_P(WebContainerForms, TheFirstLevelsAreReadyBeforeTheRest) {
    // Large enough for the first level to be decoded while the second is still downloading.
    std::vector<WebContainerFile> files = {{"first", MakeText(300000, 3)}, {"second", MakeText(3000000, 4)}};
    std::string bytes = Write(files, {.levelsToDownload = 1, .filesOfLevel = {1, 1}});
    LoadedContainer container;
    // Half of the plain form is about 1.65 MB, far beyond the 300000 bytes of the first file but
    // short of the end of the second.
    size_t part = bytes.size() / 2;
    container.loader.Feed(bytes.data(), part, false);
    // The worker decodes on its own time, and its progress shows after an update. The loop gives
    // up after about 10 seconds, so a failure does not hang.
    for (int i = 0; i < 1000 && !container.loader.IsDone(); ++i) {
        SleepSeconds(0.01);
        UpdateAllLoaders();
    }
    EXPECT_TRUE(container.loader.IsDone());
    EXPECT_EQ(container.loader.GetLevelsAvailable(), 1);
    // The second file must not be listed yet, although a part of its bytes has arrived.
    EXPECT_THAT(container.GetFiles(), ElementsAre(files[0]));

    container.loader.Feed(bytes.data() + part, bytes.size() - part, true);
    container.loader.WaitAndUpdate();
    EXPECT_EQ(container.loader.GetLevelsAvailable(), 2);
    EXPECT_EQ(container.GetFiles(), files);
}

TEST_P(WebContainerForms, AChecksumIsVerified) {
    TestDownloadCache cache;
    // The first round loads into memory, the second through the cache. The files hold "123456789"
    // together, whose CRC-32 is cbf43926, so the padding between them is not counted.
    for (const char* url : {"", "bundle"}) {
        LoadedContainer container(url, 1, 0xabc);
        container.Load(Write({{"a", "123"}, {"b", "456789"}}));
        EXPECT_EQ(container.loader.GetError(), "CRC Mismatch. Provided abc, calculated cbf43926 from downloaded data. "
                                               "Will not load AssetBundle");
        EXPECT_TRUE(container.loader.IsDone());
    }
    // A wrong checksum must be noticed before the entry is added to the cache.
    EXPECT_THAT(cache.entries, testing::IsEmpty());
}

TEST_P(WebContainerForms, ACachedDownloadReplacesTheLastOne) {
    TestDownloadCache cache;
    const std::string folder = cache.GetEntryPath("bundle", 7);
    CreateDirectory(folder);
    WriteBytesToFile("old", 3, folder + "/old");

    std::string bytes = Write(kFiles);
    { // An abandoned download leaves the old entry alone.
        LoadedContainer container("bundle", 7);
        // The last byte and the end are held back, so this download cannot complete before its
        // loader is released.
        container.loader.Feed(bytes.data(), bytes.size() - 1, false);
        // The worker makes its folder some time after Feed returns, so the test has to wait for
        // the lock.
        for (int i = 0; i < 1000 && !IsFileOrDirectoryInUse(cache.root / "Temp"); ++i) SleepSeconds(0.01);
        EXPECT_TRUE(IsFileOrDirectoryInUse(cache.root / "Temp")); // its lock protects it from being cleaned up
    }
    EXPECT_THAT(cache.List(folder), ElementsAre("old"));
    EXPECT_THAT(cache.List(cache.root / "Temp"), ElementsAre());

    LoadedContainer container("bundle", 7, HashFiles(kFiles));
    container.Load(bytes);
    ASSERT_EQ(container.loader.GetError(), "");
    EXPECT_TRUE(container.loader.IsCached());
    EXPECT_EQ(container.loader.GetStream()->GetEntries().size(), kFiles.size());
    // "old" is gone: the new download replaces the whole folder and isn't merged into it.
    EXPECT_THAT(cache.List(folder), ElementsAre("CAB-1", "CAB-1.resource", "__info", "sharedassets0.assets"));
    for (const WebContainerFile& file : kFiles) {
        std::string content;
        EXPECT_TRUE(ReadTextFile(content, folder + "/" + file.name));
        EXPECT_EQ(content, file.content);
    }
    // The recorded size includes the list of names, not just the 557200 bytes of content.
    EXPECT_EQ(cache.entries[folder], 250000 + 102400 * 3 + GetFileLength(folder + "/__info"));
    EXPECT_THAT(cache.List(cache.root / "Temp"), ElementsAre());
}

TEST_P(WebContainerForms, TheSameDownloadMayComeSeveralTimesAtOnce) {
    TestDownloadCache cache;
    const std::string bytes = Write(kFiles);
    for (int round = 0; round < 20; ++round) {
        // Each element is built in place. A copy would refer to the same loader without retaining
        // it, and both would release it.
        LoadedContainer all[4] = {LoadedContainer("bundle"), LoadedContainer("bundle"), LoadedContainer("bundle"),
                                  LoadedContainer("bundle")};
        // All four get their complete data before the first is waited for, so their workers may
        // finish in any order and move their folders to the same place.
        for (LoadedContainer& each : all) each.loader.Feed(bytes.data(), bytes.size(), true);
        for (LoadedContainer& each : all) {
            each.loader.WaitAndUpdate();
            ASSERT_EQ(each.loader.GetError(), "");
        }
    }
    EXPECT_EQ(cache.List(cache.GetEntryPath("bundle", 0)).size(), kFiles.size() + 1); // with the list of names
    EXPECT_THAT(cache.List(cache.root / "Temp"), ElementsAre());
}

TEST_P(WebContainerForms, WhatTheCacheCannotTakeStaysInMemory) {
    struct {
        const char* what;
        std::string name;
        uint64_t space;
    } cases[] = {
        {"no space", "a", 100},
        {"a folder in the name", "a/b", UINT64_MAX},
        {"a name that the cache uses itself", "__info", UINT64_MAX},
        {"a line break in a name", "a\nb", UINT64_MAX},
        {"two files of one name", "CAB-1", UINT64_MAX},
    };
    for (auto& [what, name, space] : cases) {
        // Declared before the container, so that the loader is released while the cache and its
        // folder still exist.
        TestDownloadCache cache;
        cache.space = space;
        std::vector<WebContainerFile> files = kFiles;
        // The fault sits in the last entry, and the files before it are valid. "CAB-1" is already
        // the name of the first file, and a line break would split a name in the list, which has
        // one name per line.
        files.back().name = name; // its bytes come long after the directory
        LoadedContainer container("bundle", 1);
        container.Load(Write(files));
        EXPECT_EQ(container.loader.GetError(), "") << what;
        EXPECT_FALSE(container.loader.IsCached()) << what;
        EXPECT_EQ(container.GetFiles(), files) << what;
        EXPECT_THAT(cache.entries, testing::IsEmpty()) << what;
        EXPECT_THAT(cache.List(cache.root / "Temp"), ElementsAre()) << what;
    }
    // The cache of the last round removed itself in its destructor. With an address but no cache,
    // the download has to stay in memory.
    LoadedContainer container("bundle", 1); // now there is no cache
    container.Load(Write(kFiles));
    EXPECT_EQ(container.GetFiles(), kFiles);
}

TEST_P(WebContainerForms, NamesStayInTheirFolder) {
    std::vector<WebContainerFile> files = {{"../../out", "1"}, {"/etc/../../abs", "2"}, {"C:\\..\\drive", "3"}};
    TestDownloadCache cache;
    LoadedContainer container("bundle", 1);
    container.Load(Write(files));
    EXPECT_EQ(container.loader.GetError(), "");
    // Each name is reduced to its last part, with slashes and backslashes alike, so nothing is
    // written outside the entry's folder.
    EXPECT_THAT(cache.List(cache.GetEntryPath("bundle", 1)), ElementsAre("__info", "abs", "drive", "out"));
}

TEST(WebContainerLoader, CachedFilesMayComeInAnyOrder) {
    std::vector<WebContainerFile> files = {{"a", MakeText(200000, 1)}, {"b", MakeText(300000, 2)}};
    std::string bytes = WriteWebContainer(files, {.compressed = false});
    // The directory takes 4 + 2 * 10 = 24 bytes, so 24 is where the first file starts. Searching
    // for the name together with this number finds the entry, and + 2 skips the name and its zero.
    // The numbers of "b" follow 10 bytes later: 8 for those of "a" and 2 for the name.
    size_t a = bytes.find(std::string("a\0", 2) + BigEndian(4 + 2 * 10)) + 2, b = a + 10;
    std::swap_ranges(&bytes[a], &bytes[a] + 8, &bytes[b]); // each name gets the other's bytes
    TestDownloadCache cache;
    LoadedContainer container("bundle", 1);
    container.Load(bytes);
    ASSERT_TRUE(container.loader.IsCached());
    std::string content;
    EXPECT_TRUE(ReadTextFile(content, cache.GetEntryPath("bundle", 1) + "/a") && content == files[1].content);
    EXPECT_TRUE(ReadTextFile(content, cache.GetEntryPath("bundle", 1) + "/b") && content == files[0].content);
}

/// Compresses without an end marker, as the bundle tools do: only the decoded size tells where the data ends.
static std::string CompressWithoutEndMarker(const std::string& data) {
    // Keeps just the header, whose properties, dictionary size and decoded size must match the
    // options below, since the raw encoder writes no header of its own.
    std::string result = CompressLzma(data).substr(0, LzmaDecoder::kHeaderSize);
    lzma_options_lzma options;
    lzma_lzma_preset(&options, 0);
    options.dict_size = 8 << 20;
    // Without the flag that allows an end marker, liblzma needs the exact size of the data and
    // writes no marker.
    options.ext_flags = 0;
    options.ext_size_low = uint32_t(data.size()), options.ext_size_high = 0;
    const lzma_filter filters[] = {{LZMA_FILTER_LZMA1EXT, &options}, {LZMA_VLI_UNKNOWN, nullptr}};
    size_t size = result.size();
    // Leaves room for data that doesn't shrink. The encoder starts writing at size, behind the
    // header, and moves it to the end of its output.
    result.resize(size + data.size() + 65536);
    EXPECT_EQ(lzma_raw_buffer_encode(filters, nullptr, reinterpret_cast<const uint8_t*>(data.data()), data.size(),
                                     reinterpret_cast<uint8_t*>(result.data()), &size, result.size()),
              LZMA_OK);
    result.resize(size);
    return result;
}

TEST(WebContainerLoader, WhatFollowsTheCompressedBodyIsIgnored) {
    // For one file with a name of one letter the directory takes 14 bytes, padded to 16. With
    // 262144 - 16 bytes of text the body is exactly 262144 bytes long.
    for (size_t size : {10, 262144 - 16, 300000}) { // also a body that just fills the decoder's buffer
        std::vector<WebContainerFile> files = {{"a", MakeText(size)}};
        std::string plain = WriteWebContainer(files, {.compressed = false}), packed = WriteWebContainer(files);
        size_t headerSize = plain.find(BigEndian(1) + "a");
        // The empty rest checks that the data may simply stop, the other that the decoder doesn't
        // take further bytes for its own.
        for (const char* rest : {"", "and more"}) {
            LoadedContainer container;
            container.Load(packed.substr(0, headerSize) + CompressWithoutEndMarker(plain.substr(headerSize)) + rest);
            ASSERT_EQ(container.loader.GetError(), "") << size << rest;
            EXPECT_EQ(container.GetFiles(), files);
        }
    }
}

TEST(WebContainerLoader, AFullDiskFailsTheDownload) {
    // Going over the file size limit raises this signal, which would end the process. When it is
    // ignored, the write fails with an error instead, much as on a full disk.
    signal(SIGXFSZ, SIG_IGN);
    rlimit old, full = {200000, 0};
    getrlimit(RLIMIT_FSIZE, &old);
    // Only the soft limit is lowered. An ordinary process could not raise a lowered hard limit
    // again.
    full.rlim_max = old.rlim_max;
    setrlimit(RLIMIT_FSIZE, &full);
    TestDownloadCache cache;
    LoadedContainer container("bundle", 1);
    container.Load(WriteWebContainer({{"a", MakeText(1000000)}}, {.compressed = false}));
    // The limit holds for the whole process, so it is lifted before anything else is written.
    setrlimit(RLIMIT_FSIZE, &old);
    EXPECT_EQ(container.loader.GetError(), "Couldn't write to cache file!");
    EXPECT_THAT(cache.entries, testing::IsEmpty());
    EXPECT_THAT(cache.List(cache.root / "Temp"), ElementsAre());
    TakeReports();
}

TEST(WebContainerLoader, DownloadsEndWithTheEngine) {
    RegisterWebContainers();
    // Runs the shutdown once before counting, so that memory kept from earlier tests is not part
    // of the comparison.
    RunShutdownCallbacks();
    long blocks = CountBlocks(MemLabel::File);
    {
        std::string bytes = WriteWebContainer(kFiles);
        LoadedContainer first, second;
        first.loader.Feed(bytes.data(), bytes.size() / 2, false);
        // Ends the workers while the first download is half fed. It must stay unfinished and not
        // be taken for a complete one.
        RunShutdownCallbacks();
        EXPECT_FALSE(first.loader.IsDone());
        std::string more(kChunkSize * 20, 'x');
        second.loader.Feed(more.data(), more.size(), true); // its worker has ended: must not block
        UpdateAllLoaders();
    }
    RunShutdownCallbacks();
    // Both loaders are released by now, so the bytes that were fed but never decoded must have
    // been freed too.
    EXPECT_EQ(CountBlocks(MemLabel::File), blocks);
}

TEST(LzmaMemory, DownloadsShareOneDictionary) {
    const size_t size = 8 << 20;
    // The second block is requested while the first is in use, so the two must differ.
    void *first = LzmaAlloc(size), *second = LzmaAlloc(size);
    EXPECT_NE(first, second);
    LzmaFree(first);
    // A returned block is kept and handed out again for the same size, so downloads that follow
    // each other don't allocate a new dictionary each time.
    EXPECT_EQ(LzmaAlloc(size), first);
    LzmaFree(first);
    LzmaFree(second);
    LzmaFree(nullptr);
    // Comes after all blocks are returned, and gives up the one that was kept for reuse.
    FreeSharedLzmaDictionary();
}
