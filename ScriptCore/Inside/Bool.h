#pragma once
#include <type_traits>

namespace Script {

/// std::vector<bool> packs bits, which have no addresses; lists hold this byte instead.
struct Bool {
    Bool(bool value = false) : value(value) {}
    operator bool() const { return value; }
    bool value;
};
template <class T> using BoolOr = std::conditional_t<std::is_same_v<T, bool>, Bool, T>;

} // namespace Script
