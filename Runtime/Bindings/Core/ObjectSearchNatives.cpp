#include "Runtime/Bindings/Core/BindCore.h"
#include "Runtime/Bindings/Core/IsAssignable.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include <algorithm>

namespace Api = UlmarEngine;

namespace {
using Script::Type;
using FoundObjects = Script::Array<Script::Ref<Api::Object>>;

bool IsInActiveScene(Object& object) {
    if (object.IsPersistent() || object.GetHideFlags() & kDontSave) return false;
    if (auto* gameObject = DynamicCast<GameObject>(&object)) return gameObject->IsActiveInHierarchy();
    if (auto* component = DynamicCast<Component>(&object)) return component->IsActive() || !component->GetGameObject();
    return true;
}

using ObjectsByID = TempVector<std::pair<InstanceID, Object*>>;

/// A natural merge sort: searches yield objects in a few long runs that are in order already.
void Sort(ObjectsByID& objects) {
    TempVector<size_t> runs{0}; // the start of each run, then the end of the last
    for (size_t i = 1; i < objects.size(); ++i)
        if (objects[i] < objects[i - 1]) runs.push_back(i);
    runs.push_back(objects.size());
    ObjectsByID merged(runs.size() > 2 ? objects.size() : 0);
    while (runs.size() > 2) {
        size_t count = 0;
        // Merges each run with the next one. A last run without a partner is copied.
        for (size_t i = 0; i + 1 < runs.size(); i += 2) {
            const size_t start = runs[i], middle = runs[i + 1], end = runs[std::min(i + 2, runs.size() - 1)];
            const auto from = objects.begin();
            std::merge(from + start, from + middle, from + middle, from + end, merged.begin() + start);
            runs[++count] = end;
        }
        runs.resize(count + 1);
        objects.swap(merged);
    }
}

/// The engine class whose objects are searched. Returns -1 if the engine lacks it, or, after a report, if no object can
/// be of the type.
ClassID GetSearchedClass(const Type* type) {
    if (!type)
        ReportError("FindAllObjectsOfType: Invalid Type");
    else if (GetEngineClassIDOfScriptClass(*type) < 0)
        ReportError("FindAllObjectsOfType: The type has to be derived from UlmarEngine.Object. Type is %s.",
                    type->name.c_str());
    else
        return FindEngineClassIDOfScriptClass(*type);
    return -1;
}

/// Tells apart the scripts, which all have one engine class.
bool IsScriptOfType(Object& object, const Type& type) {
    const Type* script = static_cast<ScriptBehaviour&>(object).GetScriptClass();
    return script && IsAssignable(type, *script);
}

template <class F> FoundObjects FindObjects(const Type* type, F isWanted) {
    const ClassID id = GetSearchedClass(type);
    if (id < 0) return {};
    const bool areScripts = id == ScriptBehaviour::kClassID;
    ObjectsByID byID; // filtered before sorting: often few of all scripts match
    for (Object* object : FindObjectsOfClass(id))
        if ((!areScripts || IsScriptOfType(*object, *type)) && isWanted(*object))
            byID.emplace_back(object->GetInstanceID(), object);
    Sort(byID);
    FoundObjects found;
    for (const auto& [instanceID, object] : byID)
        if (auto* half = GetManagedWrapperForObject(object)) found.Add(half);
    return found;
}
FoundObjects FindObjectsOfType(const Type* type) { return FindObjects(type, IsInActiveScene); }
FoundObjects FindObjectsOfTypeAll(const Type* type) {
    return FindObjects(type, [](Object&) { return true; });
}
} // namespace

void BindObjectSearchNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.Object::FindObjectsOfType", FindObjectsOfType);
    binder.Bind("UlmarEngine.Resources::FindObjectsOfTypeAll", FindObjectsOfTypeAll);
}
