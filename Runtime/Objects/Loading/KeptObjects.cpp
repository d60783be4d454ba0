#include "Runtime/Objects/Loading/KeptObjects.h"
#include "Runtime/Objects/GameObjectOf.h"
#include "Runtime/Objects/ObjectAccess.h"
#include "Runtime/Objects/Transform.h"
#include <algorithm>

static std::vector<InstanceID> s_Kept;

void MarkDontDestroyOnLoad(Object& object) {
    if (std::find(s_Kept.begin(), s_Kept.end(), object.GetInstanceID()) == s_Kept.end())
        s_Kept.push_back(object.GetInstanceID());
}

std::vector<Object*> CollectKeptObjects() {
    std::erase_if(s_Kept, [](InstanceID id) { return !InstanceIDMap::Find(id); });
    std::vector<Object*> all;
    for (InstanceID id : s_Kept) {
        Object* object = InstanceIDMap::Find(id);
        GameObject* root = RootGameObjectOf(object);
        if (object->IsMarked() || (root && root->IsMarked())) continue; // collected already
        const size_t first = all.size();
        if (root)
            for (Object* each : ObjectAccess::ObjectsOf(*root)) all.push_back(each);
        else
            all.push_back(object);
        for (size_t i = first; i < all.size(); ++i) all[i]->SetMarked(true);
    }
    for (Object* object : all) object->SetMarked(false);
    return all;
}

void ForgetKeptObjects() { s_Kept.clear(); }
