/*
 * Acquires, fills and releases GL buffers through the shared pool and checks which buffer is
 * handed out again, how long it waits and when it is deleted. Time is the pool's own frame count,
 * stepped by hand with Advance, so the expected counts depend on exact frame numbers.
 */
#include "Runtime/GfxDevice/gles/Buffers/DataBufferPoolGLES30.h"
#include "Tests/Gles3/Gles3World.h"

struct DataBuffers : Gles3World {
    DataBufferPoolGLES30& pool = GetDataBufferPoolGLES30();
    PooledBufferGLES30 Acquire(int size) { return pool.AcquireBuffer(size, kDataBufferDynamicVertex); }
    void Advance(int frames) {
        for (int i = 0; i < frames; ++i) pool.AdvanceFrame();
    }
    // Runs before the base destructor, so the pool is emptied while the GL context still exists.
    ~DataBuffers() override { pool.Clear(); }
};

TEST_F(DataBuffers, GivesTheSmallestThatFits) {
    const std::vector<uint8_t> data(2000);
    auto small = Acquire(1999), large = Acquire(2000);
    small->Update(0, 1999, data.data());
    large->Update(0, 2000, data.data());
    const DataBufferGLES30 *first = small.get(), *second = large.get();
    Advance(2);
    large.reset();
    // The free buffer of 2000 is exactly twice 1000 and is refused; 1999 is just below that limit
    // and is accepted further down.
    auto other = Acquire(1000);
    EXPECT_NE(other.get(), second) << "twice as large as wanted";
    small.reset();
    EXPECT_EQ(Acquire(1000).get(), first);
    EXPECT_EQ(pool.AcquireBuffer(1999, kDataBufferStaticVertex)->GetSize(), 1999) << "usages are kept apart";
}

TEST_F(DataBuffers, AnUnknownUsageIsPrinted) {
    TakePrintedText();
    DataBufferGLES30 buffer(pool, 4, DataBufferUsage(7));
    EXPECT_EQ(TakePrintedText(), "ERROR: Invalid DataBufferGLES30 binding: 7\n"
                                 "ERROR: Invalid DataBufferGLES30 usage: 7\n");
    buffer.Update(0, 4, "abc");
    EXPECT_TRUE(gl.IsBuffer(buffer.GetName()));
}

TEST_F(DataBuffers, WaitTwoFramesForTheirReaders) {
    auto buffer = Acquire(64);
    Advance(5);
    buffer->RecordUse();
    const DataBufferGLES30* used = buffer.get();
    buffer.reset();
    Advance(1);
    EXPECT_NE(Acquire(64).get(), used);
    EXPECT_EQ(pool.GetPendingCount(), 1u);
    Advance(1);
    EXPECT_EQ(pool.GetPendingCount(), 0u);
}

TEST_F(DataBuffers, LargeOnesAreDeletedSooner) {
    while (pool.GetFrame() % 10) Advance(1);
    // Counted from a multiple of ten, one buffer goes at frame 10 and the other at frame 60; the
    // checks at 9 and 59 catch an early deletion.
    for (int size : {4096, 600000}) {
        auto buffer = Acquire(size);
        buffer->EnsureStorage(size);
        buffer->RecordUse();
    }
    Advance(9);
    EXPECT_EQ(pool.GetFreeCount(), 2u);
    Advance(1);
    EXPECT_EQ(pool.GetFreeCount(), 1u);
    Advance(49);
    EXPECT_EQ(pool.GetFreeCount(), 1u);
    Advance(1);
    EXPECT_EQ(pool.GetFreeCount(), 0u);
}

TEST_F(DataBuffers, AreForgottenWithTheContextThatMadeThem) {
    auto held = Acquire(64);
    held->EnsureStorage(64);
    Acquire(128).reset();
    GLCallCounter calls;
    pool.ForgetAll();
    // The handle outlives the pool's record of its buffer, so letting go of it must neither delete
    // the buffer nor put it back.
    held.reset();
    EXPECT_EQ(calls.Count("DeleteBuffers"), 0);
    EXPECT_EQ(pool.GetFreeCount(), 0u);
}
