#include <cmath>
#include <cstring>
#include <limits>

#include "ScriptCore/Exception.h"
#include "ScriptCore/Number.h"
#include "ScriptCore/Type.h"

namespace Script {

// Precedes the memory of a value that isn't stored in place, and counts the values that share it.
struct alignas(16) SharedCount {
    std::atomic<int32_t> values;
};
void* Value::Allocate(size_t size, size_t alignment) {
    if (alignment > alignof(SharedCount))
        throw NotSupportedException("A value can't be aligned to more than 16 bytes.");
    return new (::operator new(sizeof(SharedCount) + size)) SharedCount{1} + 1;
}
static SharedCount& CountOf(void* outside) { return static_cast<SharedCount*>(outside)[-1]; }

Value::Value(String text) {
    if (text == nullptr) return;
    m_Type = &TypeOf<String>();
    new (m_Inside) String(std::move(text));
}
Value::Value(AnyRef object) {
    if (!object.Record()) return;
    m_Type = &TypeOf<AnyRef>();
    new (m_Inside) AnyRef(std::move(object));
}
Value::Value(const Value& other) : m_Type(other.m_Type) {
    if (!m_Type) return;
    switch (m_Type->held) {
    case Type::HeldInside: std::memcpy(m_Inside, other.m_Inside, kInside); break;
    case Type::HeldText: new (m_Inside) String(*reinterpret_cast<const String*>(other.m_Inside)); break;
    case Type::HeldReference: new (m_Inside) AnyRef(*reinterpret_cast<const AnyRef*>(other.m_Inside)); break;
    case Type::HeldOutside:
        m_Outside = other.m_Outside;
        ++CountOf(m_Outside).values;
        break;
    }
}
void Value::Swap(Value& other) noexcept { // every type that is stored in place can be moved bytewise
    char bytes[sizeof(Value)];
    std::memcpy(bytes, static_cast<void*>(this), sizeof(Value));
    std::memcpy(static_cast<void*>(this), static_cast<void*>(&other), sizeof(Value));
    std::memcpy(static_cast<void*>(&other), bytes, sizeof(Value));
}
void Value::Clear() {
    const Type& type = *std::exchange(m_Type, nullptr);
    if (type.held == Type::HeldText)
        reinterpret_cast<String*>(m_Inside)->~String();
    else if (type.held == Type::HeldReference)
        reinterpret_cast<AnyRef*>(m_Inside)->~AnyRef();
    else if (type.held == Type::HeldOutside && --CountOf(m_Outside).values == 0) {
        if (type.storage->destroy) type.storage->destroy(m_Outside);
        ::operator delete(&CountOf(m_Outside));
    }
}
const void* Value::Data() const {
    if (!m_Type) return nullptr;
    return m_Type->held == Type::HeldOutside ? m_Outside : m_Inside;
}
void Value::ThrowIsNo(const Type& type) const {
    const Type* own = GetType();
    throw InvalidCastException((own ? own->name : "null") + " is no " + type.name + ".");
}
const Type* Value::GetType() const {
    if (!m_Type || m_Type->held != Type::HeldReference) return m_Type;
    auto* object = Get<AnyRef>().Record()->object;
    return object ? &object->GetType() : &TypeOf<ScriptObject>();
}

// --- variables of any type
static void Assign(const Storage& storage, void* variable, const void* value) {
    if (storage.assign)
        storage.assign(variable, value);
    else
        std::memcpy(variable, value, storage.size);
}
Value Type::GetValue(const void* variable) const {
    if (held == HeldReference) return variable ? Value(*static_cast<const AnyRef*>(variable)) : Value();
    if (held == HeldText) return variable ? Value(*static_cast<const Script::String*>(variable)) : Value();
    if (kind == TypeKind::Object) return variable ? *static_cast<const Value*>(variable) : Value();
    if (kind == TypeKind::Class) return AnyRef(static_cast<const ScriptObject*>(variable)); // a member object
    if (!storage || !storage->size) return {};
    Value made;
    void* to = held == HeldInside ? made.m_Inside : made.m_Outside = Value::Allocate(storage->size, 1);
    if (storage->create)
        storage->create(to);
    else
        std::memset(to, 0, storage->size);
    made.m_Type = this;
    if (variable) Assign(*storage, to, variable);
    return made;
}
void Type::SetValue(void* variable, const Value& value) const {
    if (kind == TypeKind::Object) {
        *static_cast<Value*>(variable) = value;
    } else if (held == HeldReference) {
        *static_cast<AnyRef*>(variable) = value == nullptr ? AnyRef() : value.Get<AnyRef>();
    } else if (held == HeldText) {
        *static_cast<Script::String*>(variable) = value == nullptr ? Script::String() : value.Get<Script::String>();
    } else if (value == nullptr) {
        SetValue(variable, GetValue(nullptr));
    } else if (value.m_Type == this) {
        Assign(*storage, variable, value.Data());
    } else {
        value.ThrowIsNo(*this);
    }
}
Value Field::Get(const void* object) const { return type->GetValue(static_cast<const char*>(object) + offset); }
void Field::Set(void* object, Value value) const {
    if (!value.ConvertTo(*type)) value.ThrowIsNo(*type);
    type->SetValue(static_cast<char*>(object) + offset, value);
}

// --- conversions
/// Calls visit with a zero of the C++ type that the kind stands for; does nothing for other kinds.
template <class F> static void WithNumber(TypeKind kind, F visit) {
    switch (kind) {
    case TypeKind::Char: return visit(char16_t());
    case TypeKind::SByte: return visit(int8_t());
    case TypeKind::Byte: return visit(uint8_t());
    case TypeKind::Int16: return visit(int16_t());
    case TypeKind::UInt16: return visit(uint16_t());
    case TypeKind::Int32: return visit(int32_t());
    case TypeKind::UInt32: return visit(uint32_t());
    case TypeKind::Int64: return visit(int64_t());
    case TypeKind::UInt64: return visit(uint64_t());
    case TypeKind::Single: return visit(float());
    case TypeKind::Double: return visit(double());
    default: return;
    }
}
bool Value::ConvertTo(const Type& to, bool anyNumber) {
    if (m_Type == &to || to.kind == TypeKind::Object) return true;
    if (!m_Type) {
        *this = to.GetValue(nullptr);
        return to.kind != TypeKind::Void;
    }
    if (m_Type->held == Type::HeldReference)
        return to.held == Type::HeldReference && (!Get<AnyRef>().Record()->object || to.IsAssignableFrom(*GetType()));
    bool isMessageNumber = to.kind == TypeKind::Int32 || to.kind == TypeKind::Single || to.kind == TypeKind::Double;
    if (!to.IsPrimitive() || !(to.Takes(*m_Type) || (anyNumber && isMessageNumber))) return false;
    bool isNumber = false;
    WithNumber(m_Type->kind, [&](auto from) {
        std::memcpy(&from, m_Inside, sizeof(from));
        WithNumber(to.kind, [&](auto number) {
            number = Saturated<decltype(number)>(from);
            std::memcpy(m_Inside, &number, sizeof(number));
            m_Type = &to;
            isNumber = true;
        });
    });
    return isNumber;
}

// --- what every value can do
bool Value::Equals(const Value& other) const {
    if (m_Type != other.m_Type || !m_Type) return m_Type == other.m_Type;
    const void *a = Data(), *b = other.Data();
    if (m_Type->held == Type::HeldReference) return AreEqual(Get<AnyRef>(), other.Get<AnyRef>());
    if (m_Type->held == Type::HeldText) return Get<String>() == other.Get<String>();
    if (m_Type->storage->equals) return m_Type->storage->equals(a, b);
    bool isEqual = true;
    for (auto& field : m_Type->fields) isEqual = isEqual && field.Get(a).Equals(field.Get(b));
    if (!m_Type->fields.empty()) return isEqual;
    if (m_Type->kind == TypeKind::Single) return AreEqual(Get<float>(), other.Get<float>());
    if (m_Type->kind == TypeKind::Double) return AreEqual(Get<double>(), other.Get<double>());
    return a == b || (!m_Type->storage->assign && !std::memcmp(a, b, m_Type->storage->size));
}

String Value::ToString(std::string_view format) const {
    if (!m_Type) return "";
    if (m_Type->held == Type::HeldText) return Get<String>();
    if (m_Type->held == Type::HeldReference) {
        auto* object = Get<AnyRef>().Record()->object;
        return object ? object->ToString() : "null";
    }
    if (Is<const Type*>()) return Get<const Type*>() ? Get<const Type*>()->name : "";
    if (m_Type->kind == TypeKind::Boolean) return Get<bool>() ? "True" : "False";
    if (m_Type->storage->toString) return m_Type->storage->toString(Data());
    String text = m_Type->name;
    WithNumber(m_Type->kind, [&](auto number) {
        std::memcpy(&number, Data(), sizeof(number));
        if (m_Type->isEnum && format.empty())
            text = m_Type->EnumName(int64_t(number));
        else
            text = Script::ToString(number, format);
    });
    return text;
}

} // namespace Script
