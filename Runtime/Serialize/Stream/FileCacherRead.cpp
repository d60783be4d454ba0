#include "Runtime/Serialize/Stream/FileCacherRead.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Core/Report.h"
#include <algorithm>
#include <cassert>
#include <cstring>
#include <utility>

FileCacherRead::FileCacherRead(std::string_view path, size_t cacheSize, size_t cacheCount)
    : CacheReaderBase(cacheSize, GetFileLength(path)),
      m_CacheCount(cacheCount),
      m_Path(path) {
    if (!m_File.Open(path, kReadFile, kSilentOpen)) ReportError("Could not open file %s for read", m_Path.c_str());
}

FileCacherRead::~FileCacherRead() {
    for (Block& block : m_Blocks) LabeledFree(block.data, MemLabel::File);
}

void FileCacherRead::DirectRead(void* to, uint64_t position, size_t size) {
    if (position > m_FileSize || m_FileSize - position < size)
        ReportFormatted(__FILE__, __LINE__, kReportFatal, 0, "m_FileSize - position < size");
    ReadBytes(static_cast<uint8_t*>(to), position, size);
}

void FileCacherRead::ReadBytes(uint8_t* to, uint64_t position, size_t size) {
    const size_t read = size && m_File.IsOpen() ? m_File.Read(position, to, size) : 0;
    if (read == size) return;
    memset(to + read, 0, size - read);
    if (m_File.IsOpen() && position + size <= m_FileSize && !std::exchange(m_HasReportedFailure, true))
        ReportError("The file %s can't be read to its end. It was cut short, or its disk fails.", m_Path.c_str());
}

FileCacherRead::Block* FileCacherRead::FindBlock(uint64_t index) {
    for (Block& block : m_Blocks)
        if (block.index == index) return &block;
    return nullptr;
}

uint8_t* FileCacherRead::EvictBlock() {
    Block* oldest = nullptr;
    for (Block& block : m_Blocks)
        if (!block.lockCount && (!oldest || block.lastUse < oldest->lastUse)) oldest = &block;
    if (!oldest) return nullptr;
    uint8_t* data = oldest->data;
    *oldest = m_Blocks.back();
    m_Blocks.pop_back();
    return data;
}

void FileCacherRead::LockCacheBlock(uint64_t index, const uint8_t*& begin, const uint8_t*& end) {
    const uint64_t position = index * m_CacheSize;
    const size_t size = position < m_FileSize ? std::min<uint64_t>(m_CacheSize, m_FileSize - position) : 0;
    Block* block = FindBlock(index);
    if (!block) {
        uint8_t* data = m_Blocks.size() >= m_CacheCount ? EvictBlock() : nullptr;
        if (!data) data = static_cast<uint8_t*>(LabeledMalloc(m_CacheSize, 16, MemLabel::File));
        ReadBytes(data, position, size);
        block = &m_Blocks.emplace_back(Block{index, data, 0, 0});
    }
    block->lastUse = ++m_UseCounter;
    ++block->lockCount;
    begin = block->data;
    end = begin + size;
}

void FileCacherRead::UnlockCacheBlock(uint64_t index) {
    Block* block = FindBlock(index);
    assert(block && block->lockCount > 0);
    if (--block->lockCount == 0 && m_Blocks.size() > m_CacheCount) LabeledFree(EvictBlock(), MemLabel::File);
}
