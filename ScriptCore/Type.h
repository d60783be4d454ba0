#pragma once
#include <span>
#include <typeinfo>
#include <vector>

#include "ScriptCore/Ref.h"
#include "ScriptCore/String.h"

namespace Script {

template <class T> const Type& TypeOf();

/// Any value with its exact type; null has none. References are kept as AnyRef. Copies share the contents.
class Value {
public:
    Value() = default;
    Value(std::nullptr_t) {}
    Value(const char* text) : Value(String(text)) {}
    template <class T> Value(const Ref<T>& object) {
        if (object.Record()) *this = Value(AnyRef(object));
    }
    template <class T>
        requires(!std::same_as<T, Value>)
    Value(T value) : m_Type(&TypeOf<T>()), m_Data(std::make_shared<T>(std::move(value))) {}

    bool operator==(std::nullptr_t) const { return !m_Type; }
    const Type* GetType() const; ///< of an object: its class
    template <class T> bool Is() const { return m_Type == &TypeOf<T>(); }
    template <class T> T& Get() const { return *static_cast<T*>(Data(TypeOf<T>())); } ///< or InvalidCastException
    /// Becomes what a parameter of that type takes: null its default, a number a wider one or, in messages, any other.
    bool ConvertTo(const Type& type, bool anyNumber = false);
    void* Data() const { return m_Data.get(); }

private:
    void* Data(const Type& type) const;
    const Type* m_Type = nullptr;
    std::shared_ptr<void> m_Data;
};

/// The runtime's own numbers for kinds of types, which stored layouts and network calls use.
enum class TypeKind : uint8_t {
    Void = 1,
    Boolean,
    Char,
    SByte,
    Byte,
    Int16,
    UInt16,
    Int32,
    UInt32,
    Int64,
    UInt64,
    Single,
    Double,
    String,
    Struct = 17,
    Class = 18,
    List = 21,
    Array = 29
};

struct Attributed {
    std::vector<Value> attributes;
    template <class A> const A* Attribute() const; ///< null when it has none of that type
};
struct Member : Attributed {
    std::string_view name;
    const Type* type = nullptr; ///< of a method: its result
};
struct Field : Member {
    ptrdiff_t offset = 0;
    Value Get(void* object) const;
    void Set(void* object, const Value& value) const;
};

using AnyMethod = void (ScriptObject::*)(); ///< of any signature, which std::bit_cast gives back

struct Method : Member {
    /// False when the arguments do not fit: nothing was called. An exception is always the callee's.
    /// Arguments taken by reference are written back.
    bool Invoke(ScriptObject* self, std::span<Value> arguments, Value* result = nullptr) const;

    struct Parameter {
        const Type* type;
        bool byReference;
    };
    std::vector<Parameter> parameters;
    AnyMethod method = nullptr;
    void (*function)() = nullptr; ///< instead, for a static method
    const std::type_info* signature = nullptr;
    void (*call)(const Method& method, ScriptObject* self, void* const* arguments, Value* result) = nullptr;
};
struct Property : Member {
    Method get, set;
};

/// What a type says about itself. There is one for each C++ type, so types compare by address.
struct Type : Attributed {
    std::string name; ///< in full, as saved files spell it: "System.Int32", "UlmarEngine.Vector3"
    TypeKind kind = TypeKind::Struct;
    bool isEnum = false, isAbstract = false;
    const Type* base = nullptr;
    const Type* element = nullptr; ///< of a list or array: its items'; of a Ref: the class
    std::vector<const Type*> interfaces;
    std::vector<Field> fields; ///< of this class alone, in the order described, as are properties and methods
    std::vector<Property> properties;
    std::vector<Method> methods;
    std::vector<std::pair<const char*, int64_t>> enumValues;

    bool IsAssignableFrom(const Type& other) const;
    const Method* FindMethod(std::string_view name) const;     ///< the nearest class's first, private ones included
    const Method* FindOnlyMethod(std::string_view name) const; ///< the same, passing over classes that overload it
    const Method* FindMethod(AnyMethod method) const;
    static const Type* Find(std::string_view fullName);

    ScriptObject* (*create)() = nullptr;     ///< for the engine, which owns what it makes
    mutable std::atomic<void*> engine{};     ///< what Runtime/Scripting keeps for the class
    const struct Storage* storage = nullptr; ///< how C++ holds a variable of it
};

} // namespace Script
#include "ScriptCore/Description.h"
