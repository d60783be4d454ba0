#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Threads/Mutex.h"
#include "Runtime/WebContainer/MemoryBody.h"
#include <string>
#include <vector>

/// One packed file. Offsets count bytes of the decoded body.
struct FileStreamEntry {
    std::string name; // a relative path that never leads out of its folder
    uint64_t end;
    const uint8_t* const* blocks; // of MemoryBody::kBlockSize bytes, from the body's start; null for files on disk
    uint64_t start;
};

/// The form of a container's body, and where its files are kept.
enum FileStorageKind {
    kCompressedInMemory,
    kCompressedInDiskCache,
    kUncompressedInMemory,
    kUncompressedInDiskCache,
};

/// Takes the body of a web container piece by piece and provides its files. One thread writes and finishes it; others
/// may meanwhile ask for sizes and for the complete files. Derived classes read the two forms of the body; the files
/// stay in memory unless DiskCacheFileStream writes them to disk.
class FileStream : public Labeled<MemLabel::File> {
public:
    virtual ~FileStream() = default;

    virtual void Write(const uint8_t* data, size_t length) = 0; // the next downloaded bytes
    virtual void Finish() = 0;                                  // after the last bytes: checks the files
    virtual void Abort() = 0;                                   // the download was abandoned

    virtual FileStorageKind GetStorageKind() const = 0;
    virtual uint64_t GetTotalSize() const = 0;     // of the decoded body, as announced
    virtual uint64_t GetProcessedSize() const = 0; // of the decoded body, so far
    bool IsInMemory() const { return GetStorageKind() % 2 == 0; }

    /// The first error, or "". Only for the writing thread.
    const std::string& GetError() const { return m_Error; }
    void Fail(const char* format, ...) __attribute__((format(printf, 2, 3)));

    /// The files in the container's order. A stream in memory lists those that were complete when its directory was
    /// last read.
    std::vector<FileStreamEntry> GetEntries() const;
    /// Reads the list of files. False if it is damaged or incomplete: the files before that point are listed then.
    bool ReadDirectory(const uint8_t* data, size_t size);
    bool ReadDirectoryFromFirstBlock(); // only for a stream in memory

    /// The CRC-32 of the files' bytes in directory order; 0 means no check.
    void SetExpectedCRC(uint32_t crc) { m_ExpectedCRC = crc; }

protected:
    virtual void StoreDecoded(const uint8_t* data, size_t length); // the next bytes of the decoded body
    virtual void CompleteFiles();                                  // called when all are stored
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
