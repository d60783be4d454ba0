#pragma once
#include <concepts>
#include <limits>
#include <type_traits>

#include "ScriptCore/String.h"

namespace Script {

template <class T>
concept Number = std::is_arithmetic_v<T>;

String IntegerToString(uint64_t bits, bool isNegative, int byteCount, std::string_view format);
String RealToString(double number, bool isSingle, std::string_view format);

/// A number as text, the same in every country. Without a format it is the shortest text that reads back as the same
/// number. Formats are a letter and a count: "D4" whole with at least 4 digits, "X8" hexadecimal, "F2" 2 decimals, "N0"
/// with commas between thousands, "P1" percent, "E3" with an exponent, "G5" 5 digits in all; or a picture such as
/// "0.0#", "#,##0" or "00%".
template <Number T> String ToString(T number, std::string_view format = {}) {
    if constexpr (std::same_as<T, bool>)
        return number ? "True" : "False";
    else if constexpr (std::same_as<T, char16_t>)
        return String(number);
    else if constexpr (std::floating_point<T>)
        return RealToString(number, sizeof(T) == 4, format);
    else
        return IntegerToString(uint64_t(number), number < 0, sizeof(T), format);
}

/// Converts with saturation: real numbers lose their fraction, those out of range become the nearest limit, NaN 0.
template <Number To, Number From> constexpr To Saturated(From number) {
    if constexpr (std::integral<To> && std::floating_point<From>) {
        using Limits = std::numeric_limits<To>;
        if (number != number) return 0;
        if (number <= From(Limits::min())) return Limits::min();
        if (number >= From(Limits::max())) return Limits::max();
    }
    return To(number);
}

// White space around the number is ignored, and so are commas before the decimal point of a real one. If TryParse
// fails, it leaves the number unchanged; Parse throws FormatException or OverflowException.
bool TryParse(const String& text, int32_t& number);
bool TryParse(const String& text, int64_t& number);
bool TryParse(const String& text, float& number);
bool TryParse(const String& text, double& number);
template <class T> T Parse(const String& text);

} // namespace Script
