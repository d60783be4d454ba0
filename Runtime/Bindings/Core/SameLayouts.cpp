// Checks the math types that script and engine exchange as bytes.
#include "Runtime/Math/AnimationCurve.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/SameOnBothSides.h"
#include "ScriptApi/Media/Keyframe.h"

ASSERT_SAME_FIELD(Vector2f, x, UlmarEngine::Vector2, x);
ASSERT_SAME_FIELD(Vector2f, y, UlmarEngine::Vector2, y);

ASSERT_SAME_FIELD(Vector3f, x, UlmarEngine::Vector3, x);
ASSERT_SAME_FIELD(Vector3f, y, UlmarEngine::Vector3, y);
ASSERT_SAME_FIELD(Vector3f, z, UlmarEngine::Vector3, z);

ASSERT_SAME_FIELD(Vector4f, x, UlmarEngine::Vector4, x);
ASSERT_SAME_FIELD(Vector4f, y, UlmarEngine::Vector4, y);
ASSERT_SAME_FIELD(Vector4f, z, UlmarEngine::Vector4, z);
ASSERT_SAME_FIELD(Vector4f, w, UlmarEngine::Vector4, w);

ASSERT_SAME_FIELD(Quaternionf, x, UlmarEngine::Quaternion, x);
ASSERT_SAME_FIELD(Quaternionf, y, UlmarEngine::Quaternion, y);
ASSERT_SAME_FIELD(Quaternionf, z, UlmarEngine::Quaternion, z);
ASSERT_SAME_FIELD(Quaternionf, w, UlmarEngine::Quaternion, w);

ASSERT_SAME_FIELD(ColorRGBAf, r, UlmarEngine::Color, r);
ASSERT_SAME_FIELD(ColorRGBAf, g, UlmarEngine::Color, g);
ASSERT_SAME_FIELD(ColorRGBAf, b, UlmarEngine::Color, b);
ASSERT_SAME_FIELD(ColorRGBAf, a, UlmarEngine::Color, a);

ASSERT_SAME_FIELD(ColorRGBA32, r, UlmarEngine::Color32, r);
ASSERT_SAME_FIELD(ColorRGBA32, g, UlmarEngine::Color32, g);
ASSERT_SAME_FIELD(ColorRGBA32, b, UlmarEngine::Color32, b);
ASSERT_SAME_FIELD(ColorRGBA32, a, UlmarEngine::Color32, a);

ASSERT_SAME_FIELD(Rectf, x, UlmarEngine::Rect, x);
ASSERT_SAME_FIELD(Rectf, y, UlmarEngine::Rect, y);
ASSERT_SAME_FIELD(Rectf, width, UlmarEngine::Rect, width);
ASSERT_SAME_FIELD(Rectf, height, UlmarEngine::Rect, height);

ASSERT_SAME_FIELD(AABB, center, UlmarEngine::Bounds, center);
ASSERT_SAME_FIELD(AABB, extent, UlmarEngine::Bounds, extents);

ASSERT_SAME_FIELD(Keyframe, time, UlmarEngine::Keyframe, m_Time);
ASSERT_SAME_FIELD(Keyframe, value, UlmarEngine::Keyframe, m_Value);
ASSERT_SAME_FIELD(Keyframe, inSlope, UlmarEngine::Keyframe, m_InTangent);
ASSERT_SAME_FIELD(Keyframe, outSlope, UlmarEngine::Keyframe, m_OutTangent);

namespace UlmarEngine {
struct PrivateLayouts {
    ASSERT_SAME_FIELD(::Ray, origin, UlmarEngine::Ray, m_Origin);
    ASSERT_SAME_FIELD(::Ray, direction, UlmarEngine::Ray, m_Direction);
    ASSERT_SAME_FIELD(::Plane, normal, UlmarEngine::Plane, m_Normal);
    ASSERT_SAME_FIELD(::Plane, distance, UlmarEngine::Plane, m_Distance);
};
} // namespace UlmarEngine

// Both sides store matrices in column-major order.
#define ASSERT_MATRIX_ROW(row)                                                                                         \
    static_assert(offsetof(UlmarEngine::Matrix4x4, m##row##0) == sizeof(float) * (row + 0) &&                          \
                  offsetof(UlmarEngine::Matrix4x4, m##row##1) == sizeof(float) * (row + 4) &&                          \
                  offsetof(UlmarEngine::Matrix4x4, m##row##2) == sizeof(float) * (row + 8) &&                          \
                  offsetof(UlmarEngine::Matrix4x4, m##row##3) == sizeof(float) * (row + 12))
static_assert(sizeof(Matrix4x4f) == sizeof(UlmarEngine::Matrix4x4) && offsetof(Matrix4x4f, m) == 0);
ASSERT_MATRIX_ROW(0);
ASSERT_MATRIX_ROW(1);
ASSERT_MATRIX_ROW(2);
ASSERT_MATRIX_ROW(3);
