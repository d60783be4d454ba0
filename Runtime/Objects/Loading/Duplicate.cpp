#include "Runtime/Objects/Loading/Duplicate.h"
#include "Runtime/Objects/GameObjectOf.h"
#include "Runtime/Objects/Loading/LoadedObjectQueue.h"
#include "Runtime/Objects/ObjectAccess.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Transfer/ObjectBytes.h"
#include "Runtime/Transfer/Transfer.h"
#include <algorithm>

InstanceID RemapTable::Find(InstanceID source) const {
    if (copies.empty() || source < copies.front().first || source > copies.back().first) return source;
    const size_t guess = size_t(source - copies.front().first) / 2; // right for consecutive IDs, which are 2 apart
    if (guess < copies.size() && copies[guess].first == source) return copies[guess].second;
    auto found = std::lower_bound(copies.begin(), copies.end(), source,
                                  [](auto& copy, InstanceID id) { return copy.first < id; });
    return found != copies.end() && found->first == source ? found->second : source;
}

namespace {
struct RemapToCopies final : GenerateIDFunctor {
    explicit RemapToCopies(const RemapTable& t) : table(t) {}
    InstanceID GenerateInstanceID(InstanceID id, uint32_t) override { return table.Find(id); }
    const RemapTable& table;
};

Object* CopyFields(Object& source, SerializedBytes& bytes) {
    WriteObjectToVector(source, bytes);
    Object* copy = ClassRegistry::CreateObject(source.GetClassID(), ObjectAccess::NextRunTimeID());
    ReadObjectFromVector(*copy, bytes);
    copy->CheckConsistency();
    return copy;
}
} // namespace

Object* DuplicateObjectCore(Object& source, RemapTable& table) {
    GameObject* sourceRoot = GameObjectOf(&source);
    TempVector<Object*> sources{&source}, copies;
    if (sourceRoot) sources = ObjectAccess::ObjectsOf(*sourceRoot);
    SerializedBytes bytes;
    for (Object* each : sources) {
        copies.push_back(CopyFields(*each, bytes));
        table.copies.push_back({each->GetInstanceID(), copies.back()->GetInstanceID()});
    }
    std::sort(table.copies.begin(), table.copies.end());
    RemapToCopies functor(table);
    PointerRemapTransfer remap(functor, true);
    for (Object* copy : copies) copy->TransferReferences(remap);
    ObjectAccess::Register(copies);
    if (sourceRoot) ObjectAccess::RepairLinks(copies); // also detaches the root from the source's parent
    copies[0]->SetName((std::string(sources[0]->GetName()) + "(Clone)").c_str());
    return InstanceIDMap::Find(table.Find(source.GetInstanceID()));
}

void AwakeClones(const RemapTable& table) {
    LoadedObjectQueue queue;
    for (auto copy = table.copies.rbegin(); copy != table.copies.rend(); ++copy) // run-time IDs count down
        if (Object* object = InstanceIDMap::Find(copy->second)) queue.Add(object);
    queue.AwakeAll(kAwakeCreated);
}

Object* DuplicateObject(Object& source) {
    RemapTable table;
    Object* copy = DuplicateObjectCore(source, table);
    AwakeClones(table);
    return copy;
}

Object* DuplicateObjectAtPose(Object& source, const Vector3f& position, const Quaternionf& rotation) {
    RemapTable table;
    Object* copy = DuplicateObjectCore(source, table);
    if (GameObject* root = GameObjectOf(copy)) root->GetTransform()->SetWorldPositionAndRotation(position, rotation);
    AwakeClones(table);
    return copy;
}
