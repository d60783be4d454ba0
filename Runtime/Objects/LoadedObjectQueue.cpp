#include "Runtime/Objects/LoadedObjectQueue.h"
#include "Runtime/Objects/ObjectAccess.h"

int LoadedObjectQueue::BucketOfClass(ClassID id) {
    if (id == 95) return 5;
    if (id == 114) return 7;
    if (id == 156) return 6;
    if (id == 50 || id == 54) return 2;
    if (id == 1) return 4;
    if (id == 223) return 3;
    if (ClassRegistry::IsDerivedFrom(id, 2)) return 4;
    return ClassRegistry::IsDerivedFrom(id, 9) ? 0 : 1;
}
void LoadedObjectQueue::RegisterAll() {
    size_t count = 0;
    for (auto& bucket : m_Buckets) {
        ObjectAccess::Register(bucket);
        count += bucket.size();
    }
    std::vector<Object*> linked;
    linked.reserve(count);
    for (int bucket : {2, 3, 4, 5, 7}) linked.insert(linked.end(), m_Buckets[bucket].begin(), m_Buckets[bucket].end());
    ObjectAccess::RepairLinks(linked);
}
void LoadedObjectQueue::AwakeAll(AwakeMode mode) {
    for (auto& bucket : m_Buckets)
        for (Object* object : bucket)
            if (!object->IsDestroyed()) object->AwakeAfterLoad(mode);
}
