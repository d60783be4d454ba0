#include "Runtime/WebContainer/UncompressedFileStream.h"
#include "Runtime/Core/Report.h"

void UncompressedFileStream::Write(const uint8_t* data, size_t length) {
    if (!length || !GetError().empty()) return;
    uint64_t written = m_WrittenSize, size = written + length;
    if (size <= m_ExpectedSize)
        StoreDecoded(data, length);
    else if (written <= m_ExpectedSize) // reports it once
        ReportError("Processing more than expected, %llu < %llu", (unsigned long long)size,
                    (unsigned long long)m_ExpectedSize);
    m_WrittenSize = size;
}
