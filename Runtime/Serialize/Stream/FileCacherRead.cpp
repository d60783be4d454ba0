#include "Runtime/Serialize/Stream/FileCacherRead.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Core/Report.h"
#include <algorithm>
#include <cstring>

FileCacherRead::FileCacherRead(std::string_view path, size_t cacheSize, size_t cacheCount)
    : m_CacheSize(cacheSize),
      m_CacheCount(cacheCount),
      m_FileSize(GetFileLength(path)),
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
    if (read < size) memset(to + read, 0, size - read);
}

FileCacherRead::Block* FileCacherRead::FindBlock(uint64_t index) {
    for (Block& block : m_Blocks)
        if (block.index == index) return &block;
    return nullptr;
}

bool FileCacherRead::EvictBlock() {
    Block* oldest = nullptr;
    for (Block& block : m_Blocks)
        if (!block.lockCount && (!oldest || block.lastUse < oldest->lastUse)) oldest = &block;
    if (!oldest) return false;
    LabeledFree(oldest->data, MemLabel::File);
    *oldest = m_Blocks.back();
    m_Blocks.pop_back();
    return true;
}

void FileCacherRead::LockCacheBlock(uint64_t index, const uint8_t*& begin, const uint8_t*& end) {
    const uint64_t position = index * m_CacheSize;
    const size_t size = position < m_FileSize ? std::min<uint64_t>(m_CacheSize, m_FileSize - position) : 0;
    Block* block = FindBlock(index);
    if (!block) {
        if (m_Blocks.size() >= m_CacheCount) EvictBlock();
        block = &m_Blocks.emplace_back(
            Block{index, static_cast<uint8_t*>(LabeledMalloc(m_CacheSize, 16, MemLabel::File)), 0, 0});
        ReadBytes(block->data, position, size);
    }
    block->lastUse = ++m_UseCounter;
    ++block->lockCount;
    begin = block->data;
    end = begin + size;
}

void FileCacherRead::UnlockCacheBlock(uint64_t index) {
    if (--FindBlock(index)->lockCount == 0 && m_Blocks.size() > m_CacheCount) EvictBlock();
}
