/*
 * Reads and writes a component's public member that is known only by its name. Resolve looks the
 * member up when it is needed, and the result stays cached until Reset. Get, Set and
 * GetPropertyType all go through Resolve, and answer a missing member with an empty value, false
 * or the type of void. Set converts a value to the member's type before Write stores it.
 */
#include "Toolkit/Binding/PropertyReference.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Services/Application.h"
#include "ScriptApi/Services/Debug.h"
#include "Toolkit/Binding/PublicMembers.h"

namespace UlmarEngine::Brix {

void PropertyReference::Describe(Description<PropertyReference>& type) {
    type.Class<ScriptObject>("PropertyReference", Serializable());
    type.Field("mTarget", &PropertyReference::mTarget, SerializeField());
    type.Field("mName", &PropertyReference::mName, SerializeField());
}

// ---- The member

void PropertyReference::Set(Ref<Component> target, String methodName) {
    mTarget = std::move(target);
    mName = std::move(methodName);
    Reset();
}

// Has to follow each change of mTarget or mName, since Resolve uses a cached member without
// comparing it with them.
void PropertyReference::Reset() {
    mField = nullptr;
    mProperty = nullptr;
}

// A component that isn't a ScriptBehaviour has no such switch, so it counts as enabled as long as
// it exists.
bool PropertyReference::isEnabled() const {
    const Ref<ScriptBehaviour> behaviour = mTarget.As<ScriptBehaviour>();
    return mTarget && (!behaviour || behaviour->enabled());
}

bool PropertyReference::Cache() {
    Reset();
    if (!isValid()) return false;
    const std::string name = mName.Utf8();
    // A field and a property may share the name. GetPropertyType then goes by the property, while
    // Write chooses by prefersField.
    mField = FindPublicField(mTarget->GetType(), name);
    mProperty = mTarget->GetType().FindProperty(name);
    return mField || mProperty;
}

// The target is tested even if the member is cached, as it may have gone since. A failed lookup
// isn't remembered, so the next use tries again.
bool PropertyReference::Resolve() { return isValid() && (mField || mProperty || Cache()); }

const Type& PropertyReference::GetPropertyType() {
    if (!Resolve()) return TypeOf<void>();
    return mProperty ? *mProperty->type : *mField->type;
}

// ---- Reading and writing

Value PropertyReference::Get() { return Resolve() ? ReadMember(*mTarget, mProperty, mField) : Value(); }

bool PropertyReference::Set(Value value) {
    if (!Resolve()) return false;
    // Null skips the conversion, and a member that throws on it gives false. If the property can't
    // be written, null goes on below, where a field of the same name may take it.
    if (value == nullptr && (!mProperty || mProperty->CanWrite())) {
        try {
            return Write(nullptr, false);
        } catch (const Exception&) { return false; }
    }
    if (Convert(value)) return Write(std::move(value), true);
    // Null gets no message, since it has no type to name.
    if (value != nullptr && Application::isPlaying())
        Debug::LogError("Unable to convert " + String(value.GetType()->name) + " to " + GetPropertyType().name +
                            " for " + ToString() + ".",
                        mTarget);
    return false;
}

// Resolve must have succeeded before: without a field, mProperty is used unchecked.
bool PropertyReference::Write(Value value, bool prefersField) {
    if (mField && (prefersField || !mProperty)) {
        mField->Set(&*mTarget, std::move(value));
        return true;
    }
    return mProperty->CanWrite() && mProperty->set.Invoke(&*mTarget, {&value, 1});
}

// ---- Conversion

template <class Number> static bool ParseInto(Value& value) {
    Number number = 0;
    // The value is replaced only after a successful parse, so the error message in Set can still
    // name its original type.
    if (!value.Is<String>() || !TryParse(value.Get<String>(), number)) return false;
    value = number;
    return true;
}

bool PropertyReference::Convert(Value& value, const Type& from, const Type& to) {
    if (to.IsAssignableFrom(from)) return true;
    if (&to == &TypeOf<String>()) {
        value = value == nullptr ? "null" : value.ToString();
        return true;
    }
    // ParseInto accepts only strings, so any other value that gets here is refused.
    if (&to == &TypeOf<float>()) return ParseInto<float>(value);
    if (&to != &TypeOf<int32_t>()) return false;
    if (!value.Is<float>()) return ParseInto<int32_t>(value);
    // Rounds instead of cutting off: 2.7 becomes 3.
    value = Mathf::RoundToInt(value.Get<float>());
    return true;
}

bool PropertyReference::Convert(Value& value) {
    if (!mTarget) return false;
    const Type& to = GetPropertyType();
    if (const Type* from = value.GetType()) return Convert(value, *from, to);
    // Null has no type to convert from, so the kind of the member's type decides alone.
    return to.kind == TypeKind::Class || to.kind == TypeKind::String || to.kind == TypeKind::Object;
}

bool PropertyReference::Convert(const Type& from, const Type& to) {
    Value none;
    return Convert(none, from, to);
}

// Works on a copy, so the caller's value stays as it is. The content counts: for an int, "12"
// passes and "abc" doesn't. Null is treated as being of the wanted type.
bool PropertyReference::Convert(Value value, const Type& to) {
    const Type* from = value.GetType();
    return Convert(value, from ? *from : to, to);
}

// ---- As an object

bool PropertyReference::Equals(const ScriptObject* object) const {
    if (!object) return !isValid();
    const auto* other = dynamic_cast<const PropertyReference*>(object);
    return other && mTarget == other->mTarget && mName == other->mName;
}

int32_t PropertyReference::GetHashCode() const {
    // One hash for all, since what Equals compares may change.
    static const int32_t s_Hash = String("PropertyBinding").GetHashCode();
    return s_Hash;
}

String PropertyReference::ToString(const Ref<Component>& comp, const String& property) {
    if (!comp) return nullptr;
    return GetClassName(*comp) + "." + (String::IsNullOrEmpty(property) ? "[property]" : property);
}

} // namespace UlmarEngine::Brix
