/*
 * Draws the part of the screen that a light can reach: a scaled mesh around a point or spot light,
 * or a rectangle when IsDrawnAsQuad says so. The material pass and the cull, depth and stencil
 * states come from the caller, who asks IsDrawnAsQuad as well, so that states and geometry agree.
 */
#include "Runtime/Camera/Deferred/LightGeometry.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/CameraUtilities.h"
#include "Runtime/Camera/Effects/Blit.h"
#include "Runtime/Camera/Lighting/ActiveLights.h"
#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/Camera/Scene/DrawMesh.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Serialize/Load/BuiltinResourceTable.h"

bool IsDrawnAsQuad(const ActiveLight& light) {
    const bool hasVolume = light.type == kLightPoint || light.type == kLightSpot;
    // A volume cut by the near plane can still be drawn by its far side, and one cut by the far
    // plane by its near side. Cut by both, neither side is whole.
    return !hasVolume || (light.intersectsNear && light.intersectsFar);
}

static void DrawVolume(const char* meshName, const Matrix4x4f& matrix) {
    Mesh* mesh = GetBuiltinResourceTable().GetResource<Mesh>(meshName);
    if (!mesh) return;
    VertexChannelBindings channels;
    channels.Bind(kShaderChannelVertex, kVertexInputPosition);
    if (GetGfxDevice().GetRenderer() == kGfxRendererMetal) channels.Bind(kShaderChannelNormal, kVertexInputNormal);
    DrawMeshWithUniformScale(channels, *mesh, matrix, kAllSubMeshes);
}

/// Each corner carries its view ray as its normal.
static void DrawScreenQuad(const Camera& camera, const Rectf& rect) {
    constexpr float kBehindNearPlane = 1.001f;
    GfxDevice& device = GetGfxDevice();
    DeviceViewProjMatricesState matrices;
    LoadFullScreenOrthoMatrix(device, 0, camera.GetFar(), true);
    device.ImmediateBegin(kPrimitiveQuads);
    for (const Vector2f& corner : kUnitQuadCorners) {
        const float x = rect.x + corner.x * rect.width, y = rect.y + corner.y * rect.height;
        // All corners lie at the same depth, so the interpolated normal is the view ray of each
        // pixel at that depth. With a near plane at 0.3, that is 0.3003.
        const Vector3f ray = camera.ViewportToCameraPoint({x, y, camera.GetNear() * kBehindNearPlane});
        device.ImmediateNormal(ray.x, ray.y, ray.z);
        device.ImmediateVertex(x, y, 0);
    }
    device.ImmediateEnd();
}

void DrawLightGeometry(const Camera& camera, const ActiveLight& active) {
    constexpr float kHeightForFineSphere = 0.25f; // as a fraction of the viewport
    if (IsDrawnAsQuad(active)) return DrawScreenQuad(camera, active.screenRect);
    const Light& light = *active.light;
    const float range = light.GetRange();
    Matrix4x4f matrix;
    if (active.type == kLightPoint) {
        matrix.SetTranslate(light.GetWorldPosition());
        matrix.Scale({range, range, range});
        DrawVolume(active.screenRect.height > kHeightForFineSphere ? "icosphere.fbx" : "icosahedron.fbx", matrix);
    } else {
        // The cotangent turns the range into the half width of the cone's end: with a range of 10
        // and a half angle of 45 degrees, 10 / 1 = 10.
        const float halfWidth = range / light.GetCotanHalfSpotAngle();
        matrix = light.GetLightToWorldMatrix();
        matrix.Scale({halfWidth, halfWidth, range});
        DrawVolume("pyramid.fbx", matrix);
    }
}
