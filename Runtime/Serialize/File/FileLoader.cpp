#include "Runtime/Serialize/File/FileLoader.h"
#include "Runtime/Objects/InstanceIDMap.h"
#include "Runtime/Threads/ThreadID.h"
#include "Runtime/Transfer/PointerRemapTransfer.h"
#include <utility>

FileLoader::FileLoader(std::span<const uint8_t> bytes, InstanceID first, const std::string& name) : m_First(first) {
    for (size_t i = 0; i < bytes.size(); i += SerializedFile::kMemoryBlockSize) m_Blocks.push_back(&bytes[i]);
    m_IsOpen = m_File.OpenMemory(name, m_Blocks.data(), bytes.size());
}

void FileLoader::ReadAll(LoadedObjectQueue& queue) {
    std::lock_guard lock(m_Mutex);
    m_IsLevel = true;
    for (int32_t localID : m_File.GetAllFileIDs()) {
        const InstanceID id = FileAndPathIDToInstanceID(0, localID);
        if (!id) continue; // no object has such a local ID
        Object* object = m_File.ReadObjectData(localID, id, false, kOnLoadingThread, *this);
        object->AwakeAfterThreadedLoad();
        queue.Add(object);
        m_Pending[id] = object; // scripts look for the asset that names their class
    }
    m_Pending.clear();
}

Object* FileLoader::Load(InstanceID id) {
    std::lock_guard lock(m_Mutex);
    const bool isMain = IsMainThread();
    struct Links final : GenerateIDFunctor {
        std::vector<InstanceID> open;
        InstanceID GenerateInstanceID(InstanceID linked, uint32_t metaFlags) override {
            if (metaFlags & kIsLink) open.push_back(linked);
            return linked;
        }
    } links;
    links.open = {id};
    for (PointerRemapTransfer find(links, false); !links.open.empty();) {
        InstanceID next = links.open.back();
        links.open.pop_back();
        if (next <= 0 || m_IsLevel || (next - m_First) % 2 || m_Pending.count(next) || m_Forgotten.count(next))
            continue;
        if (InstanceIDMap::Lock map; InstanceIDMap::Find(next)) continue;
        Object* object = m_File.ReadObjectData((next - m_First) / 2, next, true, isMain ? 0 : kOnLoadingThread, *this);
        if (!object) continue;
        m_Pending[next] = object;
        m_PendingQueue.Add(object);
        if (!isMain) object->AwakeAfterThreadedLoad();
        object->TransferReferences(find);
    }
    auto found = m_Pending.find(id);
    Object* object = found == m_Pending.end() ? nullptr : found->second;
    if (object && isMain && !m_IsLevel) IntegrateLoadedObjects(kAwakeFromFile);
    return object && !object->IsDestroyed() ? object : nullptr;
}

void FileLoader::IntegrateLoadedObjects(AwakeMode mode) {
    std::lock_guard lock(m_Mutex);
    LoadedObjectQueue queue = std::exchange(m_PendingQueue, {}); // waking may load more
    m_Pending.clear();
    queue.RegisterAll();
    queue.AwakeAll(mode);
}
void FileLoader::Forget(InstanceID id) {
    std::lock_guard lock(m_Mutex);
    m_Forgotten.insert(id);
}

InstanceID FileLoader::FileAndPathIDToInstanceID(int32_t fileID, int32_t pathID) {
    return fileID || pathID <= 0 || pathID > (INT32_MAX - m_First) / 2 ? 0 : IDOf(pathID);
}
