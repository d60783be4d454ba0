#include "Runtime/Solver2D/Base/BlockAllocator.h"
#include <array>

namespace Solver2D {

static constexpr size_t kBlockSizes[] = {16, 32, 64, 96, 128, 160, 192, 224, 256, 320, 384, 448, 512, 640};
static constexpr size_t kFirstChunkCapacity = 128;

static constexpr auto kClassOfSize = [] {
    std::array<uint8_t, BlockAllocator::kLargestBlock + 1> classes{};
    uint8_t sizeClass = 0;
    for (size_t size = 1; size < classes.size(); ++size) {
        if (size > kBlockSizes[sizeClass]) ++sizeClass;
        classes[size] = sizeClass;
    }
    return classes;
}();

BlockAllocator::BlockAllocator() {
    static_assert(std::size(kBlockSizes) == kClassCount);
    m_Chunks.reserve(kFirstChunkCapacity);
}

BlockAllocator::~BlockAllocator() {
    for (void* chunk : m_Chunks) Solver2D::Free(chunk);
}

void* BlockAllocator::Allocate(size_t size) {
    if (size == 0) return nullptr;
    if (size > kLargestBlock) return Alloc(size);
    FreeBlock*& head = m_FreeLists[kClassOfSize[size]];
    if (!head) AddChunk(kClassOfSize[size]);
    FreeBlock* block = head;
    head = block->next;
    return block;
}

void BlockAllocator::Free(void* block, size_t size) {
    if (size == 0) return;
    if (size > kLargestBlock) return Solver2D::Free(block);
    FreeBlock*& head = m_FreeLists[kClassOfSize[size]];
    head = new (block) FreeBlock{head};
}

void BlockAllocator::AddChunk(size_t sizeClass) {
    auto* chunk = static_cast<std::byte*>(Alloc(kChunkSize));
    m_Chunks.push_back(chunk);
    const size_t blockSize = kBlockSizes[sizeClass];
    for (size_t i = kChunkSize / blockSize; i--;)
        Free(chunk + i * blockSize, blockSize); // last block first: the free list then hands them out by address
}

} // namespace Solver2D
