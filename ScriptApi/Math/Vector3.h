#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine {

struct Vector3 {
    float x = 0, y = 0, z = 0;
    static void Describe(Description<Vector3>& type);

    friend Vector3 operator*(const Vector3& a, float d) { return {a.x * d, a.y * d, a.z * d}; }
};

} // namespace UlmarEngine
