#include "Runtime/Serialize/Persistent/PersistentFile.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Core/Files/PathNames.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Serialize/Persistent/PersistentManager.h"
#include <algorithm>

static constexpr size_t kCacheBlockSize = 7168, kCacheBlockCount = 2;

void PersistentFile::Open(const std::string& pathOnDisk, uint32_t options) {
    if (m_IsUnreadable || !IsFileCreated(pathOnDisk)) return;
    static constexpr const char* kSideFiles[kResourceImageCount] = {"resG", "res", "resS"};
    ResourceImageGroup images = {};
    for (int i = 0; i < kResourceImageCount; ++i) {
        const std::string path = AppendPathNameExtension(pathOnDisk, kSideFiles[i]);
        if (!IsFileCreated(path)) continue;
        m_ResourceImages[i] = std::make_unique<ResourceImage>(path, i == kResS); // only these are streamed
        images[i] = m_ResourceImages[i].get();
    }
    m_File = std::make_unique<SerializedFile>();
    if (m_File->OpenFile(pathOnDisk, images, kCacheBlockSize, kCacheBlockCount, options))
        return RegisterExternalReferences();
    if (!m_File->HasHeader()) ReportError("The file '%s' is damaged or incomplete.", pathOnDisk.c_str());
    Close();
    m_IsUnreadable = true;
}

bool PersistentFile::OpenMemory(const std::string& path, const uint8_t* const* blocks, uint64_t baseOffset,
                                uint64_t length, uint32_t options) {
    Close();
    m_File = std::make_unique<SerializedFile>();
    if (m_File->OpenMemory(path, blocks, length, baseOffset, options))
        RegisterExternalReferences();
    else
        Close();
    return m_File != nullptr;
}

void PersistentFile::RegisterExternalReferences() {
    m_References = {m_Index};
    for (const SerializedFileReference& reference : m_File->GetExternalReferences())
        m_References.push_back(m_Manager.FileIndexForPath(reference.path, true));
}

void PersistentFile::Close() {
    m_File.reset();
    for (auto& image : m_ResourceImages) image.reset();
    m_References.clear();
    m_IsUnreadable = false;
}

InstanceID PersistentFile::FileAndPathIDToInstanceID(int32_t fileID, int32_t pathID) {
    if (!pathID || size_t(fileID) >= m_References.size()) return 0;
    return m_IDs.FileAndLocalToInstanceID({m_References[size_t(fileID)], pathID});
}

void PersistentFile::InstanceIDToFileAndPathID(InstanceID id, int32_t& fileID, int32_t& pathID) {
    FileObjectKey key;
    fileID = pathID = 0;
    if (!m_IDs.InstanceIDToFileAndLocal(id, key)) return;
    pathID = key.localID;
    fileID =
        int32_t(std::find(m_References.begin(), m_References.end(), key.serializedFileIndex) - m_References.begin());
    if (size_t(fileID) < m_References.size()) return;
    m_File->AddExternalReference({.path = m_Manager.PathForFileIndex(key.serializedFileIndex)});
    m_References.push_back(key.serializedFileIndex);
}
