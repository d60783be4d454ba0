#include "Runtime/Objects/Loading/LoadedObjectQueue.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/Behaviour.h"
#include "Runtime/Objects/KnownClasses.h"
#include "Runtime/Objects/Managers/GameManager.h"
#include "Runtime/Objects/ObjectAccess.h"
#include <algorithm>

LoadedObjectQueue::Bucket LoadedObjectQueue::BucketOfClass(ClassID id) {
    switch (id) {
    case KnownClasses::kRigidbody2D:
    case KnownClasses::kRigidbody: return kBodies;
    case KnownClasses::kAnimator: return kAnimators;
    case KnownClasses::kScriptBehaviour: return kScripts;
    case KnownClasses::kTerrainData: return kTerrainData;
    case KnownClasses::kCanvas: return kCanvases;
    case GameObject::kClassID: return kComponents;
    }
    if (ClassRegistry::IsDerivedFrom(id, Component::kClassID)) return kComponents;
    return ClassRegistry::IsDerivedFrom(id, GameManager::kClassID) ? kManagers : kAssets;
}

void LoadedObjectQueue::Add(Object* object) {
    m_Buckets[BucketOfClass(object->GetClassID())].push_back({object, object->GetInstanceID(), object->GetClassID()});
}

void LoadedObjectQueue::RegisterAll() {
    TempVector<Object*> all;
    for (auto& bucket : m_Buckets)
        for (const Entry& entry : bucket) all.push_back(entry.object);
    ObjectAccess::Register(all);
    if (const size_t lost = ObjectAccess::RepairLinks(all))
        ReportError("The file '%s' is damaged: %zu components belong to no game object. They are left out.", file,
                    lost);
}

static int ScriptOrderOfObject(Object& object) {
    return object.IsDestroyed() ? 0 : static_cast<Behaviour&>(object).GetExecutionOrder();
}

void LoadedObjectQueue::SortScripts() {
    TempVector<std::pair<int, Entry>> ordered;
    for (const Entry& entry : m_Buckets[kScripts]) ordered.push_back({ScriptOrderOfObject(*entry.object), entry});
    std::sort(ordered.begin(), ordered.end(), [](auto& a, auto& b) {
        return a.first != b.first ? a.first < b.first : a.second.id > b.second.id; // run-time IDs count down
    });
    std::transform(ordered.begin(), ordered.end(), m_Buckets[kScripts].begin(), [](auto& each) { return each.second; });
}

void LoadedObjectQueue::AwakeAll(AwakeMode mode) {
    for (int bucket = 0; bucket < kBucketCount; ++bucket) {
        if (bucket == kScripts) SortScripts();
        AwakeBucket(bucket, mode);
    }
}

void LoadedObjectQueue::AwakeAllByInstanceID(AwakeMode mode) {
    for (int bucket = 0; bucket < kBucketCount; ++bucket) AwakeBucketByInstanceID(bucket, mode);
}

void LoadedObjectQueue::AwakeBucketByInstanceID(int bucket, AwakeMode mode) {
    std::sort(m_Buckets[bucket].begin(), m_Buckets[bucket].end(), [](auto& a, auto& b) { return a.id < b.id; });
    AwakeBucket(bucket, mode);
}

void LoadedObjectQueue::AwakeBucket(int bucket, AwakeMode mode) {
    for (const Entry& entry : m_Buckets[bucket])
        if (!entry.object->IsDestroyed()) entry.object->AwakeAfterLoad(mode);
}

void LoadedObjectQueue::Clear() {
    for (auto& bucket : m_Buckets) bucket.clear();
}
