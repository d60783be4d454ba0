#pragma once
#include "Platform/Occlusion/Camera.h"
#include "Runtime/Math/Geometry/AABB.h"

struct SceneCullingParameters;

// The engine's values as Platform/Occlusion takes them.

inline Occlusion::Point ToOcclusionPoint(const Vector3f& v) { return {v.x, v.y, v.z}; }
inline Occlusion::Box ToOcclusionBox(const AABB& box) {
    return {ToOcclusionPoint(box.GetMin()), ToOcclusionPoint(box.GetMax())};
}

/// Fills a new camera. False when the world-to-clip matrix has no inverse.
bool SetupOcclusionCamera(const SceneCullingParameters& parameters, Occlusion::Camera& camera);
