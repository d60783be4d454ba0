#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Threads/Mutex.h"
#include "Runtime/WebContainer/MemoryBody.h"
#include <string>
#include <vector>

/// One packed file. Offsets count bytes of the decoded body.
struct FileStreamEntry {
    std::string name; // relative, and never leads out of its folder
    uint64_t end;
    const uint8_t* const* blocks; // of MemoryBody::kBlockSize bytes, from the body's start; null for files on disk
    uint64_t start;
};

/// Where the files of a container are.
enum FileStorageKind {
    kCompressedInMemory,
    kCompressedInDiskCache,
    kUncompressedInMemory,
    kUncompressedInDiskCache,
};

/// Takes the body of a web container piece by piece and gives its files. One thread writes and finishes it; others may
/// meanwhile ask for sizes and for the files that are complete. Those who derive from it read a form of the body; the
/// files stay in memory unless DiskCacheFileStream takes them.
class FileStream : public Labeled<MemLabel::File> {
public:
    virtual ~FileStream() = default;

    virtual void Write(const uint8_t* data, size_t length) = 0; // the next bytes as downloaded
    virtual void Finish() = 0;                                  // there are no more: checks and completes the files
    virtual void Abort() = 0;                                   // the download was given up

    virtual FileStorageKind GetStorageKind() const = 0;
    virtual uint64_t GetTotalSize() const = 0;     // of the decoded body, as promised
    virtual uint64_t GetProcessedSize() const = 0; // so far
    bool IsInMemory() const { return GetStorageKind() % 2 == 0; }

    /// The first thing that went wrong; empty while all is well. For the writing thread.
    const std::string& GetError() const { return m_Error; }
    void Fail(const char* format, ...) __attribute__((format(printf, 2, 3)));

    /// In the container's order. A stream in memory lists those that were complete when its directory was last read.
    std::vector<FileStreamEntry> GetEntries() const;
    /// False when the directory is damaged or not all there: those before the end are listed then.
    bool ReadDirectory(const uint8_t* data, size_t size);
    bool ReadDirectoryFromFirstBlock(); // of a stream in memory

    /// Of the files' bytes in directory order; 0 for no check.
    void SetExpectedCRC(uint32_t crc) { m_ExpectedCRC = crc; }

protected:
    virtual void StoreDecoded(const uint8_t* data, size_t length); // the next bytes of the decoded body
    virtual void CompleteFiles();                                  // all of them are stored
    virtual void DropFiles() {}
    virtual uint32_t UpdateCRC(uint32_t state, const FileStreamEntry& file) const; // over the whole file
    void VerifyCRC();

private:
    void AddFile(std::string name, uint64_t start, uint64_t end);

    std::vector<FileStreamEntry> m_Entries;
    mutable Mutex m_EntriesLock;
    std::string m_Error;
    uint32_t m_ExpectedCRC = 0;
    MemoryBody m_Body; // empty when the files are on disk
};
