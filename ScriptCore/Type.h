#pragma once
#include <span>

#include "ScriptCore/Value.h"

namespace Script {

class ISerializationCallbackReceiver;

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
    Object = 28, ///< Value, which takes anything
    Array = 29
};

struct Attributed {
    std::vector<Value> attributes;
    template <class A> const A* Attribute() const { ///< null when it has none of that type
        for (auto& attribute : attributes)
            if (attribute.Is<A>()) return &attribute.Get<A>();
        return nullptr;
    }
};
struct Member : Attributed {
    std::string_view name;
    const Type* type = nullptr; ///< of a method: its result
};
struct Field : Member {
    ptrdiff_t offset = 0;
    Value Get(const void* object) const;
    void Set(void* object, Value value) const; ///< what ConvertTo accepts, else InvalidCastException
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
    /// Without checks: self is of the class, and each argument the address of what its parameter takes.
    void (*call)(const Method& method, ScriptObject* self, void* const* arguments, Value* result) = nullptr;
};
struct Property : Member {
    Method get, set;
    bool CanRead() const { return get.call; }
    bool CanWrite() const { return set.call; }
};

struct Type : Attributed {
    std::string name; ///< in full, as saved files spell it: "System.Int32", "UlmarEngine.Vector3"
    TypeKind kind = TypeKind::Struct;
    bool isEnum = false, isAbstract = false, isInterface = false;
    const Type* base = nullptr;
    const Type* element = nullptr; ///< of a list or array: its items'; of a Ref: the class
    std::vector<const Type*> interfaces;
    std::vector<Field> fields; ///< of this class alone, in the order described, as are properties and methods
    std::vector<Property> properties;
    std::vector<Method> methods;
    std::vector<std::pair<const char*, int64_t>> enumValues;

    /// The type of that name. An assembly's name may follow it, after a comma.
    static const Type* Find(std::string_view fullName);
    std::string_view Namespace() const; ///< "UlmarEngine", or ""
    std::string_view ShortName() const; ///< "Vector3"
    bool IsPrimitive() const { return kind >= TypeKind::Boolean && kind <= TypeKind::Double && !isEnum; }
    /// Whether a variable of this type takes one of the other: the same, a derived class or an implementation.
    bool IsAssignableFrom(const Type& other) const;
    bool Takes(const Type& argument) const; ///< the same for a parameter: numbers become wider, enums numbers

    // The nearest class's first, private ones included.
    const Field* FindField(std::string_view name) const;
    const Property* FindProperty(std::string_view name) const;
    const Method* FindMethod(std::string_view name) const;
    const Method* FindMethod(AnyMethod method) const;
    const Method*
    FindOnlyMethod(std::string_view name) const; ///< no static one; classes that overload it are passed over
    /// The one that takes arguments of these types best, not static. Null when none does, or several equally well.
    const Method* FindMethod(std::string_view name, std::span<const Type* const> arguments,
                             bool* ambiguous = nullptr) const;

    Value GetValue(const void* variable) const; ///< of a variable of this type, or the default for null
    void SetValue(void* variable, const Value& value) const;
    String EnumName(int64_t value) const; ///< the number as text when it has no name

    ScriptObject* (*create)() = nullptr; ///< for the engine, which owns what it makes
    /// Null for a class or struct whose objects don't want to hear when they are stored.
    ISerializationCallbackReceiver* (*receiver)(void* object) = nullptr;
    void (*resetStatics)() = nullptr;
    mutable std::atomic<void*> engine{};     ///< what Runtime/Scripting keeps for the class
    const struct Storage* storage = nullptr; ///< how C++ holds a variable of it
    enum { HeldInside, HeldText, HeldReference, HeldOutside } held = HeldInside; ///< by a Value
    const std::type_info* id = nullptr;
};

/// Makes a plain object of a class known by its type, as New<T>() does; null when it can't be made without arguments.
Ref<ScriptObject> New(const Type& type);

/// The engine is ending: runs what every type has described with ResetStatics, the last described first.
void ResetAllStatics();

} // namespace Script
#include "ScriptCore/Description.h"
