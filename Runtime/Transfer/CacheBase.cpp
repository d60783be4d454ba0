#include "Runtime/Transfer/CacheBase.h"
#include "Runtime/Core/Report.h"
#include <algorithm>
#include <cstring>

const uint8_t* CacheReaderBase::GetAddressOfMemory() {
    ReportError("GetAddressOfMemory called on CacheReaderBase which does not support it");
    return nullptr;
}
uint8_t* CacheWriterBase::GetAddressOfMemory() {
    ReportError("GetAddressOfMemory called on CacheWriterBase which does not support it");
    return nullptr;
}

void ReadFileCache(CacheReaderBase& cache, void* to, uint64_t position, size_t size) {
    uint8_t* out = static_cast<uint8_t*>(to);
    const size_t blockSize = cache.GetCacheSize();
    while (size) {
        const uint64_t block = position / blockSize;
        const size_t offset = position % blockSize, part = std::min(size, blockSize - offset);
        const uint8_t *begin, *end;
        cache.LockCacheBlock(block, begin, end);
        const size_t present = std::min(part, size_t(end - begin) - std::min(size_t(end - begin), offset));
        if (present) memcpy(out, begin + offset, present);
        memset(out + present, 0, part - present);
        cache.UnlockCacheBlock(block);
        out += part, position += part, size -= part;
    }
}
