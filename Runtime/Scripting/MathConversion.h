#pragma once
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/Math/Geometry/Plane.h"
#include "Runtime/Math/Geometry/Ray.h"
#include "Runtime/Math/Geometry/Rect.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Quaternion.h"
#include "Runtime/Math/Vector2.h"
#include "ScriptApi/Math/Bounds.h"
#include "ScriptApi/Math/Color32.h"
#include "ScriptApi/Math/Matrix4x4.h"
#include "ScriptApi/Math/Plane.h"
#include "ScriptApi/Math/Rect.h"
#include <bit>

// Both sides lay out their math types alike: ToScript and ToEngine copy the bytes.
template <class Ours, class Theirs> struct SameLayout {
    static Theirs ToScript(const Ours& value) { return std::bit_cast<Theirs>(value); }
    static Ours ToEngine(const Theirs& value) { return std::bit_cast<Ours>(value); }
};
template <class... Pairs> struct SameLayouts : Pairs... {
    using Pairs::ToEngine...;
    using Pairs::ToScript...;
};
using MathLayouts =
    SameLayouts<SameLayout<Vector2f, UlmarEngine::Vector2>, SameLayout<Vector3f, UlmarEngine::Vector3>,
                SameLayout<Vector4f, UlmarEngine::Vector4>, SameLayout<Quaternionf, UlmarEngine::Quaternion>,
                SameLayout<Matrix4x4f, UlmarEngine::Matrix4x4>, SameLayout<ColorRGBAf, UlmarEngine::Color>,
                SameLayout<ColorRGBA32, UlmarEngine::Color32>, SameLayout<Rectf, UlmarEngine::Rect>,
                SameLayout<AABB, UlmarEngine::Bounds>, SameLayout<Ray, UlmarEngine::Ray>,
                SameLayout<Plane, UlmarEngine::Plane>>;

inline auto ToScript(const auto& value) { return MathLayouts::ToScript(value); }
inline auto ToEngine(const auto& value) { return MathLayouts::ToEngine(value); }
