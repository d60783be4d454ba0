#pragma once
#include "Platform/Sound/Result.h"
#include <cstdint>
#include <memory>
#include <span>
#include <string>

namespace SoundKit {
/// Where a sound's encoded bytes come from. It is used by one thread at a time, never by the mixer's.
class File {
public:
    virtual ~File() = default;
    virtual uint64_t GetSize() = 0; // an estimate during a download
    virtual Result Seek(uint64_t position) = 0;
    /// If fewer bytes are read than asked for, the result is EndOfFile, or NotReady if more will arrive.
    virtual Result Read(std::span<uint8_t> to, size_t& count) = 0;
};

std::unique_ptr<File> OpenMemoryFile(std::span<const uint8_t> bytes); // the bytes must outlive the file
/// Opens a part of a file on disk. Returns FileBad if the file is too short to hold it.
Result OpenFileRange(const std::string& path, uint64_t offset, uint64_t size, std::unique_ptr<File>& file);
} // namespace SoundKit
