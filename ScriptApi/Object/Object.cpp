/*
 * Lets scripts reach what the engine holds of an object: names, flags, copies and destruction go
 * straight to the natives declared at the top. Decided on this side are equality, the refusal of a
 * null source for a copy, and the state of an object that a script makes with no engine object
 * behind it.
 */
#include "ScriptApi/Object/Object.h"

namespace UlmarEngine {
namespace {
Native<String(const Object*)> getName{"UlmarEngine.Object::get_name"};
Native<void(Object*, const String&)> setName{"UlmarEngine.Object::set_name"};
Native<int32_t(const Object*)> getHideFlags{"UlmarEngine.Object::get_hideFlags"};
Native<void(Object*, int32_t)> setHideFlags{"UlmarEngine.Object::set_hideFlags"};
Native<String(const Object*)> toString{"UlmarEngine.Object::ToString"};
Native<Ref<Object>(const Object*)> cloneSingle{"UlmarEngine.Object::Internal_CloneSingle"};
Native<Ref<Object>(const Object*, const Vector3&, const Quaternion&)> instantiateSingle{
    "UlmarEngine.Object::INTERNAL_CALL_Internal_InstantiateSingle"};
Native<void(const Ref<Object>&, float)> destroy{"UlmarEngine.Object::Destroy"};
Native<void(const Ref<Object>&)> destroyImmediate{"UlmarEngine.Object::DestroyImmediate"};
Native<void(const Ref<Object>&)> dontDestroyOnLoad{"UlmarEngine.Object::DontDestroyOnLoad"};
Native<Array<Ref<Object>>(const Type*)> findObjectsOfType{"UlmarEngine.Object::FindObjectsOfType"};
} // namespace

void Object::Describe(Description<Object>& type) {
    type.Class<ScriptObject>("UlmarEngine.Object");
    type.Property("name", &Object::name, &Object::SetName);
    type.Property("hideFlags", &Object::hideFlags, &Object::SetHideFlags);
}

// An object equals itself even when destroyed, as the pointers are compared first. A destroyed
// object also equals null, since a null pointer stays null through the cast.
bool Object::Equals(const ScriptObject* other) const {
    if (this == other) return true;
    // Only destroyed objects equal others. Searches in long lists rely on the quick answer for living ones.
    return !Ref<Object>(const_cast<Object*>(this)) && !AnyRef(dynamic_cast<const Object*>(other));
}
String Object::ToString() const { return toString(this); }
String Object::name() const { return getName(this); }
void Object::SetName(const String& name) { setName(this, name); }
// The flags cross to the engine as a plain number: HideAndDontSave travels as 1 | 4 | 8 = 13.
HideFlags Object::hideFlags() const { return HideFlags(getHideFlags(this)); }
void Object::SetHideFlags(HideFlags flags) { setHideFlags(this, int32_t(flags)); }

Ref<Object> Object::InstantiateObject(const Ref<Object>& source) {
    // Null is refused before the engine is called, so that the caller learns which argument was
    // wrong.
    if (!source.Record()) throw ArgumentException("The object to instantiate is null.");
    return cloneSingle(source.operator->());
}
Ref<Object> Object::InstantiateObject(const Ref<Object>& source, const Vector3& position, const Quaternion& rotation) {
    if (!source.Record()) throw ArgumentException("The object to instantiate at a position is null.");
    return instantiateSingle(source.operator->(), position, rotation);
}
void Object::Destroy(const Ref<Object>& object, float delay) { destroy(object, delay); }
void Object::DestroyImmediate(const Ref<Object>& object, bool) { destroyImmediate(object); }
void Object::DontDestroyOnLoad(const Ref<Object>& target) { dontDestroyOnLoad(target); }
Array<Ref<Object>> Object::FindObjectsOfType(const Type* type) { return findObjectsOfType(type); }
Ref<Object> Object::FindObjectOfType(const Type* type) {
    // The whole search runs although one object is wanted, so this costs as much as
    // FindObjectsOfType.
    auto found = FindObjectsOfType(type);
    return found.empty() ? nullptr : found[0];
}

// An instance ID of 0 means that no engine object was made. Clearing alive then makes the object
// equal null from the start.
void Object::MadeByScript() {
    if (GetInstanceID()) return; // the constructor has created the engine object
    Record().counted = true;
    Record().alive = false;
}

} // namespace UlmarEngine
