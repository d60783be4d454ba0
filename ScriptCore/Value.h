#pragma once
#include <concepts>
#include <typeinfo>
#include <vector>

#include "ScriptCore/Ref.h"
#include "ScriptCore/String.h"

namespace Script {

/// The description of a C++ type. There is one for each type, so types compare by address.
template <class T> const Type& TypeOf();

/// A value of any type, together with that type; null has no type. References are held as AnyRef. What it holds
/// never changes, so copies may share memory.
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
        else if constexpr (std::same_as<T, char>) // a character literal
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
    const Type* GetType() const; ///< for a reference: the object's class
    template <class T> bool Is() const { return m_Type == &TypeOf<T>(); }
    template <class T> const T& Get() const { ///< throws InvalidCastException for another type
        if (!Is<T>()) ThrowIsNo(TypeOf<T>());
        return *static_cast<const T*>(IsHeldInside<T>() ? m_Inside : m_Outside);
    }
    const void* Data() const; ///< points to the value; null for null

    bool Equals(const Value& other) const;               ///< by the value's own Equals
    String ToString(std::string_view format = {}) const; ///< "" for null; the format is for numbers
    /// Converts to a parameter's type: null to its default, numbers to wider ones. anyNumber, for messages, also allows
    /// narrowing to int, float and double.
    bool ConvertTo(const Type& type, bool anyNumber = false);

    /// Whether values of the type are stored in place: plain data of up to 16 bytes, texts and references.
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
        void* m_Outside; ///< reference counted: copies of this value share it
    };
};

} // namespace Script
