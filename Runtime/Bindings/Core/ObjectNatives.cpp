#include "Runtime/Bindings/Core/BindCore.h"
#include "Runtime/Bindings/Core/IsAssignable.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/Loading/Duplicate.h"
#include "Runtime/Objects/Loading/KeptObjects.h"
#include "Runtime/Objects/Managers/TagManager.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Scripting/ScriptingManager.h"
#include "ScriptApi/Object/ScriptableObject.h"
#include <algorithm>

namespace {
using Script::Ref;
using Script::String;
using Script::Type;
using ScriptObject = UlmarEngine::Object; // the script half of any object

String ToString(const ScriptObject* self) {
    auto* object = static_cast<Object*>(self->m_CachedPtr);
    if (!object) return "null";
    auto* behaviour = DynamicCast<ScriptBehaviour>(object);
    String type =
        behaviour ? String(behaviour->ScriptClassNameOrEmpty()) : "UlmarEngine." + String(object->GetClassName());
    return object->GetName() + (" (" + type + ")");
}

// ---- copies and ends

Ref<ScriptObject> Clone(const ScriptObject* self) { return Wrap<ScriptObject>(DuplicateObject(Unwrap<Object>(self))); }
Ref<ScriptObject> CloneAtPose(const ScriptObject* self, const UlmarEngine::Vector3& position,
                              const UlmarEngine::Quaternion& rotation) {
    return Wrap<ScriptObject>(DuplicateObjectAtPose(Unwrap<Object>(self), ToEngine(position), ToEngine(rotation)));
}

void Destroy(const Ref<ScriptObject>& target, float delay) {
    auto* object = Unwrap<Object>(target);
    if (!object) return;
    delay <= 0 ? DisableAndScheduleDestroy(*object) : ScheduleObjectDestroy(*object, delay);
}
void DestroyImmediate(const Ref<ScriptObject>& target) { DestroyObjectChecked(Unwrap<Object>(target)); }
void DontDestroyOnLoad(const Ref<ScriptObject>& target) {
    if (auto* object = Unwrap<Object>(target)) MarkDontDestroyOnLoad(*object);
}

// ---- searches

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

template <class F> Script::Array<Ref<ScriptObject>> FindObjects(const Type* type, F isWanted) {
    Script::Array<Ref<ScriptObject>> found;
    if (!type) {
        ReportError("FindAllObjectsOfType: Invalid Type");
        return found;
    }
    const ClassID id = GetEngineClassIDOfScriptClass(*type);
    if (id < 0) {
        ReportError("FindAllObjectsOfType: The type has to be derived from UlmarEngine.Object. Type is %s.",
                    type->name.c_str());
        return found;
    }
    if (FindEngineClassIDOfScriptClass(*type) < 0) return found;
    auto isOfType = [&](Object& object) {
        if (id != ScriptBehaviour::kClassID) return true;
        const Type* script = static_cast<ScriptBehaviour&>(object).GetScriptClass();
        return script && IsAssignable(*type, *script);
    };
    ObjectsByID byID; // filtered before sorting: often few of all scripts match
    for (Object* object : FindObjectsOfClass(id))
        if (isOfType(*object) && isWanted(*object)) byID.emplace_back(object->GetInstanceID(), object);
    Sort(byID);
    for (const auto& [instanceID, object] : byID)
        if (auto* half = GetManagedWrapperForObject(object)) found.Add(half);
    return found;
}
Script::Array<Ref<ScriptObject>> FindObjectsOfType(const Type* type) { return FindObjects(type, IsInActiveScene); }
Script::Array<Ref<ScriptObject>> FindObjectsOfTypeAll(const Type* type) {
    return FindObjects(type, [](Object&) { return true; });
}

// ---- script data objects

Ref<UlmarEngine::ScriptableObject> CreateInstanceFromType(const Type* type) {
    if (!type) return nullptr;
    const char* problem =
        !ScriptClassCache::Of(*type).isDataObject
            ? "Instance of %s couldn't be created. The the script class needs to derive from ScriptableObject."
        : !type->create ? "Instance of %s couldn't be created. All script needs to successfully compile first!"
                        : nullptr;
    if (problem) {
        ReportFormatted(__FILE__, __LINE__, kReportError, 0, problem, type->name.c_str());
        return nullptr;
    }
    auto* behaviour = CreateObjectAsleep<ScriptBehaviour>();
    behaviour->SetScript(GetScriptingManager().GetScriptAssetOfClass(*type));
    behaviour->AwakeAfterLoad(kAwakeCreated);
    return Wrap<UlmarEngine::ScriptableObject>(behaviour);
}
Ref<UlmarEngine::ScriptableObject> CreateInstance(const String& className) {
    const std::string name = className.Utf8();
    const Type* type = Type::Find(name);
    if (!type) type = GetScriptingManager().FindScriptClass(name);
    if (type) return CreateInstanceFromType(type);
    ReportError("Instance of %s couldn't be created because there is no script with that name.", name.c_str());
    return nullptr;
}
void CreateScriptableObject(UlmarEngine::ScriptableObject* self) {
    if (self->GetInstanceID()) return;
    const std::string& name = self->GetType().name;
    ReportWarning("%s must be instantiated using the ScriptableObject.CreateInstance method instead of new %s.",
                  name.c_str(), name.substr(name.rfind('.') + 1).c_str());
    auto* behaviour = CreateObjectAsleep<ScriptBehaviour>();
    behaviour->TakeScriptHalf(*self);
    behaviour->AwakeAfterLoad(kAwakeCreated);
}
} // namespace

void BindObjectNatives(Script::NativeBinder& binder) {
    binder.Bind(
        "UlmarEngine.Object::get_name",
        +[](const ScriptObject* self) -> String { return Unwrap<Object>(self).GetName(); });
    binder.Bind(
        "UlmarEngine.Object::set_name",
        +[](ScriptObject* self, const String& name) { Unwrap<Object>(self).SetName(name.Utf8().c_str()); });
    binder.Bind(
        "UlmarEngine.Object::get_hideFlags",
        +[](const ScriptObject* self) { return int32_t(Unwrap<Object>(self).GetHideFlags()); });
    binder.Bind(
        "UlmarEngine.Object::set_hideFlags",
        +[](ScriptObject* self, int32_t flags) { Unwrap<Object>(self).SetHideFlags(unsigned(flags)); });
    binder.Bind("UlmarEngine.Object::ToString", ToString);
    binder.Bind("UlmarEngine.Object::Internal_CloneSingle", Clone);
    binder.Bind("UlmarEngine.Object::INTERNAL_CALL_Internal_InstantiateSingle", CloneAtPose);
    binder.Bind("UlmarEngine.Object::Destroy", Destroy);
    binder.Bind("UlmarEngine.Object::DestroyImmediate", DestroyImmediate);
    binder.Bind("UlmarEngine.Object::DontDestroyOnLoad", DontDestroyOnLoad);
    binder.Bind("UlmarEngine.Object::FindObjectsOfType", FindObjectsOfType);
    binder.Bind("UlmarEngine.Resources::FindObjectsOfTypeAll", FindObjectsOfTypeAll);
    binder.Bind("UlmarEngine.ScriptableObject::Internal_CreateScriptableObject", CreateScriptableObject);
    binder.Bind("UlmarEngine.ScriptableObject::CreateInstance", CreateInstance);
    binder.Bind("UlmarEngine.ScriptableObject::CreateInstanceFromType", CreateInstanceFromType);
    binder.Bind(
        "UlmarEngine.LayerMask::LayerToName",
        +[](int32_t layer) -> String { return GetTagManager().NameOfLayer(layer).c_str(); });
    binder.Bind(
        "UlmarEngine.LayerMask::NameToLayer",
        +[](const String& name) -> int32_t { return GetTagManager().LayerFromName(name.Utf8()); });
}
