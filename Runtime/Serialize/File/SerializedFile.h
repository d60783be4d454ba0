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

/// Where in a file an object lies. Files hold it in this form.
struct SerializedObjectRecord {
    int32_t localID; // what references name it by
    uint32_t byteStart, byteSize;
    int32_t typeID;
    int16_t classID;
    uint16_t isDestroyed;
};

/// A file of objects: mainData, a level, shared assets, a file in a bundle. Opening it reads the list of what is
/// inside; each object is then read when someone asks for it. One thread at a time: whoever owns the file locks.
///
/// Everything that the file says about sizes and places is checked when it is opened.
class SerializedFile : public Labeled<MemLabel::Serialization> {
public:
    /// In both: kBuiltinResources among the options says that the file came with the player. Positions in the file
    /// count from the base offset. False when it can't be read; what is not a serialized file at all is refused in
    /// silence.
    bool OpenFile(const std::string& path, const ResourceImageGroup& images, size_t cacheSize, size_t cacheCount,
                  uint32_t options = 0, uint64_t baseOffset = 0);
    static constexpr size_t kMemoryBlockSize = 102400;
    bool OpenMemory(const std::string& path, const uint8_t* const* blocks, uint64_t length, uint64_t baseOffset = 0,
                    uint32_t options = 0);
    bool HasHeader() const { return m_HasHeader; } // if not, it was refused in silence
    bool IsOpenedFromMemory() const { return m_IsOpenedFromMemory; }

    bool IsAvailable(int32_t localID) const;   // it is there, and not destroyed
    ClassID GetClassID(int32_t localID) const; // -1 for an unknown one
    int32_t GetHighestID() const { return m_Objects.empty() ? 0 : m_Objects.back().localID; }
    std::vector<int32_t> GetAllFileIDs() const; // local IDs of all that can become objects, in ascending order

    bool MarkObjectDestroyed(int32_t localID); // for as long as the file is open; false for an unknown one
    bool IsDirty() const { return m_IsDirty; }

    const std::vector<SerializedFileReference>& GetExternalReferences() const { return m_ExternalReferences; }
    void AddExternalReference(const SerializedFileReference& reference) { m_ExternalReferences.push_back(reference); }

    /// Makes the object, or takes the one given, fills it from the file and brings it into its ranges. It is in no map
    /// and not awake. Null when there is no such object, or its class is unknown. On a loading thread the transfer
    /// flags are kOnLoadingThread.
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
    Vector<SerializedObjectRecord, MemLabel::Serialization> m_Objects; // by ascending local ID
    std::vector<SerializedFileReference> m_ExternalReferences;
};
