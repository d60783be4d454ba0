#pragma once
#include "Runtime/Core/Files/File.h"
#include "Runtime/WebContainer/FileStream.h"
#include <string>

class DownloadCache;

/// The files of a container on their way into the download cache: they are written into a temporary folder as their
/// bytes arrive, and the whole folder moves into place at the end. Failures go to the stream.
class DownloadFolder {
public:
    DownloadFolder(FileStream& stream, std::string url, int32_t version);
    ~DownloadFolder() { Remove(); }
    DownloadFolder(const DownloadFolder&) = delete;

    void Store(uint64_t offset, const uint8_t* data, size_t length); // the first piece holds the whole directory
    void CloseFile();
    uint32_t UpdateCRC(uint32_t state, const FileStreamEntry& file) const;
    void MoveIntoCache();
    void Remove(); // deletes the folder unless it was moved

private:
    static constexpr size_t kNone = size_t(-1);
    bool Begin(const uint8_t* data, size_t length);
    bool OpenFile(size_t index, uint64_t offset);
    std::string GetPath(const std::string& name) const;
    bool TakePlaceOf(const std::string& destination);

    FileStream& m_Stream;
    DownloadCache* const m_Cache;
    const std::string m_URL;
    const int32_t m_Version;
    std::string m_Path;
    File m_Lock; // stays locked, so that the folder isn't cleaned up as abandoned
    std::vector<FileStreamEntry> m_Entries;
    File m_File;
    size_t m_OpenEntry = kNone; // index of the entry that m_File belongs to
};
