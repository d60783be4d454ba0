#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine {

/// Stored column by column: m03, m13 and m23 are where it moves the origin.
struct Matrix4x4 {
    float m00 = 0, m10 = 0, m20 = 0, m30 = 0;
    float m01 = 0, m11 = 0, m21 = 0, m31 = 0;
    float m02 = 0, m12 = 0, m22 = 0, m32 = 0;
    float m03 = 0, m13 = 0, m23 = 0, m33 = 0;
    static void Describe(Description<Matrix4x4>& type) { type.Struct("UlmarEngine.Matrix4x4"); }
};

} // namespace UlmarEngine
