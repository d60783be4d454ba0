#pragma once
#include "Runtime/Objects/LoadedObjectQueue.h"
#include "Runtime/Objects/PPtr.h"
#include "Runtime/Transfer/MemoryCache.h"
#include <mutex>

/// Writes objects into one file; references among them survive, those to other objects are written as none.
Vector<uint8_t, MemLabel::Serialization> WriteSerializedFile(std::span<Object* const> objects);

class SerializedFile {
public:
    struct Record {
        int32_t localID;
        uint32_t start, size;
        int32_t typeID;
        int16_t classID;
        uint16_t destroyed;
    };
    bool Open(CacheReader& cache); // false, with a report, for anything that doesn't hold together
    std::span<const Record> GetRecords() const { return m_Records; } // by ascending local ID
    const Record* FindRecord(int32_t localID) const;
    /// A new object with its fields filled and checked, in no map yet; null for an unknown class.
    Object* ReadObject(const Record& record, InstanceID id, bool persistent, uint32_t transferFlags,
                       FileReferences& references);

private:
    CacheReader* m_Cache = nullptr;
    Vector<Record, MemLabel::Serialization> m_Records;
    uint64_t m_DataOffset = 0;
};

/// Gives the objects of one file the IDs first + 2 x local ID, and loads them on demand or as a whole.
class FileLoader final : public ObjectLoader, public FileReferences {
public:
    FileLoader(CacheReader& cache, InstanceID first) : m_First(first) { m_IsOpen = m_File.Open(cache); }
    bool IsOpen() const { return m_IsOpen; }
    InstanceID IDOf(int32_t localID) const { return m_First + 2 * localID; }

    /// On a loading thread: every object, ready for RegisterAll and AwakeAll(kAwakeFromFileThreaded) on the main
    /// thread.
    void ReadAll(LoadedObjectQueue& queue);

    /// With everything it is linked to, so that a game object never exists without its components and hierarchy.
    Object* Load(InstanceID id) override;
    void Forget(InstanceID id) override;
    void IntegrateLoadedObjects(AwakeMode mode = kAwakeFromFileThreaded); // main thread: enters and wakes what was read

    InstanceID ToInstanceID(int32_t fileID, int32_t pathID) override;
    void ToFile(InstanceID, int32_t&, int32_t&) override {}

private:
    std::recursive_mutex m_Mutex;
    SerializedFile m_File;
    InstanceID m_First;
    bool m_IsOpen, m_IsLevel = false;        // objects of a level are not read again once they are destroyed
    std::map<InstanceID, Object*> m_Pending; // read, but not in the instance-ID map yet
    LoadedObjectQueue m_PendingQueue;
    std::set<InstanceID> m_Forgotten;
};
