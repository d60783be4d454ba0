#include "Runtime/WebContainer/DownloadFolder.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Core/Files/PathNames.h"
#include "Runtime/Core/Hash/CRC32.h"
#include "Runtime/Core/Report.h"
#include "Runtime/WebContainer/DownloadCache.h"
#include <algorithm>
#include <set>

static constexpr const char *kLockName = "__lock", *kInfoName = "__info";

DownloadFolder::DownloadFolder(FileStream& stream, std::string url, int32_t version)
    : m_Stream(stream),
      m_Cache(GetDownloadCache()),
      m_URL(std::move(url)),
      m_Version(version) {
    if (m_Cache) m_Path = m_Cache->MakeTempDownloadFolder();
    if (m_Path.empty() || !m_Lock.Open(GetPath(kLockName), kWriteNewFile) || !m_Lock.Lock())
        m_Stream.Fail("Couldn't write to cache file!");
}

std::string DownloadFolder::GetPath(const std::string& name) const { return AppendPathName(m_Path, name); }

/// False if names clash with the folder's own files or don't fit its list, which has one name per line, if files are in
/// sub-folders, or if they take more room than the download.
static bool CanBeCached(const std::vector<FileStreamEntry>& files, uint64_t room) {
    std::set<std::string_view> names = {kLockName, kInfoName, ""};
    for (const FileStreamEntry& file : files) {
        uint64_t size = file.end - file.start;
        if (file.name.find_first_of("\n/") != std::string::npos || !names.insert(file.name).second || size > room)
            return false;
        room -= size;
    }
    return true;
}

bool DownloadFolder::Begin(const uint8_t* data, size_t length) {
    uint64_t size = m_Stream.GetTotalSize();
    bool listed = m_Stream.ReadDirectory(data, length);
    m_Entries = m_Stream.GetEntries();
    if (!listed)
        m_Stream.Fail("Invalid Ulmar Web File (Can't read Directory).");
    else if (!CanBeCached(m_Entries, size))
        m_Stream.Fail("Couldn't write to cache file!");
    else if (!m_Cache->EnsureSpace(size))
        m_Stream.Fail("Not enough space in cache to write file.");
    return m_Stream.GetError().empty();
}

/// Keeps one file open, since the files of most containers come one after another.
bool DownloadFolder::OpenFile(size_t index, uint64_t offset) {
    if (m_OpenEntry == index) return true;
    CloseFile();
    m_OpenEntry = index;
    return m_File.Open(GetPath(m_Entries[index].name), offset ? kReadWriteFile : kWriteNewFile);
}

void DownloadFolder::CloseFile() {
    m_OpenEntry = kNone;
    if (!m_File.Close()) m_Stream.Fail("Couldn't write to cache file!");
}

void DownloadFolder::Store(uint64_t offset, const uint8_t* data, size_t length) {
    if (offset == 0 && !Begin(data, length)) return;
    uint64_t end = offset + length;
    for (size_t i = 0; i < m_Entries.size(); ++i) {
        const FileStreamEntry& file = m_Entries[i];
        // A file that begins right after this piece is created now, since it may be empty.
        if (file.start < offset ? file.end <= offset : file.start > end) continue;
        uint64_t from = std::max(file.start, offset), to = std::min(file.end, end);
        if (!OpenFile(i, from - file.start) || !m_File.Write(from - file.start, data + (from - offset), to - from))
            return m_Stream.Fail("Couldn't write to cache file!");
        if (to == file.end) CloseFile();
    }
}

uint32_t DownloadFolder::UpdateCRC(uint32_t state, const FileStreamEntry& entry) const {
    std::vector<uint8_t> buffer(std::min<uint64_t>(entry.end - entry.start, 262144));
    File file;
    if (!file.Open(GetPath(entry.name), kReadFile)) return state;
    while (size_t count = file.Read(file.GetPosition(), buffer.data(), buffer.size()))
        state = CRC32Update(state, buffer.data(), count);
    return state;
}

/// The old folder may belong to a loaded bundle, which opens its files on demand. So it is deleted only once the new
/// files are in its place.
bool DownloadFolder::TakePlaceOf(const std::string& destination) {
    static Mutex s_Lock; // the same URL may be downloaded twice at once
    AutoLock lock(s_Lock);
    const std::string old = m_Path + ".old";
    const bool exists = IsDirectoryCreated(destination) || IsFileCreated(destination);
    if (exists && !RenameFile(destination, old)) {
        m_Stream.Fail("Couldn't remove existing cached file.");
        return false;
    }
    if (!RenameFile(m_Path, destination)) {
        m_Stream.Fail("Couldn't move cache data into place.");
        if (exists) RenameFile(old, destination);
        return false;
    }
    m_Path.clear();
    if (exists) DeleteFileOrDirectory(old);
    return true;
}

void DownloadFolder::MoveIntoCache() {
    if (!m_Stream.GetError().empty()) return;
    std::vector<std::string> names;
    uint64_t size = 0;
    for (const FileStreamEntry& file : m_Entries) {
        names.push_back(file.name);
        size += file.end - file.start;
    }
    size_t infoSize = m_Cache->WriteEntryInfoNow(m_Path, names);
    if (!infoSize) return m_Stream.Fail("Couldn't write cache header file.");

    std::string destination = m_Cache->GetEntryPath(m_URL, m_Version);
    m_Lock.Close();
    DeleteFileOrDirectory(GetPath(kLockName));
    if (!TakePlaceOf(destination)) return;

    for (const std::string& name : names) m_Cache->ExcludeFromBackup(AppendPathName(destination, name));
    PrintToConsole("%s cached to %s\n", m_URL.c_str(), destination.c_str());
    m_Cache->AddEntry(destination, size + infoSize);
}

void DownloadFolder::Remove() {
    m_File.Close();
    m_Lock.Close();
    if (!m_Path.empty()) DeleteFileOrDirectory(m_Path);
    m_Path.clear();
}
