#include "Runtime/Objects/InstanceIDMap.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Objects/ObjectAccess.h"
#include <algorithm>
#include <cassert>
#include <mutex>
#include <utility>

namespace {
struct Slot {
    InstanceID id;
    ClassID classID; // repeated here so that a search by class reads only the map
    Object* object;
};
struct Map { // open addressing, linear probing
    Vector<Slot, MemLabel::BaseObject> slots;
    size_t used = 0;
    // IDs grow in steps of 2, and neighbours are used together. So 16 neighbours share a run of slots in order, and
    // only the number of their group is hashed (Fibonacci hashing).
    size_t Home(InstanceID id) const {
        constexpr uint32_t kGroupSize = 16, kGoldenRatio = 2654435769; // 2^32 / 1.618
        const uint32_t number = uint32_t(id) / 2;
        const uint32_t place = number / kGroupSize * kGoldenRatio >> 7;
        return (size_t(place) * kGroupSize + number % kGroupSize) & (slots.size() - 1);
    }
    Slot* Find(InstanceID id) {
        for (size_t i = Home(id);; i = (i + 1) & (slots.size() - 1))
            if (slots[i].id == id || !slots[i].id) return &slots[i];
    }
    void Reserve(size_t count) {
        size_t size = std::max<size_t>(slots.size(), 64);
        while (size < count * 2) size *= 2;
        if (size == slots.size()) return;
        Vector<Slot, MemLabel::BaseObject> old(size);
        old.swap(slots);
        for (Slot& slot : old)
            if (slot.id) *Find(slot.id) = slot;
    }
    void Remove(InstanceID id) { // by backward-shift deletion, which needs no tombstones
        Slot* slot = Find(id);
        if (!slot->id) return;
        --used;
        size_t mask = slots.size() - 1, hole = slot - slots.data();
        for (size_t i = (hole + 1) & mask; slots[i].id; i = (i + 1) & mask)
            if (((i - Home(slots[i].id)) & mask) >= ((i - hole) & mask)) {
                slots[hole] = slots[i];
                hole = i;
            }
        slots[hole] = {};
    }
} s_Map;
InstanceID s_LastRunTimeID = 0;

std::mutex s_Mutex;
thread_local int s_LockDepth;
} // namespace

namespace InstanceIDMap {
Object* Find(InstanceID id) { return id && s_Map.used ? s_Map.Find(id)->object : nullptr; }

Lock::Lock() {
    if (s_LockDepth++ == 0) s_Mutex.lock();
}
Lock::~Lock() {
    if (--s_LockDepth == 0) s_Mutex.unlock();
}
Unlock::Unlock() : depth(std::exchange(s_LockDepth, 0)) {
    if (depth) s_Mutex.unlock();
}
Unlock::~Unlock() {
    if (depth) {
        s_Mutex.lock();
        s_LockDepth = depth;
    }
}

void DropLoadedInstanceIDs(std::span<InstanceID> ids) {
    Lock lock;
    for (InstanceID& id : ids)
        if (Find(id)) id = 0;
}

void ReserveRunTimeInstanceIDs() { s_LastRunTimeID = std::min(s_LastRunTimeID, -10000); }
} // namespace InstanceIDMap

TempVector<Object*> FindObjectsOfClass(ClassID id, bool sorted) {
    assert(IsMainThread());
    TempVector<Object*> found;
    for (const Slot& slot : s_Map.slots)
        if (slot.id && ClassRegistry::IsDerivedFrom(slot.classID, id)) found.push_back(slot.object);
    if (sorted)
        std::sort(found.begin(), found.end(),
                  [](Object* a, Object* b) { return a->GetInstanceID() < b->GetInstanceID(); });
    return found;
}

TempVector<InstanceID> FindInstanceIDsOfClass(ClassID id, bool sorted) {
    TempVector<InstanceID> found;
    for (Object* object : FindObjectsOfClass(id, sorted)) found.push_back(object->GetInstanceID());
    return found;
}

Object* LoadPersistentObject(InstanceID id) {
    return id > 0 && ObjectLoader::installed ? ObjectLoader::installed->Load(id) : nullptr;
}

Object* PPtrToObject(InstanceID id) {
    Object* object = nullptr;
    if (IsMainThread())
        object = InstanceIDMap::Find(id);
    else {
        InstanceIDMap::Lock lock;
        object = InstanceIDMap::Find(id);
    }
    return object ? object : LoadPersistentObject(id);
}

bool CanResolveInstanceID(InstanceID id) {
    return InstanceIDMap::Find(id) || (id > 0 && ObjectLoader::installed && ObjectLoader::installed->CanLoad(id));
}

InstanceID ObjectAccess::NextRunTimeID() { return s_LastRunTimeID -= 2; }

void ObjectAccess::Register(std::span<Object* const> objects) {
    if (!IsMainThread())
        ReportError("An object was made outside the main thread. Constructors and field initialisers of scripts run on "
                    "the loading thread, too: make it in Awake or Start.");
    InstanceIDMap::Lock lock;
    s_Map.Reserve(s_Map.used + objects.size());
    for (Object* object : objects) {
        Slot* slot = s_Map.Find(object->GetInstanceID());
        assert(!slot->id);
        *slot = {object->GetInstanceID(), object->GetClassID(), object};
        ++s_Map.used;
    }
}

void ObjectAccess::Unregister(Object& object) {
    if (s_Map.used && InstanceIDMap::Find(object.GetInstanceID()) == &object) s_Map.Remove(object.GetInstanceID());
}

void ObjectAccess::ClearMap() {
    s_Map = {};
    s_LastRunTimeID = 0;
}
