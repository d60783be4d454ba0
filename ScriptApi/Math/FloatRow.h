#pragma once
#include "ScriptApi/Script.h"

// What vectors, rotations, colours and matrices have in common: each is a row of floats.
namespace UlmarEngine {

/// Vectors are == if the squared length of their difference is below this. With a NaN, neither == nor != holds. Lists
/// and dictionaries use Equals instead, which is exact and finds a NaN equal to itself. Equals takes only its own type,
/// since a value that converts, such as a Vector3 to a Vector2, is never equal.
inline constexpr float kSameSqrMagnitude = 1e-5f * 1e-5f;

[[noreturn]] void ThrowNoElement(const Type& type, int32_t index);

/// Indexes the floats in memory order. Throws IndexOutOfRangeException.
template <class Row> auto& ElementAt(Row& row, int32_t index) {
    using Element = std::conditional_t<std::is_const_v<Row>, const float, float>;
    if (uint32_t(index) >= sizeof(Row) / sizeof(float)) [[unlikely]]
        ThrowNoElement(TypeOf<std::remove_const_t<Row>>(), index);
    return reinterpret_cast<Element*>(&row)[index];
}

constexpr int32_t JoinHashCodes(int32_t a, int32_t b, int32_t c = 0, int32_t d = 0) {
    return a ^ (b << 2) ^ (c >> 2) ^ (d >> 1);
}
constexpr int32_t HashFloats(float a, float b, float c = 0, float d = 0) {
    auto bits = [](float f) { return std::bit_cast<int32_t>(f); };
    return JoinHashCodes(bits(a), bits(b), bits(c), bits(d));
}

template <class T>
concept DescribedValue = std::is_trivially_copyable_v<T> && requires {
    T::Describe;
};

template <DescribedValue T> T& operator+=(T& a, const auto& b) { return a = a + b; }
template <DescribedValue T> T& operator-=(T& a, const auto& b) { return a = a - b; }
template <DescribedValue T> T& operator*=(T& a, const auto& b) { return a = a * b; }
template <DescribedValue T> T& operator/=(T& a, const auto& b) { return a = a / b; }

} // namespace UlmarEngine
