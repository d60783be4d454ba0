#include "Runtime/Objects/KeptObjects.h"
#include "Runtime/Objects/Component.h"
#include "Runtime/Objects/ObjectAccess.h"
#include <algorithm>

static std::vector<InstanceID> s_Kept;

void MarkDontDestroyOnLoad(Object& object) {
    if (std::find(s_Kept.begin(), s_Kept.end(), object.GetInstanceID()) == s_Kept.end())
        s_Kept.push_back(object.GetInstanceID());
}

std::vector<Object*> CollectKeptObjects() {
    std::erase_if(s_Kept, [](InstanceID id) { return !InstanceIDMap::Find(id); });
    std::vector<Object*> all;
    auto add = [&](Object* object) {
        if (object->IsMarked()) return;
        object->SetMarked(true);
        all.push_back(object);
    };
    for (InstanceID id : s_Kept) {
        Object* object = InstanceIDMap::Find(id);
        auto* component = DynamicCast<Component>(object);
        auto* gameObject = component ? component->GetGameObject() : DynamicCast<GameObject>(object);
        if (!gameObject)
            add(object);
        else if (!gameObject->IsMarked())
            for (Object* each : ObjectAccess::ObjectsOf(*gameObject)) add(each);
    }
    for (Object* object : all) object->SetMarked(false);
    return all;
}

void ForgetKeptObjects() { s_Kept.clear(); }
