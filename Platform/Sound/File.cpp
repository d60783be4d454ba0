#include "Platform/Sound/File.h"
#include <algorithm>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace SoundKit {
namespace {
class WholeFile : public File {
public:
    explicit WholeFile(uint64_t size) : m_Size(size) {}
    uint64_t GetSize() final { return m_Size; }
    Result Seek(uint64_t position) final {
        if (position > m_Size) return Result::CannotSeek;
        m_Position = position;
        return Result::Ok;
    }
    Result Read(std::span<uint8_t> to, size_t& count) final {
        count = ReadAt(m_Position, to.first(std::min<uint64_t>(to.size(), m_Size - m_Position)));
        m_Position += count;
        return count == to.size() ? Result::Ok : Result::EndOfFile;
    }

private:
    virtual size_t ReadAt(uint64_t position, std::span<uint8_t> to) = 0;
    const uint64_t m_Size;
    uint64_t m_Position = 0;
};

class BytesInMemory final : public WholeFile {
public:
    explicit BytesInMemory(std::span<const uint8_t> bytes) : WholeFile(bytes.size()), m_Bytes(bytes.data()) {}

private:
    size_t ReadAt(uint64_t position, std::span<uint8_t> to) override {
        std::copy_n(m_Bytes + position, to.size(), to.data());
        return to.size();
    }
    const uint8_t* const m_Bytes;
};

class RangeOnDisk final : public WholeFile {
public:
    RangeOnDisk(int descriptor, uint64_t offset, uint64_t size)
        : WholeFile(size),
          m_Descriptor(descriptor),
          m_Offset(offset) {}
    ~RangeOnDisk() override { close(m_Descriptor); }

private:
    size_t ReadAt(uint64_t position, std::span<uint8_t> to) override {
        return size_t(std::max<ssize_t>(0, pread(m_Descriptor, to.data(), to.size(), off_t(m_Offset + position))));
    }
    const int m_Descriptor;
    const uint64_t m_Offset;
};
} // namespace

std::unique_ptr<File> OpenMemoryFile(std::span<const uint8_t> bytes) { return std::make_unique<BytesInMemory>(bytes); }

Result OpenFileRange(const std::string& path, uint64_t offset, uint64_t size, std::unique_ptr<File>& file) {
    const int descriptor = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (descriptor < 0) return Result::FileNotFound;
    auto range = std::make_unique<RangeOnDisk>(descriptor, offset, size);
    struct stat status;
    if (fstat(descriptor, &status) != 0) return Result::FileBad;
    const uint64_t length = uint64_t(status.st_size);
    if (offset > length || size > length - offset) return Result::FileBad;
    file = std::move(range);
    return Result::Ok;
}
} // namespace SoundKit
