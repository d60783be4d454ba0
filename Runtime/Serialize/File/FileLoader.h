#pragma once
#include "Runtime/Objects/LoadedObjectQueue.h"
#include "Runtime/Objects/ObjectLoader.h"
#include "Runtime/Serialize/File/SerializedFile.h"
#include <map>
#include <mutex>
#include <set>
#include <span>

/// One file in memory that refers to no other. Gives its objects the IDs first + 2 x local ID, and loads them on demand
/// or as a whole.
class FileLoader final : public ObjectLoader, public FileReferences {
public:
    FileLoader(std::span<const uint8_t> bytes, InstanceID first, const std::string& name = "file");
    bool IsOpen() const { return m_IsOpen; }
    InstanceID IDOf(int32_t localID) const { return m_First + 2 * localID; }

    /// On a loading thread: every object, ready for RegisterAll and AwakeAll(kAwakeFromFileThreaded) on the main
    /// thread.
    void ReadAll(LoadedObjectQueue& queue);

    /// With everything it is linked to, so that a game object never exists without its components and hierarchy.
    Object* Load(InstanceID id) override;
    void Forget(InstanceID id) override;
    void IntegrateLoadedObjects(AwakeMode mode = kAwakeFromFileThreaded); // main thread: enters and wakes what was read

    InstanceID FileAndPathIDToInstanceID(int32_t fileID, int32_t pathID) override;
    void InstanceIDToFileAndPathID(InstanceID, int32_t&, int32_t&) override {}

private:
    std::recursive_mutex m_Mutex;
    std::vector<const uint8_t*> m_Blocks;
    SerializedFile m_File;
    InstanceID m_First;
    bool m_IsOpen, m_IsLevel = false;        // objects of a level are not read again once they are destroyed
    std::map<InstanceID, Object*> m_Pending; // read, but not in the instance-ID map yet
    LoadedObjectQueue m_PendingQueue;
    std::set<InstanceID> m_Forgotten;
};
