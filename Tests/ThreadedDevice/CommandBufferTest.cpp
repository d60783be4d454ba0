/*
 * Drives ThreadedCommandBuffer as a ring between two threads, in its own memory and in a block
 * from the caller, and as a growing recording that a read-only buffer reads back. The writer puts
 * items in and submits them; the reader takes them and then releases their room. Both sides have
 * to ask for the same sizes and alignments in the same order, or they arrive at different offsets.
 */
#include "Runtime/GfxDevice/threaded/CommandPayload.h"
#include <gmock/gmock.h>
#include <numeric>
#include <random>
#include <thread>

using Buffer = ThreadedCommandBuffer;
using Bytes = std::span<const uint8_t>;

TEST(CommandBuffer, WrapsOnlyWhenAnItemPassesTheEnd) {
    Buffer ring;
    ring.Create(Buffer::kModeThreaded, 64);
    // Sends one item through the ring on a single thread and returns its offset. The item is
    // released at once, so the writer has nothing to wait for in the next call.
    const auto pass = [&](uint32_t size, uint32_t alignment) {
        const uint8_t* written = ring.GetWriteDataPointer(size, alignment);
        ring.WriteSubmitData();
        EXPECT_EQ(ring.GetReadDataPointer(size, alignment), written);
        ring.ReadReleaseData();
        return written - ring.GetBuffer();
    };
    // 29 bytes end at 29, which the next item's alignment of 8 rounds up to 32. The 1-byte item
    // later ends at 33, and 33 + 32 = 65.
    EXPECT_EQ(pass(29, 4), 0);
    EXPECT_EQ(pass(32, 8), 32); // ends exactly at the end of the ring
    EXPECT_EQ(pass(32, 4), 0);
    EXPECT_EQ(pass(1, 1), 32);
    EXPECT_EQ(pass(32, 1), 0); // would pass the end by one byte
}

TEST(CommandBuffer, AFullRingHoldsTheWriterAndAnEmptyOneTheReader) {
    Buffer ring;
    // Four ints fill the 16 bytes, so the fifth write has to wait for the release below.
    ring.Create(Buffer::kModeThreaded, 16);
    std::atomic<int> written = 0;
    std::thread writer([&] {
        for (int i = 0; i < 5; ++i) {
            ring.WriteValueType(i);
            ring.WriteSubmitData();
            ++written;
        }
    });
    while (written < 4) std::this_thread::yield();
    for (int i = 0; i < 4; ++i) EXPECT_EQ(ring.ReadValueType<int>(), i);
    EXPECT_EQ(written, 4); // read, but not released
    ring.ReadReleaseData();
    EXPECT_EQ(ring.ReadValueType<int>(), 4);
    writer.join();
}

/// Both sides publish only when due. Data blocks have all kinds of sizes: small, up to half the ring, and streamed.
TEST(CommandBuffer, CommandsOfAnySizePassBetweenTwoThreads) {
    using Payload = CommandPayload<int, Bytes, Bytes>;
    constexpr int kCommandCount = 20000;
    std::vector<uint8_t> pattern(3 * kSmallestRingSize);
    std::iota(pattern.begin(), pattern.end(), 0);
    const auto pick = [&](std::minstd_rand& random) {
        // A size stays below its limit, so the limit 1 gives empty blocks. One of the last two
        // limits is used when random() % 64 is 0.
        const size_t limits[] = {1, 40, 130, 130, kSmallestRingSize / 2, 2 * kSmallestRingSize};
        const size_t size = random() % limits[random() % 64 ? random() % 4 : 4 + random() % 2];
        return Bytes(pattern).subspan(random() % 256, size);
    };
    for (const bool isInBlock : {false, true}) {
        alignas(8) uint8_t block[Buffer::kBlockHeaderSize + kSmallestRingSize];
        Buffer ring;
        isInBlock ? ring.CreateInBlock(Buffer::kModeExternalBlock, sizeof block, block)
                  : ring.Create(Buffer::kModeThreaded, kSmallestRingSize);
        const int count = isInBlock ? kCommandCount / 10 : kCommandCount;
        std::thread writer([&] {
            std::minstd_rand random;
            for (int i = 0; i < count; ++i) {
                // Both threads start from the same default seed and pick in the same order, so the
                // reader can work out the expected blocks by itself.
                const Bytes first = pick(random), second = pick(random);
                Payload::Write(ring, i, first, second);
                ring.SubmitWhenDue();
            }
            // The last commands may not have been due yet, and the reader would wait for them
            // forever.
            ring.WriteSubmitData();
        });
        std::minstd_rand random;
        PayloadScratch scratch;
        int wrong = 0;
        for (int i = 0; i < count; ++i) {
            const auto [number, first, second] = Payload::Read(ring, scratch);
            wrong += number != i;
            // Compared before the release, after which the writer may overwrite the bytes.
            wrong += !std::ranges::equal(first, pick(random));
            wrong += !std::ranges::equal(second, pick(random));
            ring.ReleaseWhenDue();
        }
        writer.join();
        EXPECT_EQ(wrong, 0);
        EXPECT_GT(ring.readerWaitTime + ring.writerWaitTime, 0);
    }
}

TEST(CommandBuffer, ARecordingGrowsToTheEndOfEachItemAndIsReadBack) {
    Buffer recording;
    recording.Create(Buffer::kModeGrowable, 0);
    memset(recording.GetWriteDataPointer(9001, 1), 1, 9001);
    memset(recording.GetWriteDataPointer(50000, 8), 2, 50000); // starts past the old end
    recording.WriteValueType(42);
    // The alignment of 8 rounds 9001 up to 9008. The int follows at 59008, already a multiple of
    // 4.
    ASSERT_EQ(recording.GetCurrentSize(), 9008u + 50000 + 4);

    Buffer view;
    view.CreateReadOnly(recording.GetBuffer(), recording.GetCurrentSize());
    EXPECT_EQ(view.GetReadDataPointer(9001, 1)[9000], 1);
    EXPECT_EQ(view.GetReadDataPointer(50000, 8)[49999], 2);
    EXPECT_EQ(view.ReadValueType<int>(), 42);
    recording.ResetState();
    EXPECT_EQ(recording.GetCurrentSize(), 0u);
}
