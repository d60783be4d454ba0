#include "Runtime/WebContainer/FileStream.h"
#include "Runtime/Core/Files/PathNames.h"
#include "Runtime/Core/Hash/CRC32.h"
#include "Runtime/WebContainer/WebContainerHeader.h"
#include <algorithm>
#include <cstdarg>

void FileStream::Fail(const char* format, ...) {
    if (!m_Error.empty()) return;
    char text[512];
    va_list arguments;
    va_start(arguments, format);
    vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    m_Error = text;
}

std::vector<FileStreamEntry> FileStream::GetEntries() const {
    AutoLock lock(m_EntriesLock);
    return m_Entries;
}

bool FileStream::ReadDirectory(const uint8_t* data, size_t size) {
    AutoLock lock(m_EntriesLock);
    m_Entries.clear();
    const uint8_t* end = data + size;
    uint32_t count, offset, length;
    if (!ReadBigEndian(data, end, count)) return false;
    for (std::string name; count; --count) {
        if (!ReadCString(data, end, name) || !ReadBigEndian(data, end, offset) || !ReadBigEndian(data, end, length) ||
            uint64_t(offset) + length > GetTotalSize())
            return false;
        AddFile(NormalizePathName(name, true), offset, uint64_t(offset) + length);
    }
    return true;
}

void FileStream::AddFile(std::string name, uint64_t start, uint64_t end) {
    if (!IsInMemory())
        m_Entries.push_back({std::move(name), end, nullptr, start});
    else if (end <= m_Body.GetSize())
        m_Entries.push_back({std::move(name), end, m_Body.GetBlocks(), start});
}

bool FileStream::ReadDirectoryFromFirstBlock() {
    AutoLock lock(m_EntriesLock); // before reading the size, so that no older list replaces a newer one
    uint64_t size = m_Body.GetSize();
    return !size || ReadDirectory(m_Body.GetBlocks()[0], std::min<uint64_t>(size, MemoryBody::kBlockSize));
}

void FileStream::StoreDecoded(const uint8_t* data, size_t length) {
    if (!m_Body.GetSize()) m_Body.Reserve(GetTotalSize());
    m_Body.Append(data, length);
}

void FileStream::CompleteFiles() {
    if (ReadDirectoryFromFirstBlock())
        VerifyCRC();
    else
        Fail("Invalid Ulmar Web File (Can't read Directory).");
}

void FileStream::VerifyCRC() {
    if (!m_ExpectedCRC) return;
    uint32_t state = CRC32Begin();
    for (const FileStreamEntry& file : GetEntries()) state = UpdateCRC(state, file);
    if (CRC32End(state) != m_ExpectedCRC)
        Fail("CRC Mismatch. Provided %x, calculated %x from downloaded data. Will not load AssetBundle", m_ExpectedCRC,
             CRC32End(state));
}

uint32_t FileStream::UpdateCRC(uint32_t state, const FileStreamEntry& file) const {
    for (uint64_t offset = file.start; offset < file.end;) {
        size_t skipped = offset % MemoryBody::kBlockSize;
        size_t count = std::min<uint64_t>(MemoryBody::kBlockSize - skipped, file.end - offset);
        state = CRC32Update(state, file.blocks[offset / MemoryBody::kBlockSize] + skipped, count);
        offset += count;
    }
    return state;
}
