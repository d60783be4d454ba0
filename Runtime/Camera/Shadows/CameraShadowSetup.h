#pragma once
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/Math/Geometry/Plane.h"
#include "Runtime/Math/Geometry/Sphere.h"
#include "Runtime/Math/Matrix4x4.h"
#include <optional>

class Camera;
struct CullResults;

/// The part of a camera's view that gets shadows, in world space. Made once for each cull and read-only afterwards.
struct CameraShadowSetup {
    Camera* camera = nullptr;
    const CullResults* cullResults = nullptr; // the owner: its culling parameters, occlusion and replacement shader

    Matrix4x4f cameraWorldToClip;
    Matrix4x4f shadowWorldToClip; // cameraWorldToClip, or an ordinary projection in place of an oblique one
    Matrix4x4f clipToWorld;       // the inverse of shadowWorldToClip
    Vector3f cameraPosition;
    Vector3f viewDirection;              // of length 1; 0 for a degenerate camera
    float viewWidth = 0, viewHeight = 0; // pixels
    float projectionNear = 0, projectionFar = 0;

    float shadowDistance = 0;            // the quality level's, or the far clip distance where that is less
    std::array<Plane, 6> receiverPlanes; // left, right, bottom, top, near, and far at the shadow distance
    float farPlaneOrigin = 0;            // distance term of a plane through the camera, parallel to the far plane
    std::optional<Sphere> stableSphere;  // with stable fit, shadows end at this sphere instead of at the far plane

    std::array<float, 32> layerCullDistances = {}; // 0 for no limit
    bool layerCullSpherical = false;
};

void PrepareCameraShadowSetup(Camera& camera, const Vector3f& cameraPosition, const CullResults& cullResults,
                              CameraShadowSetup& out);

bool IsInShadowRange(const CameraShadowSetup& setup, const AABB& worldBounds);

/// How receivers fade their shadows out over the last part of the shadow range.
struct ShadowFade {
    Vector4f shadowData;    // 1 - strength, far / shadow distance, scale and offset from distance to fade
    Vector4f centerAndType; // what the distance is measured from; w is 1 for a sphere and 0 for view depth
};
ShadowFade ComputeShadowFadeParams(const Camera& camera, float shadowStrength);

/// How far ahead of the camera the stable sphere's centre lies, as a fraction of the shadow distance.
float StableSphereOffsetFactor(const Camera& camera);
