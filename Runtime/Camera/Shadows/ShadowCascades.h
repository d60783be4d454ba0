#pragma once
#include "Runtime/Camera/Shadows/ShadowMap.h"
#include "Runtime/Math/Geometry/Sphere.h"

// Cascaded shadow maps: a directional light's map is an atlas, each of whose cells is an orthographic view of one slice
// of the camera's frustum. Close fit wraps a cell around the slice's receivers. Stable fit wraps it around the slice's
// bounding sphere, whose size does not change as the camera turns.

/// count: 1, 2 or 4. Each slice is twice as long as the one before it.
CascadeSplits ComputeCascadeSplitDistances(int count, float near, float far);

struct ShadowCascadeInfo {
    static constexpr float kNoSphere = -1e9f;

    bool valid = false; // false if nothing in its slice receives shadows
    Matrix4x4f view, projection;
    Sphere sphere = {{}, kNoSphere};         // with stable fit: the slice's bounding sphere, in world space
    float nearDistance = 0, farDistance = 0; // where its slice begins and ends, from the camera
    float projNear = 0, projFar = 0;         // clip distances of its projection
};

/// What is the same for all cascades of a light. In world space.
struct CascadeFitInput {
    const CameraShadowSetup& setup;
    const CascadeSplits& splits;
    const Matrix4x4f& lightToWorld; // only its rotation is used
    MinMaxAABB casterBounds, receiverBounds;
    int cellWidth, cellHeight; // texels
};

/// The view moves across the light only by whole texels, so that shadow edges stay put while the camera moves.
ShadowCascadeInfo FitShadowCascade(const CascadeFitInput& input, int index);
