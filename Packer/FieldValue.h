#pragma once
#include "ScriptApi/Math/Bounds.h"
#include "ScriptApi/Math/Color.h"
#include "ScriptApi/Math/Quaternion.h"
#include "ScriptApi/Math/Rect.h"
#include "ScriptApi/Math/Vector2.h"
#include "ScriptApi/Math/Vector4.h"
#include <string>
#include <variant>
#include <vector>

/// Any object while a game is packed, whether scripts know its class or not. Made from a script's reference or from a
/// pointer to an engine object.
struct PackedObject {
    PackedObject() = default;
    template <class Handle>
        requires requires(const Handle& handle) { handle->GetInstanceID(); }
    PackedObject(const Handle& handle) : instanceID(handle == nullptr ? 0 : handle->GetInstanceID()) {}

    int32_t instanceID = 0;
};

template <class T>
concept StoredNumber = std::is_arithmetic_v<T> || std::is_enum_v<T>;
template <class T>
concept PackedHandle = std::is_convertible_v<T, PackedObject>;

/// What a level's author gives a stored field. A number fits any number, flag or enumeration; a list in braces fits an
/// array, or a structure's fields in their stored order.
struct FieldValue {
    using List = std::vector<FieldValue>;
    std::variant<double, std::string, PackedObject, List> value = List();

    FieldValue() = default; // an empty array
    template <StoredNumber Number> FieldValue(Number number) : value(double(number)) {}
    template <PackedHandle Handle> FieldValue(const Handle& object) : value(PackedObject(object)) {}
    FieldValue(std::nullptr_t) : value(PackedObject()) {}
    FieldValue(const char* text) : value(std::string(text)) {}
    FieldValue(std::string text) : value(std::move(text)) {}
    FieldValue(std::initializer_list<FieldValue> list) : value(List(list)) {}
    template <class T> FieldValue(const std::vector<T>& list) : value(List(list.begin(), list.end())) {}

    FieldValue(const UlmarEngine::Vector2& v) : FieldValue{v.x, v.y} {}
    FieldValue(const UlmarEngine::Vector3& v) : FieldValue{v.x, v.y, v.z} {}
    FieldValue(const UlmarEngine::Vector4& v) : FieldValue{v.x, v.y, v.z, v.w} {}
    FieldValue(const UlmarEngine::Quaternion& q) : FieldValue{q.x, q.y, q.z, q.w} {}
    FieldValue(const UlmarEngine::Color& c) : FieldValue{c.r, c.g, c.b, c.a} {}
    FieldValue(const UlmarEngine::Rect& r) : FieldValue{r.x, r.y, r.width, r.height} {}
    FieldValue(const UlmarEngine::Bounds& b) : FieldValue{b.center, b.extents} {}
};
