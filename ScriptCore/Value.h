#pragma once
#include <concepts>
#include <typeinfo>
#include <vector>

#include "ScriptCore/Ref.h"
#include "ScriptCore/String.h"

namespace Script {

/// What a type says about itself. There is one for each C++ type, so types compare by address.
template <class T> const Type& TypeOf();

/// Any value with its exact type; null has none. References are kept as AnyRef. What it holds doesn't change, so copies
/// may share it.
class Value {
public:
    Value() = default;
    Value(std::nullptr_t) {}
    Value(const char* text) : Value(String(text)) {}
    Value(String text);
    Value(AnyRef object);
    template <class T>
        requires(!std::same_as<T, Value>)
    Value(T value) {
        if constexpr (std::derived_from<T, AnyRef> || std::is_convertible_v<T, const ScriptObject*>)
            *this = Value(AnyRef(value));
        else if constexpr (std::is_convertible_v<T, std::string_view>)
            *this = Value(String(std::string_view(value)));
        else if constexpr (std::same_as<T, char>) // a literal
            *this = Value(char16_t(value));
        else {
            static_assert(!std::derived_from<T, ScriptObject>, "pass a reference to a script object");
            m_Type = &TypeOf<T>();
            new (IsHeldInside<T>() ? m_Inside : m_Outside = Allocate(sizeof(T), alignof(T))) T(std::move(value));
        }
    }
    Value(const Value& other);
    Value(Value&& other) noexcept { Swap(other); }
    Value& operator=(Value other) noexcept {
        Swap(other);
        return *this;
    }
    ~Value() {
        if (m_Type) Clear();
    }

    bool operator==(std::nullptr_t) const { return !m_Type; }
    const Type* GetType() const; ///< of an object: its class
    template <class T> bool Is() const { return m_Type == &TypeOf<T>(); }
    template <class T> const T& Get() const { ///< or InvalidCastException
        if (!Is<T>()) ThrowIsNo(TypeOf<T>());
        return *static_cast<const T*>(IsHeldInside<T>() ? m_Inside : m_Outside);
    }
    const void* Data() const;

    bool Equals(const Value& other) const;               ///< by the value's own Equals
    String ToString(std::string_view format = {}) const; ///< "" for null; the format is for numbers
    /// Becomes what a parameter of that type takes: null its default, a number a wider one or, in messages, any other.
    bool ConvertTo(const Type& type, bool anyNumber = false);

    /// Plain data of up to 16 bytes and counted pointers need no memory of their own.
    template <class T> static constexpr bool IsHeldInside() {
        return std::same_as<T, String> || std::same_as<T, AnyRef> ||
               (std::is_trivially_copyable_v<T> && sizeof(T) <= kInside && alignof(T) <= 8);
    }

private:
    friend struct Type;
    friend struct Field;
    friend struct Method;
    static constexpr size_t kInside = 16;
    static void* Allocate(size_t size, size_t alignment);
    void* Variable(const Type& parameter, bool isWritten);
    void DropNullVariable();
    void Clear();
    void Swap(Value& other) noexcept;
    [[noreturn]] void ThrowIsNo(const Type& type) const;

    const Type* m_Type = nullptr;
    union {
        alignas(8) char m_Inside[kInside];
        void* m_Outside; ///< counted: other values may share it
    };
};

} // namespace Script
