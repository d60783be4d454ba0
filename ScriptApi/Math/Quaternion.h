#pragma once
#include "ScriptApi/Math/Vector3.h"

namespace UlmarEngine {

struct Quaternion {
    float x = 0, y = 0, z = 0, w = 0;
    static void Describe(Description<Quaternion>& type);

    static Quaternion identity() { return {0, 0, 0, 1}; }
    static Quaternion Euler(const Vector3& degrees); ///< about z, then x, then y
    Vector3 eulerAngles() const;                     ///< in degrees
    friend Vector3 operator*(const Quaternion& rotation, const Vector3& point);
};

} // namespace UlmarEngine
