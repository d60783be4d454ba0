#include "Runtime/WebContainer/MemoryBody.h"
#include "Runtime/Core/Report.h"
#include <algorithm>
#include <cassert>
#include <cstring>

MemoryBody::~MemoryBody() {
    for (uint8_t* block : m_Blocks) LabeledFree(block, MemLabel::File);
}

void MemoryBody::Reserve(uint64_t size) {
    assert(m_Blocks.empty());
    m_Blocks.resize(size / kBlockSize + 1);
}

static uint8_t* TakeBlock() {
    if (void* block = LabeledMalloc(MemoryBody::kBlockSize, 16, MemLabel::File, kNullWhenOutOfMemory))
        return static_cast<uint8_t*>(block);
    PrintToConsole("Could not allocate small decompress buffer block (size %d)\n", int(MemoryBody::kBlockSize));
    throw std::bad_alloc();
}

void MemoryBody::Append(const uint8_t* data, size_t length) {
    assert(m_Size + length <= m_Blocks.size() * kBlockSize);
    while (length) {
        uint8_t*& block = m_Blocks[m_Size / kBlockSize];
        size_t used = m_Size % kBlockSize, count = std::min(length, kBlockSize - used);
        if (!block) block = TakeBlock();
        memcpy(block + used, data, count);
        data += count, length -= count;
        m_Size += count; // last, since other threads read all bytes up to the size
    }
}
