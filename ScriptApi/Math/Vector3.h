#pragma once
#include "ScriptApi/Script.h"
#include <cmath>

namespace UlmarEngine {

struct Vector3 {
    float x = 0, y = 0, z = 0;
    static void Describe(Description<Vector3>& type);

    float magnitude() const { return std::sqrt(x * x + y * y + z * z); }
    Vector3 normalized() const { ///< no length, no direction: (0, 0, 0)
        float length = magnitude();
        return length > 1e-5f ? Vector3{x / length, y / length, z / length} : Vector3{};
    }
    static float Dot(const Vector3& a, const Vector3& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }

    friend Vector3 operator+(const Vector3& a, const Vector3& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
    friend Vector3 operator*(const Vector3& a, float d) { return {a.x * d, a.y * d, a.z * d}; }
};

} // namespace UlmarEngine
