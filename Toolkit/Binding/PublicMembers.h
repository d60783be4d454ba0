#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine::Brix {

/// The described field of that name, unless its description marks it as private.
inline const Field* FindPublicField(const Type& type, std::string_view name) {
    const Field* field = type.FindField(name);
    return field && !field->Attribute<Private>() && !field->Attribute<SerializeField>() ? field : nullptr;
}

/// The value of the property if one is given, else of the field; null for what can't be read.
inline Value ReadMember(ScriptObject& object, const Property* property, const Field* field) {
    Value value;
    if (property && property->CanRead()) property->get.Invoke(&object, {}, &value);
    if (!property && field) value = field->Get(&object);
    return value;
}

/// "Shop" for Game.Shop.
inline String GetClassName(const ScriptObject& object) {
    const std::string_view name = object.GetType().name;
    const size_t dot = name.rfind('.');
    return dot == name.npos || dot == 0 ? name : name.substr(dot + 1);
}

} // namespace UlmarEngine::Brix
