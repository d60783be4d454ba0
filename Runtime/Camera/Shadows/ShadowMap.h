#pragma once
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/Math/Matrix4x4.h"

class RenderTexture;
struct ActiveLight;
struct CameraShadowSetup;

constexpr int kMaxShadowCascades = 4;

/// How the shadow range is cut into cascades along the view. Entries past the last cascade go on growing, so that no
/// pixel falls into them by accident.
struct CascadeSplits {
    int count = 1;
    std::array<float, kMaxShadowCascades + 1> distances = {}; // from the camera; entry `count` is the shadow distance
    std::array<float, kMaxShadowCascades + 1> fractions = {}; // the same as fractions of the shadow range
};

/// One light's shadow map, and what its receivers need to read it.
struct ShadowMap {
    /// A temporary render texture that the caller releases: depths, or for a point light a cube of encoded distances.
    /// Null when the light is to be drawn without shadows.
    RenderTexture* texture = nullptr;
    std::array<Matrix4x4f, kMaxShadowCascades> worldToShadow; // for each cascade; zeros past the last
    CascadeSplits splits;
    std::array<Vector4f, kMaxShadowCascades> splitSpheres; // with stable fit: centre and squared radius of each
};

/// Renders the casters that can shadow the receivers, with the shadow keywords that the caller selected. The caller
/// restores its render target and matrices afterwards. Scripts hear OnBecameVisible from here, and may destroy things.
ShadowMap RenderLightShadowMap(const CameraShadowSetup& setup, const ActiveLight& light,
                               const MinMaxAABB& receiverBounds);
