#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine::Brix {

/// Returns null if there is no such field, or if its description marks it as private.
inline const Field* FindPublicField(const Type& type, std::string_view name) {
    const Field* field = type.FindField(name);
    return field && !field->Attribute<Private>() && !field->Attribute<SerializeField>() ? field : nullptr;
}

/// Reads the property or, if that is null, the field. Returns null if it can't be read.
inline Value ReadMember(ScriptObject& object, const Property* property, const Field* field) {
    Value value;
    if (property && property->CanRead()) property->get.Invoke(&object, {}, &value);
    if (!property && field) value = field->Get(&object);
    return value;
}

/// Returns the name without its namespace: "Shop" for Game.Shop.
inline String GetClassName(const ScriptObject& object) {
    const std::string_view name = object.GetType().name;
    const size_t dot = name.rfind('.');
    return dot == name.npos || dot == 0 ? name : name.substr(dot + 1);
}

} // namespace UlmarEngine::Brix
