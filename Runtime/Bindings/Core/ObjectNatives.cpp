#include "Runtime/Bindings/Core/BindCore.h"
#include "Runtime/Objects/Loading/Duplicate.h"
#include "Runtime/Objects/Loading/KeptObjects.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Scripting/ScriptHalf.h"

namespace Api = UlmarEngine;

namespace {
using Script::Ref;
using Script::String;

String ToString(const Api::Object* self) {
    auto* object = static_cast<Object*>(self->m_CachedPtr);
    if (!object) return "null";
    auto* behaviour = DynamicCast<ScriptBehaviour>(object);
    String type =
        behaviour ? String(behaviour->ScriptClassNameOrEmpty()) : "UlmarEngine." + String(object->GetClassName());
    return object->GetName() + (" (" + type + ")");
}

// ---- copies and ends

Ref<Api::Object> Clone(const Api::Object* self) { return Wrap<Api::Object>(DuplicateObject(Unwrap<Object>(self))); }
Ref<Api::Object> CloneAtPose(const Api::Object* self, const Api::Vector3& position, const Api::Quaternion& rotation) {
    return Wrap<Api::Object>(DuplicateObjectAtPose(Unwrap<Object>(self), ToEngine(position), ToEngine(rotation)));
}

void Destroy(const Ref<Api::Object>& target, float delay) {
    auto* object = Unwrap<Object>(target);
    if (!object) return;
    delay <= 0 ? DisableAndScheduleDestroy(*object) : ScheduleObjectDestroy(*object, delay);
}
void DestroyImmediate(const Ref<Api::Object>& target) { DestroyObjectChecked(Unwrap<Object>(target)); }
void DontDestroyOnLoad(const Ref<Api::Object>& target) {
    if (auto* object = Unwrap<Object>(target)) MarkDontDestroyOnLoad(*object);
}
} // namespace

void BindObjectNatives(Script::NativeBinder& binder) {
    binder.Bind(
        "UlmarEngine.Object::get_name",
        +[](const Api::Object* self) -> String { return Unwrap<Object>(self).GetName(); });
    binder.Bind(
        "UlmarEngine.Object::set_name",
        +[](Api::Object* self, const String& name) { Unwrap<Object>(self).SetName(name.Utf8().c_str()); });
    binder.Bind(
        "UlmarEngine.Object::get_hideFlags",
        +[](const Api::Object* self) { return int32_t(Unwrap<Object>(self).GetHideFlags()); });
    binder.Bind(
        "UlmarEngine.Object::set_hideFlags",
        +[](Api::Object* self, int32_t flags) { Unwrap<Object>(self).SetHideFlags(unsigned(flags)); });
    binder.Bind("UlmarEngine.Object::ToString", ToString);
    binder.Bind("UlmarEngine.Object::Internal_CloneSingle", Clone);
    binder.Bind("UlmarEngine.Object::INTERNAL_CALL_Internal_InstantiateSingle", CloneAtPose);
    binder.Bind("UlmarEngine.Object::Destroy", Destroy);
    binder.Bind("UlmarEngine.Object::DestroyImmediate", DestroyImmediate);
    binder.Bind("UlmarEngine.Object::DontDestroyOnLoad", DontDestroyOnLoad);
}
