/*
 * Checks streams that read and write through blocks lent by a cache, whatever the block size and
 * wherever a value falls. Where Counting supplies the data, a byte equals its own position, so a
 * wrong result shows which byte was read instead. A Reader opens a range of a cache, and a read
 * that leaves this range gives zeros and a report rather than an exception. TakeReports hands over
 * the reports so far and clears them, so a test that causes several takes them step by step.
 */
#include "Runtime/Transfer/ResourceImage.h"
#include "Tests/Transfer/Support.h"
#include <numeric>

namespace {
SerializedBytes Counting(size_t size) {
    SerializedBytes bytes(size);
    std::iota(bytes.begin(), bytes.end(), uint8_t(0));
    return bytes;
}

struct Reader : BlockStreamReader {
    Reader(CacheReaderBase& cache, uint64_t position, uint64_t size) { BeginReading(cache, position, size); }
    template <class T> T Get() {
        // Has no initial value, so the tests that expect 0 after a failed read rely on ReadValue
        // filling it in that case too.
        T value;
        ReadValue(value);
        return value;
    }
};
} // namespace

TEST(BlockStream, ValuesMayLieAcrossBlocks) {
    const SerializedBytes bytes = Counting(64);
    // With blocks of 4 the nine-byte run touches at least three blocks, while 256 holds the whole
    // data in one. The nine starts shift the values against the block ends.
    for (size_t blockSize : {4, 8, 12, 64, 256})
        for (size_t start = 0; start < 9; ++start) {
            MemoryCacheReader cache(bytes, blockSize);
            Reader reader(cache, start, 64 - start);
            for (size_t position = start; position + 13 <= 64; position += 13) {
                uint8_t run[9];
                // The four bytes at position p are p, p+1, p+2 and p+3, lowest first. At 13 this
                // gives 0x100f0e0d. Positions stay below 64, so no byte carries into the next.
                ASSERT_EQ(reader.Get<uint32_t>(), 0x03020100 + 0x01010101 * position);
                reader.Read(run, 9);
                ASSERT_THAT(run, testing::ElementsAreArray(&bytes[position + 4], 9));
            }
        }
}

TEST(BlockStream, TheFirstReadThatLeavesTheRangeIsReportedAndTheRestGivesZeros) {
    const SerializedBytes bytes = Counting(64);
    for (size_t blockSize : {8, 256}) { // the range must end inside a later block too
        MemoryCacheReader cache(bytes, blockSize, "level3");
        // The range is 4 to 22. The first read ends at 20, so the four-byte value would need to
        // reach 24 and fails, although the cache itself holds those bytes.
        Reader reader(cache, 4, 18);
        uint8_t run[16];
        reader.Read(run, 16);
        EXPECT_EQ(reader.Get<uint32_t>(), 0u);
        EXPECT_EQ(reader.Get<uint8_t>(), 0);
        reader.Align();
        reader.Skip(1);
        // run[0] still holds 4 from the first read, so a 0 afterwards shows that a failed read
        // overwrites its target.
        reader.Read(run, 1);
        EXPECT_EQ(run[0], 0);
        EXPECT_EQ(reader.ReadCount(1), 0u);
        EXPECT_TRUE(reader.IsOutOfBounds());
        // The position stays where the failed read began: neither that read nor the calls after it
        // moved it.
        EXPECT_EQ(reader.FinishReading(), 20u);
        EXPECT_THAT(TakeReports(), ElementsAre("The file 'level3' is corrupted! Remove it and launch ulmar again!\n"
                                               "[Position out of bounds! 24 > 22]"));
    }
}

TEST(BlockStream, PositionsAreCheckedToo) {
    const SerializedBytes bytes = Counting(64);
    MemoryCacheReader cache(bytes, 8);
    Reader reader(cache, 16, 32);
    reader.SetPosition(40);
    EXPECT_EQ(reader.Get<uint8_t>(), 40);
    // Positions count from the start of the cache, not of the range, and may go backwards within
    // 16 to 48.
    reader.SetPosition(17);
    EXPECT_EQ(reader.Get<uint8_t>(), 17);
    reader.Skip(30); // to the very end
    EXPECT_EQ(reader.GetBytesLeft(), 0u);
    EXPECT_FALSE(reader.IsOutOfBounds());
    // One byte before the range. The stream reports it and goes to the end, 48, so that nothing
    // more can be read.
    reader.SetPosition(15);
    EXPECT_EQ(reader.GetPosition(), 48u);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("15 < 16")));
    // 60 plus this size would overflow. The size is cut to the 4 bytes that the cache has left.
    Reader tooFar(cache, 60, uint64_t(-1));
    EXPECT_EQ(tooFar.GetBytesLeft(), 4u);
    // Opening a range behind the end gives an empty one at 100 without a report. Only the read of
    // one byte, up to 101, is reported.
    Reader outside(cache, 100, 4);
    EXPECT_EQ(outside.Get<uint8_t>(), 0);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("101 > 100")));
}

TEST(BlockStream, LargeReadsGoPastTheBlocks) {
    // Passes the work on to memory, which has the same block size of 16, and logs the calls so
    // that their order can be compared.
    struct Cache final : CacheReaderBase {
        explicit Cache(std::span<const uint8_t> bytes) : CacheReaderBase(16, bytes.size()), memory(bytes, 16) {}
        void DirectRead(void* to, uint64_t position, size_t size) override {
            log += std::to_string(position) + "+" + std::to_string(size) + " ";
            memory.DirectRead(to, position, size);
        }
        void LockCacheBlock(uint64_t block, const uint8_t*& begin, const uint8_t*& end) override {
            log += "lock" + std::to_string(block) + " ";
            memory.LockCacheBlock(block, begin, end);
        }
        void UnlockCacheBlock(uint64_t block) override { log += "unlock" + std::to_string(block) + " "; }
        const char* GetCachePathName() const override { return ""; }
        MemoryCacheReader memory;
        std::string log;
    };
    const SerializedBytes bytes = Counting(200);
    Cache cache(bytes);
    uint8_t run[180] = {};
    {
        // The inner scope ends the reader before the log is compared, since its destructor gives
        // back the last block.
        Reader reader(cache, 10, 190);
        reader.Read(run, 60);
        EXPECT_THAT(run, testing::Contains(10 + 59).Times(1));
        reader.Read(run, 100);
    }
    // The first read covers 10 to 70: six bytes from block 0, the whole blocks 16 to 64 directly,
    // then six bytes from block 4. The second covers 70 to 170: ten bytes left in block 4, 80 to
    // 160 directly, then ten from block 10. One block at a time is locked.
    EXPECT_EQ(cache.log, "lock0 16+48 unlock0 lock4 80+80 unlock4 lock10 unlock10 ");
    EXPECT_THAT(std::span(run, 100), testing::ElementsAreArray(&bytes[70], 100));
}

TEST(BlockStream, AFileThatBecameShorterEndsTheRead) {
    struct Cache final : CacheReaderBase {
        Cache() : CacheReaderBase(16, 100) {}
        void DirectRead(void*, uint64_t, size_t) override {}
        // An empty block although the constructor promised 100 bytes, as when the file was cut
        // after its size was taken.
        void LockCacheBlock(uint64_t, const uint8_t*& begin, const uint8_t*& end) override { begin = end = nullptr; }
        void UnlockCacheBlock(uint64_t) override {}
        const char* GetCachePathName() const override { return "cut"; }
    } cache;
    Reader reader(cache, 0, 100);
    EXPECT_EQ(reader.Get<int>(), 0);
    EXPECT_EQ(reader.GetPosition(), 0u);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("The file 'cut' is corrupted!")));
    // The base class answers here, with null and a report of its own.
    EXPECT_EQ(cache.GetAddressOfMemory(), nullptr);
    EXPECT_EQ(TakeReports().size(), 1u);
}

TEST(BlockStream, WritesLandWhereverBlocksEnd) {
    const SerializedBytes bytes = Counting(255);
    // The text that follows ends at 256 when first is 252 and crosses that offset when it is 253
    // or 255.
    for (size_t first : {1, 100, 251, 252, 253, 255}) {
        SerializedBytes written;
        MemoryCacheWriter cache(written);
        BlockStreamWriter writer;
        writer.BeginWriting(cache);
        writer.Write(bytes.data(), first);
        writer.Write("abcd", 4);
        writer.Align();
        const uint64_t end = writer.GetPosition();
        // first + 4 rounded up to a multiple of 4: 1 gives 8, and 252 stays at 256.
        EXPECT_EQ(end, (first + 7) / 4 * 4);
        writer.Write(bytes.data(), bytes.size());
        writer.Write(bytes.data(), bytes.size());
        const uint64_t last = writer.GetPosition();
        writer.SetPosition(first + 1); // goes back to overwrite two bytes
        writer.Write("XY", 2);
        writer.SetPosition(last);
        EXPECT_TRUE(writer.FinishWriting());
        ASSERT_EQ(written.size(), end + 510);
        // No spare capacity may remain after FinishWriting.
        EXPECT_EQ(written.capacity(), written.size());
        EXPECT_EQ(std::string(written.begin() + long(first), written.begin() + long(first + 4)), "aXYd");
        EXPECT_THAT(std::span(written).subspan(end + 255), testing::ElementsAreArray(bytes));
    }
}

TEST(BlockStream, ArraysMayLieInAResourceImage) {
    // With an active image, an array is stored as its count and its offset in the image instead of
    // its elements.
    const int32_t inImage[] = {3, 4}; // three numbers at offset 4 of the image
    SerializedBytes bytes = Store(inImage[0]), second = Store(inImage[1]), list = Store(std::vector<int>{7});
    bytes.insert(bytes.end(), second.begin(), second.end());
    bytes.insert(bytes.end(), list.begin(), list.end());
    ResourceImage image("", true);
    image.size = 16;
    image.data = static_cast<uint8_t*>(LabeledMalloc(16, 16, MemLabel::Resource));
    std::iota(image.data, image.data + 16, uint8_t(0));
    const ResourceImage* images[kResourceImageCount] = {nullptr, &image, nullptr};
    MemoryCacheReader cache(bytes, 256, "sharedassets0.assets");
    // Three numbers of 4 bytes from offset 4 end at 16, so they just fit the first size and miss
    // the second by one byte.
    for (size_t size : {16, 15}) {
        image.size = size;
        StreamReadTransfer transfer(cache, 0, bytes.size());
        transfer.SetResourceImages(images);
        EXPECT_EQ(transfer.GetResourceImage(kResS), nullptr);
        // Holds for one array only: the list after it is read from the stream again, even if the
        // image was too short.
        transfer.SetActiveResourceImage(transfer.GetResourceImage(kRes));
        std::vector<uint32_t> fromImage, inPlace;
        transfer.Transfer(fromImage, "image");
        transfer.Transfer(inPlace, "list");
        EXPECT_THAT(inPlace, ElementsAre(7u));
        if (size == 16)
            EXPECT_THAT(fromImage, ElementsAre(0x07060504u, 0x0b0a0908u, 0x0f0e0d0cu));
        else {
            EXPECT_TRUE(fromImage.empty());
            EXPECT_THAT(TakeReports(), ElementsAre("Resource image for 'sharedassets0.assets' couldn't be loaded!"));
        }
    }
}
