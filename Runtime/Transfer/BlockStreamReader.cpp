#include "Runtime/Transfer/BlockStreamReader.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Transfer/ResourceImage.h"
#include <algorithm>
#include <utility>

void BlockStreamReader::BeginReading(CacheReaderBase& cache, uint64_t position, uint64_t size) {
    Unlock();
    const uint64_t fileSize = cache.GetFileSize();
    m_Cache = &cache;
    m_BlockSize = cache.GetCacheSize();
    m_RangeBegin = m_BlockPosition = position;
    m_RangeEnd = position + std::min(size, fileSize - std::min(position, fileSize));
    m_IsOutOfBounds = false;
    m_ActiveResourceImage = nullptr;
    if (m_RangeEnd > position) MoveTo(position);
}

uint64_t BlockStreamReader::FinishReading() {
    const uint64_t position = GetPosition();
    Unlock();
    m_BlockPosition = position;
    return position;
}

void BlockStreamReader::Unlock() {
    if (m_LockedBlock != kNoBlock) m_Cache->UnlockCacheBlock(std::exchange(m_LockedBlock, kNoBlock));
    m_Cursor = m_BlockBegin = m_BlockEnd = nullptr;
}

void BlockStreamReader::MoveTo(uint64_t position) {
    Unlock();
    const uint64_t block = position / m_BlockSize;
    m_Cache->LockCacheBlock(block, m_BlockBegin, m_BlockEnd);
    m_LockedBlock = block;
    m_BlockPosition = block * m_BlockSize;
    const uint64_t present = uint64_t(m_BlockEnd - m_BlockBegin);
    m_BlockEnd = m_BlockBegin + std::min(present, m_RangeEnd - m_BlockPosition);
    m_Cursor = m_BlockBegin + std::min(present, position - m_BlockPosition);
}

bool BlockStreamReader::CheckOutOfBounds(uint64_t position, uint64_t size) {
    if (m_IsOutOfBounds) return false;
    if (position < m_RangeBegin)
        ReportOutOfBounds(position, "<", m_RangeBegin);
    else if (position > m_RangeEnd || size > m_RangeEnd - position)
        ReportOutOfBounds(position + size, ">", m_RangeEnd);
    return !m_IsOutOfBounds;
}

void BlockStreamReader::ReportOutOfBounds(uint64_t end, const char* relation, uint64_t limit) {
    const std::string positions = std::to_string(end) + " " + relation + " " + std::to_string(limit);
    ReportCorruption(("Position out of bounds! " + positions).c_str());
}

void BlockStreamReader::ReportCorruption(const char* reason) {
    if (m_IsOutOfBounds) return;
    ReportFormatted(__FILE__, __LINE__, kReportCorruptFile, 0,
                    "The file '%s' is corrupted! Remove it and launch ulmar again!\n[%s]", m_Cache->GetCachePathName(),
                    reason);
    m_IsOutOfBounds = true;
    m_BlockEnd = m_Cursor; // so that every later read takes the slow path, which gives zeros
}

void BlockStreamReader::ReadAcrossBlocks(void* to, size_t size) {
    uint8_t* out = static_cast<uint8_t*>(to);
    if (size && !CheckOutOfBounds(GetPosition(), size)) memset(out, 0, std::exchange(size, 0));
    while (size) {
        size_t part = std::min(size, size_t(m_BlockEnd - m_Cursor));
        if (part) memcpy(out, m_Cursor, part);
        m_Cursor += part, out += part, size -= part;
        if (!size) break;
        uint64_t position = GetPosition();
        if (position % m_BlockSize == 0 && size >= m_BlockSize) { // whole blocks bypass the cache
            part = size - size % m_BlockSize;
            m_Cache->DirectRead(out, position, part);
            out += part, size -= part, position += part;
            Unlock();
            m_BlockPosition = position;
        } else {
            MoveTo(position);
            if (m_Cursor != m_BlockEnd) continue;
            ReportOutOfBounds(position + size, ">", position); // the file has become shorter
            memset(out, 0, std::exchange(size, 0));
        }
    }
}

void BlockStreamReader::SkipAcrossBlocks(uint64_t size) {
    const uint64_t position = GetPosition();
    if (CheckOutOfBounds(position, size)) SetPosition(position + size);
}

void BlockStreamReader::SetPosition(uint64_t position) {
    if (!CheckOutOfBounds(position, 0)) return;
    if (position - m_BlockPosition <= uint64_t(m_BlockEnd - m_BlockBegin))
        m_Cursor = m_BlockBegin + (position - m_BlockPosition);
    else {
        Unlock();
        m_BlockPosition = position;
    }
}

size_t BlockStreamReader::ReadCount(size_t smallestElement) {
    uint32_t count = 0;
    ReadValue(count);
    if (uint64_t(count) * smallestElement <= GetBytesLeft()) return count;
    CheckOutOfBounds(GetPosition(), uint64_t(count) * smallestElement);
    return 0;
}

size_t BlockStreamReader::PeekCount(size_t smallestElement) {
    const uint64_t position = GetPosition();
    const size_t count = ReadCount(smallestElement);
    SetPosition(position);
    return count;
}

const void* BlockStreamReader::GetResourceImageBytes(uint64_t offset, uint64_t size) {
    const ResourceImage* image = m_ActiveResourceImage;
    if (image && image->data && offset <= image->size && size <= image->size - offset) return image->data + offset;
    ReportError("Resource image for '%s' couldn't be loaded!", m_Cache->GetCachePathName());
    return nullptr;
}

const void* BlockStreamReader::ReadResourceImageArray(size_t elementSize, size_t& count) {
    uint32_t words[2];
    Read(words, sizeof words); // count, offset in the image
    const void* bytes = GetResourceImageBytes(words[1], uint64_t(words[0]) * elementSize);
    m_ActiveResourceImage = nullptr;
    count = bytes ? words[0] : 0;
    return bytes;
}
