#include "Runtime/Objects/Duplicate.h"
#include "Runtime/Objects/LoadedObjectQueue.h"
#include "Runtime/Objects/ObjectAccess.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Transfer/MemoryCache.h"
#include "Runtime/Transfer/Transfer.h"
#include <algorithm>

namespace {
struct RemapTable final : GenerateIDFunctor {
    Vector<std::pair<InstanceID, InstanceID>> copies; // sorted by source
    InstanceID GenerateInstanceID(InstanceID id, uint32_t) override {
        auto found =
            std::lower_bound(copies.begin(), copies.end(), id, [](auto& copy, InstanceID i) { return copy.first < i; });
        return found != copies.end() && found->first == id ? found->second : id;
    }
};
} // namespace

std::vector<Object*> CollectHierarchy(GameObject& root) {
    std::vector<Object*> all;
    for (GameObject* g : ObjectAccess::HierarchyOf(root)) {
        all.push_back(g);
        for (Component* component : ObjectAccess::ComponentsOf(*g)) all.push_back(component);
    }
    return all;
}

GameObject* DuplicateObject(GameObject& source) {
    const std::vector<Object*> sources = CollectHierarchy(source);
    RemapTable table;
    std::vector<Object*> copies;
    Vector<uint8_t, MemLabel::Serialization> bytes;
    for (Object* object : sources) {
        bytes.clear();
        StreamWriteTransfer write(bytes);
        object->TransferBinaryWrite(write);
        Object* copy = ObjectAccess::Construct(object->GetClassID(), ObjectAccess::NextRunTimeID());
        MemoryCache cache(bytes);
        StreamReadTransfer read(cache, 0, bytes.size());
        copy->TransferBinaryRead(read);
        copy->CheckConsistency();
        copies.push_back(copy);
        table.copies.push_back({object->GetInstanceID(), copy->GetInstanceID()});
    }
    std::sort(table.copies.begin(), table.copies.end());
    LoadedObjectQueue queue;
    PointerRemapTransfer remap(table, true);
    for (Object* copy : copies) {
        copy->TransferReferences(remap);
        queue.Add(copy);
    }
    queue.RegisterAll();
    auto* root = static_cast<GameObject*>(copies[0]);
    ObjectAccess::DetachClone(*root, source.GetName());
    queue.AwakeAll(kAwakeCreated);
    return root;
}

void ObjectAccess::DetachClone(GameObject& clone, const char* name) {
    clone.m_Name = std::string(name) + "(Clone)";
    clone.GetTransform()->m_Father = nullptr;
}
