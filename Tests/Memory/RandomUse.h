/*
 * Fills each block with a single random byte value, so that damage by a neighbour or a lost copy
 * shows when the block is next looked at. A block enters the list of live ones once filled, is
 * checked when it is resized or freed, and is checked and freed at the end if it is still there.
 */
#pragma once
#include <cstdint>
#include <cstring>
#include <gtest/gtest.h>
#include <random>
#include <vector>

/// Allocates, resizes and frees blocks at random, and checks that each is aligned and keeps its contents.
/// `Blocks` has Allocate(size, align), Reallocate(block, size, align) and Deallocate(block).
template <class Blocks>
void UseAtRandom(Blocks& blocks, unsigned seed, size_t largest, int rounds = 20000, size_t largestAlign = 256) {
    struct Block {
        uint8_t* memory;
        size_t size;
        uint8_t value;
    };
    std::mt19937 random(seed);
    std::vector<Block> live;
    auto expectUntouched = [](const Block& block, size_t size) {
        for (size_t i = 0; i < size; ++i)
            if (block.memory[i] != block.value) return ADD_FAILURE() << "byte " << i << " of " << block.size;
    };
    for (int round = 0; round < rounds && !testing::Test::HasFailure(); ++round) {
        // Drawing the bit count first favours small sizes. For a largest of 100 the shift is 0 to
        // 6, so sizes run from 0 to 64. The largest must not be 0, as its bit width is a divisor.
        const size_t size = random() % (size_t(1) << random() % std::bit_width(largest)) + random() % 2;
        // Seven of eight requests use 16, the rest 16 to 256, capped by largestAlign.
        const size_t align = std::min(largestAlign, size_t(16) << (random() % 8 ? 0 : random() % 5));
        const size_t index = live.empty() ? 0 : random() % live.size();
        Block block = {nullptr, size, uint8_t(random())};
        // With 100 live blocks only frees are drawn.
        switch (live.size() < 100 ? random() % 3 : 2) {
        case 0: block.memory = static_cast<uint8_t*>(blocks.Allocate(size, align)); break;
        case 1: {
            if (live.empty()) continue;
            Block old = live[index];
            // Keeps the old size and value with the new address, to check the part that both sizes
            // share.
            old.memory = block.memory = static_cast<uint8_t*>(blocks.Reallocate(old.memory, size, align));
            expectUntouched(old, std::min(old.size, size));
            live[index] = live.back(), live.pop_back();
            break;
        }
        case 2:
            if (live.empty()) continue;
            expectUntouched(live[index], live[index].size);
            blocks.Deallocate(live[index].memory);
            live[index] = live.back(), live.pop_back();
            continue;
        }
        ASSERT_TRUE(block.memory);
        ASSERT_EQ(size_t(block.memory) % align, 0u);
        memset(block.memory, block.value, size);
        live.push_back(block);
    }
    for (const Block& block : live) {
        expectUntouched(block, block.size);
        blocks.Deallocate(block.memory);
    }
}
