#pragma once
#include "Runtime/Kinetra/Math/XForm.h"
#include "Runtime/Objects/Transform.h"

// Between the engine's vectors and the animation runtime's.

inline Vector3f ToVector3(const kinetra::float4& v) { return {v.x, v.y, v.z}; }
inline Quaternionf ToUnitQuaternion(const kinetra::float4& q) { return std::bit_cast<Quaternionf>(quatNormalize(q)); }

inline kinetra::float4 ToFloat4(const Vector3f& v, float w = 0) { return {v.x, v.y, v.z, w}; }
inline kinetra::float4 ToFloat4(const Quaternionf& q) { return {q.x, q.y, q.z, q.w}; }

inline kinetra::xform GetWorldXForm(const Transform& transform) {
    return {ToFloat4(transform.GetPosition()), ToFloat4(transform.GetRotation()),
            ToFloat4(transform.GetLossyScale(), 1)};
}
