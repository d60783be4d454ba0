// The way of an object from its file into the instance-ID map.
#include "Runtime/Core/Report.h"
#include "Runtime/Core/Time.h"
#include "Runtime/Objects/GameObject.h"
#include "Runtime/Objects/InstanceIDMap.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Serialize/Persistent/PersistentFile.h"
#include "Runtime/Serialize/Persistent/PersistentManager.h"
#include "Runtime/Transfer/PointerRemapTransfer.h"
#include <cassert>
#include <utility>

namespace {
/// Collects the objects that an object refers to by pointer.
struct LinkCollector final : GenerateIDFunctor {
    TempVector<InstanceID> open;
    PointerRemapTransfer transfer{*this, false};

    InstanceID GenerateInstanceID(InstanceID id, uint32_t metaFlags) override {
        if (metaFlags & kIsLink) open.push_back(id);
        return id;
    }
    void Collect(Object& object) {
        const ClassID id = object.GetClassID();
        if (id == GameObject::kClassID || ClassRegistry::IsDerivedFrom(id, Transform::kClassID))
            object.TransferReferences(transfer);
        else if (ClassRegistry::IsDerivedFrom(id, Component::kClassID)) // a script's own fields would call its code
            static_cast<Component&>(object).Component::TransferReferences(transfer);
    }
};
} // namespace

/// Marks the reading of one object, and of those that it loads meanwhile.
struct PersistentManager::Reading {
    Reading(PersistentManager& persistentManager, bool isThreaded) : manager(persistentManager) {
        if (manager.m_ReadDepth++ == 0) manager.m_IsReadingThreaded = isThreaded;
    }
    ~Reading() {
        if (--manager.m_ReadDepth == 0) manager.m_ReadSet = nullptr;
    }
    PersistentManager& manager;
};

Object* PersistentManager::Load(InstanceID id) {
    return IsMainThread() ? ReadObjectForInstanceID(id) : ReadObjectOnLoadingThread(id);
}

Object* PersistentManager::ReadObjectForInstanceID(InstanceID id) {
    Object* object;
    LoadedObjectQueue queue;
    AwakeMode mode = kAwakeFromFileThreaded;
    {
        AutoLock lock(m_Mutex);
        object = FindThreadLoadedObject(id);
        if (!object) {
            mode = kAwakeFromFile;
            Reading reading(*this, false);
            object = ReadLinkedObjects(id);
        }
        if (m_ReadDepth) return object; // it wakes with the object that needs it
        if (m_IDs.IsInBlock(id)) {
            ReportErrorAbout(id, "Internal thread activation error. Activating object that has not been fully thread "
                                 "loaded.");
            return nullptr;
        }
        auto pending = m_PendingIndex.find(id);
        if (pending == m_PendingIndex.end()) return object; // not found
        ExtractThreadLoadedObjects(pending->second.set, queue);
    }
    AwakeTakenObjects(queue, mode);
    return object->IsDestroyed() ? nullptr : object;
}

Object* PersistentManager::ReadObjectOnLoadingThread(InstanceID id) {
    AutoLock lock(m_Mutex);
    Reading reading(*this, true);
    return ReadLinkedObjects(id);
}

Object* PersistentManager::FindThreadLoadedObject(InstanceID id) const {
    if (auto found = m_PendingIndex.find(id); found != m_PendingIndex.end()) return found->second.object;
    auto found = m_LevelObjects.find(id);
    return found == m_LevelObjects.end() ? nullptr : found->second;
}

Object* PersistentManager::ReadLinkedObjects(InstanceID id) {
    constexpr int kMaximumDepth = 32;
    if (m_ReadDepth > kMaximumDepth) {
        FileObjectKey key;
        if (m_IDs.InstanceIDToFileAndLocal(id, key))
            ReportErrorAbout(id,
                             "To read one object of the file '%s', %d others were needed one after another. The rest "
                             "is left out.",
                             PathForFileIndex(key.serializedFileIndex).c_str(), kMaximumDepth);
        return nullptr;
    }
    Object* first = nullptr;
    LinkCollector links;
    links.open.push_back(id);
    while (!links.open.empty()) {
        const InstanceID next = links.open.back();
        links.open.pop_back();
        Object* object = FindThreadLoadedObject(next);
        if (!object) {
            InstanceIDMap::Lock map;
            object = InstanceIDMap::Find(next);
        }
        if (!object) {
            object = ReadObject(next);
            if (object) links.Collect(*object);
        }
        if (next == id) first = object;
    }
    return first;
}

Object* PersistentManager::ReadObject(InstanceID id) {
    FileObjectKey key;
    PersistentFile* file = m_IDs.InstanceIDToFileAndLocal(id, key) ? OpenFileIndex(key.serializedFileIndex) : nullptr;
    if (!file || !file->Get()->IsAvailable(key.localID)) return nullptr;
    Object* object = ClassRegistry::CreateObject(file->Get()->GetClassID(key.localID), id);
    if (object) AddPending(*object, key.serializedFileIndex); // before its fields: it may refer to itself
    object = file->Get()->ReadObjectData(key.localID, id, !m_IDs.IsInBlock(id),
                                         m_IsReadingThreaded ? kOnLoadingThread : 0, *file, object);
    if (!object) file->Get()->MarkObjectDestroyed(key.localID); // of an unknown class; reports it only once
    if (object && m_IsReadingThreaded) object->AwakeAfterThreadedLoad();
    return object;
}

void PersistentManager::AddPending(Object& object, int file) {
    const InstanceID id = object.GetInstanceID();
    if (m_IDs.IsInBlock(id)) {
        m_LevelQueue->Add(&object);
        m_LevelObjects[id] = &object;
        return;
    }
    if (!m_ReadSet) {
        m_ReadSet = &m_Pending.emplace_back(PendingSet{file, {}});
        ++m_PendingSetCount;
    }
    m_ReadSet->objects.push_back(&object);
    m_PendingIndex[id] = {&object, --m_Pending.end()};
}

// ---- many objects

void PersistentManager::ReadListedObjectsThreaded(std::span<const InstanceID> ids, LoadProgress& progress) {
    AutoLock lock(m_Mutex);
    m_PendingIndex.reserve(m_PendingIndex.size() + ids.size()); // growing later would delay waiting threads
    for (InstanceID id : ids) {
        ReadObjectOnLoadingThread(id);
        progress.Step();
        m_Mutex.LetOthersIn();
    }
}

bool PersistentManager::ReadFileObjectsThreaded(std::string_view path, LoadProgress& progress) {
    AutoLock lock(m_Mutex);
    const int index = FileIndexForPath(path, true);
    PersistentFile* file = OpenFileIndex(index);
    if (!file) return false;
    const std::vector<int32_t> localIDs = file->Get()->GetAllFileIDs();
    progress.total += float(localIDs.size());
    m_PendingIndex.reserve(m_PendingIndex.size() + localIDs.size());
    m_IDs.Reserve(index, localIDs.size());
    for (int32_t localID : localIDs) {
        ReadObjectOnLoadingThread(m_IDs.FileAndLocalToInstanceID({index, localID}));
        progress.Step();
        m_Mutex.LetOthersIn();
    }
    return true;
}

bool PersistentManager::ReadLevelObjectsThreaded(std::string_view path, std::span<const int32_t> localIDs,
                                                 LoadedObjectQueue& queue, LoadProgress& progress) {
    AutoLock lock(m_Mutex);
    const int index = FileIndexForPath(path, true);
    const int32_t highest = localIDs.empty() ? 0 : *std::max_element(localIDs.begin(), localIDs.end());
    if (!OpenFileIndex(index)) return false;
    if (!m_IDs.ReserveBlock(index, highest)) {
        ReportError("The level '%s' would need too many instance IDs: one of its objects has the local ID %d.",
                    PathForFileIndex(index).c_str(), highest);
        return false;
    }
    assert(!m_LevelQueue); // one level at a time
    m_LevelQueue = &queue;
    queue.file = PathForFileIndex(index).c_str();
    m_LevelObjects.reserve(localIDs.size());
    for (int32_t localID : localIDs) {
        const InstanceID id = m_IDs.FileAndLocalToInstanceID({index, localID});
        if (Reading reading(*this, true); id && !m_LevelObjects.count(id)) ReadObject(id);
        progress.Step();
        m_Mutex.LetOthersIn();
    }
    m_LevelQueue = nullptr;
    m_LevelObjects = {};
    if (int outside = m_IDs.CancelBlock())
        ReportError("The level '%s' has references to objects that were not loaded with it (%d). They are null now.",
                    PathForFileIndex(index).c_str(), outside);
    return true;
}

// ---- integration

void PersistentManager::WaitForIntegration() {
    m_IsIntegrationAllowed = true;
    while (int count = m_PendingSetCount) m_PendingSetCount.wait(count);
    m_IsIntegrationAllowed = false;
}

void PersistentManager::IntegrateLoadedObjects(double timeLimit) {
    const uint64_t start = GetTicks();
    do {
        if (!m_IsIntegrationAllowed || !m_Mutex.TryLock()) return; // never blocks the frame
        LoadedObjectQueue queue;
        const bool isAny = !m_Pending.empty();
        if (isAny) ExtractThreadLoadedObjects(m_Pending.begin(), queue);
        m_Mutex.Unlock();
        // Sets that are still waking mean a nested call, for whose end the loading thread must not wait.
        if (!isAny) return FinishWaking(m_WakingSetCount);
        AwakeTakenObjects(queue, kAwakeFromFileThreaded);
    } while (TicksToSeconds(GetTicks() - start) <= timeLimit);
}

void PersistentManager::ExtractThreadLoadedObjects(PendingSets::iterator set, LoadedObjectQueue& queue) {
    queue.file = PathForFileIndex(set->file).c_str();
    for (Object* object : set->objects) {
        queue.Add(object);
        m_PendingIndex.erase(object->GetInstanceID());
    }
    m_Pending.erase(set);
    queue.RegisterAll(); // under the lock, so that other threads always find them
}

void PersistentManager::AwakeTakenObjects(LoadedObjectQueue& queue, AwakeMode mode) {
    ++m_WakingSetCount;
    queue.AwakeAllByInstanceID(mode);
    FinishWaking(std::min(m_WakingSetCount, 1));
}

void PersistentManager::FinishWaking(int setCount) {
    if (!setCount) return;
    m_WakingSetCount -= setCount;
    m_PendingSetCount -= setCount;
    m_PendingSetCount.notify_all();
}
