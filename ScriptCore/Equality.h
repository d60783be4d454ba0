#pragma once
#include <bit>
#include <concepts>

#include "ScriptCore/Ref.h"

namespace Script {

bool AreEqual(const AnyRef& a, const AnyRef& b); ///< by the objects' own Equals
int HashOf(const AnyRef& object);

/// The equality of lists and dictionaries: the value's own Equals when it has one, else ==. Unlike with ==, a NaN
/// equals itself, and vectors must match exactly.
template <class T> bool AreEqual(const T& a, const T& b) {
    if constexpr (std::derived_from<T, AnyRef>)
        return AreEqual(static_cast<const AnyRef&>(a), static_cast<const AnyRef&>(b));
    else if constexpr (requires { static_cast<bool>(a.Equals(b)); })
        return a.Equals(b);
    else if constexpr (std::floating_point<T>)
        return a == b || (a != a && b != b);
    else
        return a == b;
}

template <class T> int HashOf(const T& value) {
    if constexpr (std::derived_from<T, AnyRef>)
        return HashOf(static_cast<const AnyRef&>(value));
    else if constexpr (requires { value.GetHashCode(); })
        return value.GetHashCode();
    else if constexpr (std::is_same_v<T, float>)
        return std::bit_cast<int>(value == 0 ? 0.0f : value);
    else if constexpr (std::is_same_v<T, double>)
        return HashOf(std::bit_cast<int64_t>(value == 0 ? 0.0 : value));
    else {
        auto number = [&] {
            if constexpr (std::is_pointer_v<T>)
                return reinterpret_cast<intptr_t>(value) >> 4;
            else
                return int64_t(value);
        }();
        return int(number) ^ int(number >> 32);
    }
}

} // namespace Script
