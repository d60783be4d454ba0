#pragma once
#include "Runtime/Serialize/File/SerializedFile.h"
#include "Runtime/Serialize/Persistent/FileObjectIDMap.h"
#include "Runtime/Transfer/ResourceImage.h"

class PersistentManager;

/// A file that the persistent manager knows, open or not. References between its objects and to others are relative to
/// it: file ID 0 means the file itself, 1 the first one that it names.
class PersistentFile final : public FileReferences, public Labeled<MemLabel::Serialization> {
public:
    PersistentFile(PersistentManager& manager, FileObjectIDMap& ids, int index)
        : m_Manager(manager),
          m_IDs(ids),
          m_Index(index) {}

    void Open(const std::string& pathOnDisk, uint32_t options); // after a failure it isn't tried again until Close
    bool OpenMemory(const std::string& path, const uint8_t* const* blocks, uint64_t baseOffset, uint64_t length,
                    uint32_t options);
    void Close();
    SerializedFile* Get() const { return m_File.get(); } // null while it is closed

    InstanceID FileAndPathIDToInstanceID(int32_t fileID, int32_t pathID) override;
    void InstanceIDToFileAndPathID(InstanceID id, int32_t& fileID, int32_t& pathID) override;

private:
    void RegisterExternalReferences();

    PersistentManager& m_Manager;
    FileObjectIDMap& m_IDs;
    const int m_Index;
    bool m_IsUnreadable = false;
    std::unique_ptr<SerializedFile> m_File;
    std::unique_ptr<ResourceImage> m_ResourceImages[kResourceImageCount];
    std::vector<int> m_References; // the manager's file indices, by file ID
};
