/*
 * Checks the heap inside a region of plain memory, by walking its blocks and comparing their sizes
 * and use with worked-out layouts, and then under random use. A block has at least 24 bytes, sizes
 * are rounded up to 8, and 8 bytes of header lie between neighbours.
 */
#include "Runtime/Core/Memory/Tlsf.h"
#include "Tests/Memory/RandomUse.h"

namespace {
struct Region {
    // The memory is declared before the heap and so exists when tlsf_create receives it. Its
    // uint64_t elements align it to 8 bytes.
    explicit Region(size_t size) : memory(size / 8 + 1), heap(tlsf_create(memory.data(), size)) {}
    std::vector<uint64_t> memory;
    TlsfHeap heap;

    // UseAtRandom may ask for 0 bytes, for which tlsf_malloc returns null and tlsf_realloc frees,
    // so one byte is added.
    void* Allocate(size_t size, size_t) { return tlsf_malloc(heap, size + 1); }
    void* Reallocate(void* block, size_t size, size_t) { return tlsf_realloc(heap, block, size + 1); }
    void Deallocate(void* block) { tlsf_free(heap, block); }

    std::vector<std::pair<size_t, bool>> GetBlocks() { // sizes, and whether they are used
        std::vector<std::pair<size_t, bool>> blocks;
        tlsf_walk(
            heap,
            [](void*, size_t size, int isUsed, void* blocks) {
                static_cast<decltype(GetBlocks())*>(blocks)->emplace_back(size, isUsed);
            },
            &blocks);
        return blocks;
    }
};
using Blocks = std::vector<std::pair<size_t, bool>>;
} // namespace

TEST(TlsfTest, NeedsARegionThatHoldsABlock) {
    testing::internal::CaptureStdout();
    EXPECT_FALSE(Region(6575).heap);
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "tlsf_create: Pool size must be at least 6576 bytes.\n");

    // The smallest region leaves one block of 24 bytes: 25 do not fit, and a single byte uses it
    // up.
    Region region(6576);
    EXPECT_EQ(region.GetBlocks(), (Blocks{{24, false}}));
    EXPECT_EQ(tlsf_check(region.heap), 0);
    EXPECT_FALSE(tlsf_malloc(region.heap, 25));
    EXPECT_TRUE(tlsf_malloc(region.heap, 1));
    EXPECT_FALSE(tlsf_malloc(region.heap, 1));
}

TEST(TlsfTest, SplitsAndJoinsBlocks) {
    Region region(10000);
    const size_t whole = region.GetBlocks()[0].first;
    void* a = tlsf_malloc(region.heap, 1);
    void* b = tlsf_malloc(region.heap, 25);
    void* c = tlsf_malloc(region.heap, 130);
    // Requests of 1, 25 and 130 bytes become 24, 32 and 136, and each split costs a header of 8.
    const size_t rest = whole - 24 - 32 - 136 - 3 * 8;
    EXPECT_EQ(region.GetBlocks(), (Blocks{{24, true}, {32, true}, {136, true}, {rest, false}}));
    tlsf_free(region.heap, b);
    tlsf_free(region.heap, a);
    EXPECT_EQ(region.GetBlocks(), (Blocks{{24 + 32 + 8, false}, {136, true}, {rest, false}}));

    EXPECT_EQ(tlsf_realloc(region.heap, c, 1000), c) << "grows into its free neighbour";
    EXPECT_EQ(region.GetBlocks()[1].first, 1000u);
    EXPECT_EQ(tlsf_realloc(region.heap, c, 100), c);
    // Shrinking from its first 136 bytes to 104 leaves 32 more for the free block behind it.
    EXPECT_EQ(region.GetBlocks(), (Blocks{{64, false}, {104, true}, {rest + 32, false}}));
    // A failed resize keeps the block, which the next call frees.
    EXPECT_FALSE(tlsf_realloc(region.heap, c, size_t(1) << 32));
    EXPECT_FALSE(tlsf_realloc(region.heap, c, 0)) << "frees";
    EXPECT_EQ(region.GetBlocks(), (Blocks{{whole, false}}));
    EXPECT_EQ(tlsf_check(region.heap), 0);

    for (size_t size : {size_t(0), size_t(1) << 32, ~size_t(0)}) EXPECT_FALSE(tlsf_malloc(region.heap, size));
}

TEST(TlsfTest, StaysSoundInRandomUse) {
    Region region(4 << 20);
    for (unsigned seed = 0; seed < 4; ++seed) {
        UseAtRandom(region, seed, 20000, 20000, 8);
        EXPECT_EQ(tlsf_check(region.heap), 0);
        // With everything freed, the neighbours must have joined into one block again.
        EXPECT_EQ(region.GetBlocks().size(), 1u);
    }
    void* block = tlsf_malloc(region.heap, 100);
    // The word before a block holds its size and flags.
    static_cast<size_t*>(block)[-1] ^= 1; // marks the used block as free
    EXPECT_LT(tlsf_check(region.heap), 0);
}
