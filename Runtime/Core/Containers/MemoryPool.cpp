#include "Runtime/Core/Containers/MemoryPool.h"
#include "Runtime/Core/Containers/NodePoolAllocator.h"
#include "Runtime/Core/Memory/Poison.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/StartupShutdown.h"
#include <algorithm>
#include <mutex>

MemoryPool::MemoryPool(bool, const char*, int blockSize, int bubbleSize, MemLabel label)
    : m_BlockSize(std::max(blockSize, int(sizeof(FreeBlock)))),
      m_BubbleSize(std::max(bubbleSize, m_BlockSize)),
      m_Bubbles(label),
      m_Label(label) {}

MemoryPool::~MemoryPool() {
    for (void* bubble : m_Bubbles) LabeledFree(bubble, m_Label);
}

void* MemoryPool::Allocate(int size) {
    if (size > m_BlockSize) {
        ReportError("requested larger amount than block size! requested: %d, blocksize: %d", size, m_BlockSize);
        return nullptr;
    }
    if (!m_Free && !AddBubble()) return nullptr;
    FreeBlock* block = m_Free;
    UnpoisonMemory(block, size_t(m_BlockSize));
    m_Free = block->next;
    return block;
}

void MemoryPool::Deallocate(void* memory) {
    if (!memory) return;
    FreeBlock* block = static_cast<FreeBlock*>(memory);
    block->next = std::exchange(m_Free, block);
    PoisonMemory(block, size_t(m_BlockSize));
}

bool MemoryPool::AddBubble() {
    char* bubble = static_cast<char*>(LabeledMalloc(size_t(m_BubbleSize), 16, m_Label));
    if (!bubble) {
        ReportError("out of memory!");
        return false;
    }
    m_Bubbles.PushBack(bubble);
    for (int i = m_BubbleSize / m_BlockSize; i-- > 0;)
        Deallocate(bubble + i * m_BlockSize); // backwards, so that blocks are handed out in order of address
    return true;
}

namespace {
struct Registry : Labeled<MemLabel::PoolAlloc> {
    Vector<std::unique_ptr<MemoryPool>, MemLabel::PoolAlloc> pools;
    Vector<std::atomic<MemoryPool*>*, MemLabel::PoolAlloc> nodePools; // reset when the pools are destroyed
};
constinit Registry* s_Registry;
constinit std::mutex s_Mutex;

void Register(std::unique_ptr<MemoryPool> pool) {
    if (!s_Registry) s_Registry = new Registry;
    s_Registry->pools.push_back(std::move(pool));
}

void DestroyRegisteredPools() {
    std::unique_ptr<Registry> registry(std::exchange(s_Registry, nullptr));
    if (!registry) return;
    for (std::atomic<MemoryPool*>* pool : registry->nodePools) *pool = nullptr;
    for (std::unique_ptr<MemoryPool>& pool : registry->pools) pool.reset();
}
// The lowest order ends last: while modules clean up, they may still return blocks.
const bool s_IsRegistered = (RegisterStartupShutdownCallbacks(nullptr, DestroyRegisteredPools, -1000), true);
} // namespace

void RegisterMemoryPool(std::unique_ptr<MemoryPool> pool) {
    std::lock_guard lock(s_Mutex);
    Register(std::move(pool));
}

MemoryPool& MakeNodePool(std::atomic<MemoryPool*>& place, int blockSize) {
    std::lock_guard lock(s_Mutex);
    if (!place) {
        auto pool = std::make_unique<MemoryPool>(true, "mempoolalloc", blockSize, 32768);
        MemoryPool* made = pool.get();
        Register(std::move(pool));
        s_Registry->nodePools.push_back(&place);
        place = made;
    }
    return *place;
}
