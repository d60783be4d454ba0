#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Objects/Object.h"
#include "Runtime/Transfer/BlockStreamReader.h"
#include "Runtime/Transfer/FileReferences.h"
#include <memory>
#include <string>

/// Another file that objects of this one refer to: file ID 1 is the first in the list, 0 the file itself.
struct SerializedFileReference {
    std::string path;
    int32_t type = 0;
    uint32_t guid[4] = {};
};

/// Where in a file an object lies, and its class. Files hold exactly these bytes.
struct SerializedObjectRecord {
    int32_t localID; // by which references name the object
    uint32_t byteStart, byteSize;
    int32_t typeID;
    int16_t classID;
    uint16_t isDestroyed;
};

/// A file of objects: mainData, a level, shared assets, a file in a bundle. Opening it reads the list of objects; each
/// object is then read on demand. One thread at a time: the owner of the file locks.
///
/// All sizes and offsets in the list are checked when the file is opened.
class SerializedFile : public Labeled<MemLabel::Serialization> {
public:
    /// OpenFile and OpenMemory return false if the file can't be read, without a report if it is no serialized file at
    /// all. The option kBuiltinResources marks a file that comes with the player. Positions in the file count from the
    /// base offset. The blocks in memory have kMemoryBlockSize bytes each, and the caller keeps them while the file is
    /// open.
    bool OpenFile(const std::string& path, const ResourceImageGroup& images, size_t cacheSize, size_t cacheCount,
                  uint32_t options = 0, uint64_t baseOffset = 0);
    static constexpr size_t kMemoryBlockSize = 102400;
    bool OpenMemory(const std::string& path, const uint8_t* const* blocks, uint64_t length, uint64_t baseOffset = 0,
                    uint32_t options = 0);
    bool HasHeader() const { return m_HasHeader; } // false: no serialized file, and no report
    bool IsOpenedFromMemory() const { return m_IsOpenedFromMemory; }

    bool IsAvailable(int32_t localID) const;   // it exists and isn't destroyed
    ClassID GetClassID(int32_t localID) const; // -1 for an unknown one
    int32_t GetHighestID() const { return m_Objects.empty() ? 0 : m_Objects.back().localID; }
    std::vector<int32_t> GetAllFileIDs() const; // local IDs of all that can become objects, in ascending order

    bool MarkObjectDestroyed(int32_t localID); // until the file is closed; false for an unknown one
    bool IsDirty() const { return m_IsDirty; }

    const std::vector<SerializedFileReference>& GetExternalReferences() const { return m_ExternalReferences; }
    void AddExternalReference(const SerializedFileReference& reference) { m_ExternalReferences.push_back(reference); }

    /// Fills a new object, or the one given, from the file and checks its values. The object is neither in the
    /// instance-ID map nor awake afterwards. Null if there is no such object, or its class is unknown. A loading thread
    /// passes kOnLoadingThread as transfer flags.
    Object* ReadObjectData(int32_t localID, InstanceID instanceID, bool isPersistent, uint32_t transferFlags,
                           FileReferences& references, Object* object = nullptr);

private:
    struct Metadata;
    bool Open(std::unique_ptr<CacheReaderBase> cache, uint32_t options, uint64_t baseOffset);
    bool ReadSerializedFileHeader();
    bool ReadSerializedFileMetadata(Metadata& metadata, uint32_t version, uint64_t dataOffset, uint64_t dataEnd);
    const SerializedObjectRecord* FindRecord(int32_t localID) const;

    std::unique_ptr<CacheReaderBase> m_Cache;
    const ResourceImage* m_ResourceImages[kResourceImageCount] = {};
    uint64_t m_BaseOffset = 0;
    uint32_t m_Options = 0;
    bool m_IsDirty = false, m_IsOpenedFromMemory = false, m_HasHeader = false;
    Vector<SerializedObjectRecord, MemLabel::Serialization> m_Objects; // sorted by local ID
    std::vector<SerializedFileReference> m_ExternalReferences;
};
