#pragma once
#include <span>

#include "ScriptCore/Value.h"

namespace Script {

class ISerializationCallbackReceiver;

/// Kinds of types, by the numbers that stored layouts and network calls hold.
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
    Object = 28, ///< a Value, which holds anything
    Array = 29
};

struct Attributed {
    std::vector<Value> attributes;
    template <class A> const A* Attribute() const { ///< null without an attribute of that type
        for (auto& attribute : attributes)
            if (attribute.Is<A>()) return &attribute.Get<A>();
        return nullptr;
    }
};
struct Member : Attributed {
    std::string_view name;
    const Type* type = nullptr; ///< for a method: the type of its result
};
struct Field : Member {
    ptrdiff_t offset = 0;
    Value Get(const void* object) const;
    void Set(void* object, Value value) const; ///< converts as ConvertTo does, or throws InvalidCastException
};

using AnyMethod = void (ScriptObject::*)(); ///< a method of any signature, to be cast back with std::bit_cast

struct Method : Member {
    /// Returns false, without a call, when the arguments don't fit. Exceptions of the method pass through. Arguments
    /// taken by reference are written back.
    bool Invoke(ScriptObject* self, std::span<Value> arguments, Value* result = nullptr) const;

    struct Parameter {
        const Type* type;
        bool byReference;
    };
    std::vector<Parameter> parameters;
    AnyMethod method = nullptr;
    void (*function)() = nullptr; ///< used in place of method for a static method
    const std::type_info* signature = nullptr;
    /// Calls without checks: self must be of the class, and each argument point to a value of the parameter's type.
    void (*call)(const Method& method, ScriptObject* self, void* const* arguments, Value* result) = nullptr;
};
struct Property : Member {
    Method get, set;
    bool CanRead() const { return get.call; }
    bool CanWrite() const { return set.call; }
};

struct Type : Attributed {
    std::string name; ///< the full name, as stored in files: "System.Int32", "UlmarEngine.Vector3"
    TypeKind kind = TypeKind::Struct;
    bool isEnum = false, isAbstract = false, isInterface = false;
    const Type* base = nullptr;
    const Type* element = nullptr; ///< for a list or array: the type of its items; for a Ref: the class
    std::vector<const Type*> interfaces;
    std::vector<Field> fields; ///< without those of the base, in the order of description; as are the next two
    std::vector<Property> properties;
    std::vector<Method> methods;
    std::vector<std::pair<const char*, int64_t>> enumValues;

    /// Null when no type has that name. An assembly's name after a comma is ignored.
    static const Type* Find(std::string_view fullName);
    std::string_view Namespace() const; ///< "UlmarEngine", or ""
    std::string_view ShortName() const; ///< "Vector3"
    bool IsPrimitive() const { return kind >= TypeKind::Boolean && kind <= TypeKind::Double && !isEnum; }
    /// Whether a variable of this type can hold a value of the other: the same type, a derived class or an
    /// implementation.
    bool IsAssignableFrom(const Type& other) const;
    bool Takes(const Type& argument) const; ///< IsAssignableFrom, or a widening of numbers; enums count as numbers

    // These search this class first and then its bases, and find private members too.
    const Field* FindField(std::string_view name) const;
    const Property* FindProperty(std::string_view name) const;
    const Method* FindMethod(std::string_view name) const;
    const Method* FindMethod(AnyMethod method) const;
    const Method*
    FindOnlyMethod(std::string_view name) const; ///< skips static methods, and classes that overload the name
    /// Overload resolution among the methods that aren't static. Null when none fits, or several fit equally well.
    const Method* FindMethod(std::string_view name, std::span<const Type* const> arguments,
                             bool* ambiguous = nullptr) const;

    Value GetValue(const void* variable) const; ///< reads a variable of this type; null gives the default value
    void SetValue(void* variable, const Value& value) const;
    String EnumName(int64_t value) const; ///< a value without a name gives the number as text

    /// For the engine, which owns the result. Null for a class without a constructor that takes no arguments.
    ScriptObject* (*create)() = nullptr;
    /// Casts an object to its ISerializationCallbackReceiver; null for a type that isn't one.
    ISerializationCallbackReceiver* (*receiver)(void* object) = nullptr;
    void (*resetStatics)() = nullptr;
    mutable std::atomic<void*> engine{};     ///< the ScriptClassCache of Runtime/Scripting
    const struct Storage* storage = nullptr; ///< how to create, copy and destroy a variable of the type
    enum { HeldInside, HeldText, HeldReference, HeldOutside } held = HeldInside; ///< where a Value keeps it
    const std::type_info* id = nullptr;
};

/// New<T>() for a class that is known by its type. Null when it has no constructor without arguments.
Ref<ScriptObject> New(const Type& type);

/// Runs every type's ResetStatics function, in reverse order of description. For the end of the engine.
void ResetAllStatics();

} // namespace Script
#include "ScriptCore/Description.h"
