/*
 * Tests how files are read through cache blocks, from disk and from memory, and how resource
 * images are loaded. To tell a cached block from one that is read anew, the tests rewrite the file
 * behind the cache, from lower-case to upper-case letters. Reads that fail or cross the end must
 * give empty blocks or zeros, and the reports they leave are taken out and compared.
 */
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Serialize/Stream/FileCacherRead.h"
#include "Runtime/Serialize/Stream/MemoryCacherReadBlocks.h"
#include "Runtime/Transfer/ResourceImage.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/TemporaryFolder.h"
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {
struct TemporaryFile {
    explicit TemporaryFile(const std::string& content) { Write(content); }
    void Write(const std::string& content) { WriteBytesToFile(content.data(), content.size(), path); }
    // Declared before `path`, which is built from it.
    const TemporaryFolder folder;
    const std::string path = folder / "file";
};

// Copies the text out before unlocking, since an unlocked block may be evicted and its pointers
// are then no longer valid.
std::string Get(CacheReaderBase& cache, uint64_t index) {
    const uint8_t *begin, *end;
    cache.LockCacheBlock(index, begin, end);
    std::string text(begin, end);
    cache.UnlockCacheBlock(index);
    return text;
}

/// A file of blocks that consist of one letter each. They are too large for the buffer of the file itself.
struct LetterBlocks {
    static constexpr size_t kSize = 8192;
    static std::string Repeat(const char* letters) {
        std::string text;
        for (; *letters; ++letters) text.append(kSize, *letters);
        return text;
    }
    // Must come before `cache`, which opens this file by its path.
    TemporaryFile file{Repeat("abcd")};
    FileCacherRead cache{file.path, kSize, 2};
    char Letter(uint64_t index) { return Get(cache, index)[0]; }
    void ChangeFile() { file.Write(Repeat("ABCD")); } // later reads give upper-case letters
};
} // namespace

TEST(FileCacher, KeepsTheMostRecentlyUsedBlocks) {
    LetterBlocks blocks;
    // The limit is 2 blocks, so reading block 2 drops block 0. Blocks 1 and 2 keep their
    // lower-case letters when the file changes.
    for (uint64_t i : {0, 1, 2}) blocks.Letter(i);
    blocks.ChangeFile();
    EXPECT_EQ(blocks.Letter(1), 'b');
    EXPECT_EQ(blocks.Letter(2), 'c');
    EXPECT_EQ(blocks.Letter(3), 'D'); // evicts block 1
    EXPECT_EQ(blocks.Letter(2), 'c');
    EXPECT_EQ(blocks.Letter(1), 'B');
}

TEST(FileCacher, NeverEvictsALockedBlock) {
    LetterBlocks blocks;
    const uint8_t *first, *begin, *end;
    blocks.cache.LockCacheBlock(0, first, end);
    for (uint64_t i : {1, 2}) blocks.cache.LockCacheBlock(i, begin, end); // one more than its limit
    EXPECT_EQ(*first, 'a');
    blocks.ChangeFile();
    // Block 1 is then read anew as 'B', while block 0, still locked, keeps its 'a'.
    blocks.cache.UnlockCacheBlock(1); // evicted at once
    EXPECT_EQ(blocks.Letter(1), 'B');
    EXPECT_EQ(blocks.Letter(0), 'a');
    for (uint64_t i : {0, 2}) blocks.cache.UnlockCacheBlock(i);
}

TEST(FileCacher, ReadsPastTheBlocksAndPastTheEnd) {
    TemporaryFile file("aaaabbbbccccdd");
    FileCacherRead cache(file.path, 4, 2);
    char text[20];
    // Bytes 3 to 11 are the last one of block 0 and all of blocks 1 and 2.
    cache.DirectRead(text, 3, 9);
    EXPECT_EQ(std::string(text, 9), "abbbbcccc");
    // The file has 14 bytes, so block 3 holds just bytes 12 and 13. Block 4 would start at 16,
    // past the end, and is empty.
    EXPECT_EQ(Get(cache, 3), "dd");
    EXPECT_EQ(Get(cache, 4), "");
    // Two of the four bytes exist; the others are filled with zeros and the failed check is
    // reported.
    cache.DirectRead(text, 12, 4);
    EXPECT_EQ(std::string(text, 4), std::string("dd\0\0", 4));
    EXPECT_THAT(TakeReports(), ElementsAre("m_FileSize - position < size"));
    ReadFileCache(cache, text, 2, 10);
    EXPECT_EQ(std::string(text, 10), "aabbbbcccc");
    ReadFileCache(cache, text, 13, 3);
    EXPECT_EQ(std::string(text, 3), std::string("d\0\0", 3));
}

TEST(FileCacher, AMissingFileIsEmpty) {
    FileCacherRead cache("/nowhere/level0", 4, 2);
    EXPECT_THAT(TakeReports(), ElementsAre("Could not open file /nowhere/level0 for read"));
    EXPECT_EQ(cache.GetFileSize(), 0u);
    EXPECT_EQ(Get(cache, 0), "");
}

TEST(FileCacher, AFileThatBecameShorterIsReportedOnce) {
    LetterBlocks blocks;
    EXPECT_EQ(blocks.Letter(0), 'a');
    // Blocks 1 and 2 were there when the cache was opened. Now they read as zeros, and the two
    // failures leave a single report.
    blocks.file.Write("");
    for (uint64_t i : {1, 2}) EXPECT_EQ(blocks.Letter(i), 0);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("can't be read to its end")));
}

TEST(MemoryCacher, PresentsBlocksAsOneFile) {
    const std::string parts[] = {"aaaa", "bbbb", "cc??"};
    const uint8_t* blocks[3];
    for (int i = 0; i < 3; ++i) blocks[i] = reinterpret_cast<const uint8_t*>(parts[i].data());
    MemoryCacherReadBlocks cache(blocks, 10, 4, "level0");
    EXPECT_EQ(Get(cache, 1), "bbbb");
    EXPECT_EQ(Get(cache, 2), "cc");
    EXPECT_EQ(Get(cache, 3), "");
    char text[10];
    cache.DirectRead(text, 0, 10);
    EXPECT_EQ(std::string(text, 10), "aaaabbbbcc");
    // Ten bytes lie in three separate blocks and have no common address. Three bytes fit into one
    // block, whose address is given below.
    EXPECT_EQ(cache.GetAddressOfMemory(), nullptr);
    EXPECT_EQ(TakeReports().size(), 1u);
    EXPECT_EQ(MemoryCacherReadBlocks(blocks, 3, 4, "").GetAddressOfMemory(), blocks[0]);
}

TEST(ResourceImage, StreamedOnesStayOnDisk) {
    TemporaryFile file("sound");
    ResourceImage image(file.path, false), streamed(file.path, true), missing("/nowhere/x.resG", false);
    EXPECT_EQ(std::string(image.data, image.data + image.size), "sound");
    EXPECT_EQ(streamed.data, nullptr);
    EXPECT_EQ(streamed.path, file.path);
    EXPECT_EQ(missing.size, 0u);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Resource image couldn't be loaded completely")));
}
