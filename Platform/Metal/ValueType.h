#pragma once
#include <cstdint>
#include <optional>
#include <string_view>

namespace Mtl {
/// A scalar, vector or square matrix of the shading language, and how it lies in a buffer.
struct ValueType {
    enum Scalar : uint8_t { kFloat, kInt, kBool, kHalf, kShort };
    Scalar scalar = kFloat;
    int rows = 1, columns = 1;

    /// Parses names such as "half", "int2" or "float4x4".
    static constexpr std::optional<ValueType> FromName(std::string_view name) {
        constexpr std::string_view kScalars[] = {"float", "int", "bool", "half", "short"};
        for (int scalar = kFloat; scalar <= kShort; ++scalar) {
            if (!name.starts_with(kScalars[scalar])) continue;
            const std::string_view shape = name.substr(kScalars[scalar].size());
            ValueType type{Scalar(scalar)};
            if (shape.empty()) return type;
            type.rows = shape[0] - '0';
            if (type.rows < 2 || type.rows > 4) break;
            if (shape.size() == 1) return type;
            type.columns = type.rows;
            if (shape.size() == 3 && shape[1] == 'x' && shape[2] == shape[0] && type.IsFloatingPoint()) return type;
        }
        return std::nullopt;
    }

    constexpr bool IsFloatingPoint() const { return scalar == kFloat || scalar == kHalf; }
    constexpr int GetScalarSize() const { return scalar == kBool ? 1 : scalar == kHalf || scalar == kShort ? 2 : 4; }
    /// In bytes, of the value and of each column.
    constexpr int GetAlignment() const { return GetScalarSize() * (rows == 3 ? 4 : rows); }
    constexpr int GetSize() const { return GetAlignment() * columns; }
    constexpr int Align(int offset) const { return (offset + GetAlignment() - 1) / GetAlignment() * GetAlignment(); }
};
} // namespace Mtl
