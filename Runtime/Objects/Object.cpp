#include "Runtime/Core/Report.h"
#include "Runtime/Objects/ClassTable.h"
#include "Runtime/Objects/Component.h"
#include "Runtime/Objects/MessageTables.h"
#include "Runtime/Objects/ObjectAccess.h"
#include "Runtime/Objects/Transform.h"
#include <algorithm>
#include <condition_variable>
#include <cstring>
#include <map>
#include <mutex>
#include <utility>

// ---- classes

namespace {
std::map<ClassID, ClassInfo> s_Classes;
const ClassInfo* s_ClassByID[4096];
} // namespace

namespace ClassRegistry {
Run runs[4096];

void Add(const ClassInfo& info) {
    if (!s_Classes.emplace(info.id, info).second)
        ReportError("ClassID: %d is already registered. ClassID's have to be unique", info.id);
}
bool IsDerivedFrom(ClassID id, ClassID base) { // the mask: files name classes too
    return uint16_t(runs[id & 4095].first - runs[base & 4095].first) < runs[base & 4095].count;
}
const ClassInfo* Find(ClassID id) { return id >= 0 && id < 4096 ? s_ClassByID[id] : nullptr; }
const ClassInfo* Find(const char* name) {
    for (auto& [id, info] : s_Classes)
        if (!strcmp(info.name, name)) return &info;
    return nullptr;
}

static void Number(ClassID id, const std::multimap<ClassID, ClassID>& derived, uint16_t& next) {
    runs[id].first = next++;
    for (auto [i, end] = derived.equal_range(id); i != end; ++i) Number(i->second, derived, next);
    runs[id].count = next - runs[id].first;
}

static size_t Build() {
    std::multimap<ClassID, ClassID> derived;
    for (auto& [id, info] : s_Classes) {
        s_ClassByID[id] = &info;
        if (id) derived.emplace(info.baseID, id);
        if (!s_Classes.count(info.baseID))
            ReportError("Class %s: its base class %d is not registered", info.name, info.baseID);
    }
    uint16_t next = 0;
    Number(0, derived, next);
    return next;
}
} // namespace ClassRegistry

// ---- instance-ID map: open addressing, linear probing

namespace {
struct Slot {
    InstanceID id;
    Object* object;
};
struct Map {
    Vector<Slot, MemLabel::BaseObject> slots;
    size_t used = 0;
    // IDs come in steps of 2, and neighbours are used together: 16 of them keep their order, each such group lies
    // anywhere.
    size_t Home(InstanceID id) const {
        uint32_t group = (uint32_t(id) >> 5) * 2654435769u >> 7;
        return (size_t(group) << 4 | (uint32_t(id) >> 1 & 15)) & (slots.size() - 1);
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
    void Remove(InstanceID id) {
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

std::mutex s_MapMutex;
thread_local int s_MapLockDepth;
std::vector<Object*> s_Destroyed;
} // namespace

namespace InstanceIDMap {
Object* Find(InstanceID id) { return id && s_Map.used ? s_Map.Find(id)->object : nullptr; }
Lock::Lock() {
    if (s_MapLockDepth++ == 0) s_MapMutex.lock();
}
Lock::~Lock() {
    if (--s_MapLockDepth == 0) s_MapMutex.unlock();
}
Unlock::Unlock() : depth(std::exchange(s_MapLockDepth, 0)) {
    if (depth) s_MapMutex.unlock();
}
Unlock::~Unlock() {
    if (depth) {
        s_MapMutex.lock();
        s_MapLockDepth = depth;
    }
}
} // namespace InstanceIDMap

Object* FindOrLoadObject(InstanceID id) {
    Object* object = nullptr;
    if (IsMainThread())
        object = InstanceIDMap::Find(id);
    else {
        InstanceIDMap::Lock lock;
        object = InstanceIDMap::Find(id);
    }
    return object || id <= 0 || !ObjectLoader::installed ? object : ObjectLoader::installed->Load(id);
}

// ---- objects

InstanceID ObjectAccess::NextRunTimeID() { return s_LastRunTimeID -= 2; }

Object* ObjectAccess::Construct(ClassID id, InstanceID instanceID) {
    const ClassInfo* info = ClassRegistry::Find(id);
    if (!info || !info->construct) return nullptr;
    void* memory = LabeledNew(info->size, info->label, info->align);
    Object* object = info->construct(memory);
    if (object != memory) ReportError("Class %s: Object must come first among its bases", info->name);
    object->m_ClassID = unsigned(id);
    object->m_MemLabel = unsigned(info->label);
    object->m_InstanceID = instanceID;
    return object;
}

void ObjectAccess::Register(std::span<Object* const> objects) {
    InstanceIDMap::Lock lock;
    s_Map.Reserve(s_Map.used + objects.size());
    for (Object* object : objects) {
        *s_Map.Find(object->m_InstanceID) = {object->m_InstanceID, object};
        ++s_Map.used;
    }
}

void ObjectAccess::Kill(Object& object) {
    if (object.m_IsDestroyed) return;
    if (object.m_IsPersistent && ObjectLoader::installed) {
        InstanceIDMap::Unlock files; // the files' lock comes before the map's
        ObjectLoader::installed->Forget(object.m_InstanceID);
    }
    {
        InstanceIDMap::Lock lock;
        s_Map.Remove(object.m_InstanceID);
        object.m_IsDestroyed = 1;
        s_Destroyed.push_back(&object);
    }
    object.ReleaseMainThreadResources(); // may tell its users, who may ask for its destruction again
}

void ObjectAccess::Free() {
    InstanceIDMap::Lock lock;
    while (!s_Destroyed.empty()) { // destructors may destroy more
        Object* object = s_Destroyed.back();
        s_Destroyed.pop_back();
        MemLabel label = MemLabel(object->m_MemLabel);
        object->~Object();
        LabeledFree(object, label);
    }
}
void FreeDestroyedObjects() { ObjectAccess::Free(); }

Object* CreateObjectAsleep(ClassID id) {
    Object* object = ObjectAccess::Construct(id, ObjectAccess::NextRunTimeID());
    if (!object) return nullptr;
    object->ResetToDefaults();
    object->CheckConsistency();
    ObjectAccess::Register({&object, 1});
    return object;
}

void DestroyObject(Object* object) {
    if (!object || object->IsDestroyed()) return;
    if (auto* gameObject = DynamicCast<GameObject>(object))
        ObjectAccess::DestroyHierarchy(*gameObject);
    else {
        if (auto* component = DynamicCast<Component>(object)) {
            if (component->GetGameObject() && component->GetGameObject()->GetTransform() == component)
                return ReportError("Can't destroy the Transform of '%s'. Destroy the game object instead.",
                                   component->GetName());
            if (component->IsActive()) component->Deactivate(DeactivateMode::ComponentDestroyed);
            if (component->IsDestroyed()) return; // a script was faster
            ObjectAccess::UnlinkComponent(*component);
        }
        ObjectAccess::Kill(*object);
    }
}

// ---- start and end

ObjectModel::ObjectModel(const std::vector<void (*)()>& areas) {
    RecordMainThreadID();
    ClassRegistry::Add({"Object", 0, 0, sizeof(Object), alignof(Object), MemLabel::BaseObject, nullptr, {}});
    for (auto area : areas) area();
    MessageTable::Build(ClassRegistry::Build());
    for (auto& [id, info] : s_Classes)
        if (info.hooks.initialize) info.hooks.initialize();
}

void ObjectModel::InitializeGraphics() {
    for (auto& [id, info] : s_Classes)
        if (info.hooks.initializeGraphics) info.hooks.initializeGraphics();
}

ObjectModel::~ObjectModel() {
    std::vector<Object*> all;
    for (Slot& slot : s_Map.slots)
        if (slot.id) all.push_back(slot.object);
    std::sort(all.begin(), all.end(), [](Object* a, Object* b) { return a->GetInstanceID() < b->GetInstanceID(); });
    for (Object* object : all)
        if (object->GetClassID() == 1) DestroyObject(object); // scripts hear of it
    for (Object* object : all) DestroyObject(object);
    ObjectAccess::Free();
    for (auto& [id, info] : s_Classes)
        if (info.hooks.shutdown) info.hooks.shutdown();
    ObjectAccess::Free();
    MessageTable::Clear();
    s_Classes.clear();
    s_Map = {};
    s_LastRunTimeID = 0;
    std::fill(std::begin(s_ClassByID), std::end(s_ClassByID), nullptr);
    std::fill(std::begin(ClassRegistry::runs), std::end(ClassRegistry::runs), ClassRegistry::Run());
}
