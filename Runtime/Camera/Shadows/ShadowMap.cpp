/*
 * Renders one light's shadow map and returns it with the matrices that receivers need to look it
 * up. The casters are collected once, then drawn into atlas cells for a directional light, six
 * faces for a point light, or a single view otherwise. Each of these sets the target, then the
 * light's matrices, then draws. If there are no receivers, no casters, no format or no memory, the
 * map comes back without a texture having been assigned.
 */
#include "Runtime/Camera/Shadows/ShadowMap.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/CameraUtilities.h"
#include "Runtime/Camera/Effects/Clear.h"
#include "Runtime/Camera/Lighting/ActiveLights.h"
#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/Camera/Shadows/CameraShadowSetup.h"
#include "Runtime/Camera/Shadows/ShadowCascades.h"
#include "Runtime/Camera/Shadows/ShadowCasters.h"
#include "Runtime/Camera/Shadows/ShadowMapSize.h"
#include "Runtime/Camera/Shadows/ShadowReceivers.h"
#include "Runtime/Camera/Shadows/WireframeOff.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/GfxDevice/Properties/StaticPropertyName.h"
#include "Runtime/Settings/QualitySettings.h"
#include "Runtime/Textures/RenderBufferManager.h"
#include "Runtime/Textures/RenderTexture.h"

namespace {
constinit StaticPropertyName s_ShadowProjectionParams("_ShadowProjectionParams");

/// The rows of the view matrix of each cube-map face: +x, -x, +y, -y, +z, -z.
constexpr Vector3f kCubeFaceAxes[6][3] = {{{0, 0, -1}, {0, -1, 0}, {-1, 0, 0}}, {{0, 0, 1}, {0, -1, 0}, {1, 0, 0}},
                                          {{1, 0, 0}, {0, 0, 1}, {0, -1, 0}},   {{1, 0, 0}, {0, 0, -1}, {0, 1, 0}},
                                          {{1, 0, 0}, {0, -1, 0}, {0, 0, -1}},  {{-1, 0, 0}, {0, -1, 0}, {0, 0, 1}}};

/// Cascades need a pass that collects them on the screen.
int ChooseCascadeCount(const Camera& camera, const Light& light) {
    if (light.GetType() != kLightDirectional || camera.IsOrthographic() || !gGraphicsCaps.hasScreenShadowCollection)
        return 1;
    const int wanted = GetQualitySettings().GetCurrent().shadowCascades;
    // Other settings are rounded down to a count that the atlas can lay out: 3 becomes 2, and 0
    // becomes 1.
    return wanted >= 4 ? 4 : wanted >= 2 ? 2 : 1;
}

RenderTexture* AcquireTexture(const ShadowMapFormat& map, const Light& light) {
    RenderBufferManager& pool = GetRenderBufferManager();
    const uint32_t flags = map.dimension == kTexDimCube ? uint32_t(RenderBufferManager::kCubeMap) : 0;
    RenderTexture* texture =
        pool.GetTempBuffer(map.width, map.height, map.kDepthFormat, map.format, flags, pool.kLinearColors, 1);
    if (!texture) return nullptr;
    // Only comparisons may be blended (percentage-closer filtering), never depths.
    const bool isFiltered = map.format == kRTFormatShadowMap &&
                            (gGraphicsCaps.hasScreenShadowCollection || light.GetShadowType() == kShadowSoft);
    texture->SetFilterMode(isFiltered ? kTexFilterBilinear : kTexFilterPoint);
    texture->ApplySettings();
    // If the surfaces can't be created, the buffer still has to go back to the pool before giving
    // up.
    if (texture->EnsureCreated()) return texture;
    pool.ReleaseTempBuffer(texture);
    return nullptr;
}

// Clears to the farthest depth, so that texels which no caster covers shadow nothing. The face
// stays at -1 for a map that is not a cube.
void ActivateAndClear(RenderTexture& texture, int cubeFace = -1) {
    RenderTexture::SetActive(&texture, 0, cubeFace);
    GraphicsHelper::Clear(kClearAll, {1, 1, 1, 1}, 1, 0);
}

void SetLightCamera(const Matrix4x4f& view, const Matrix4x4f& projection, float near, float far) {
    GfxDevice& device = GetGfxDevice();
    device.SetProjectionMatrix(projection);
    device.SetViewMatrix(view);
    // This is given nothing but the device, so it has to follow the change of projection.
    SetClippingPlaneShaderProps(device);
    ShadeWork::GetGlobalPropertySheet().SetVector(s_ShadowProjectionParams, {0, near, far, 0});
}

void SetShadowBias(const Vector4f& bias) {
    GetGfxDevice().GetBuiltinParamValues().vectors[BuiltinVector("ulmar_LightShadowBias")] = bias;
}

/// From clip space to texture coordinates within a part of the map, and to depths from 0 to 1.
Matrix4x4f GetClipToTextureMatrix(const Rectf& part = {0, 0, 1, 1}) {
    Matrix4x4f matrix;
    // The scale applies first, then the shift. For the part {0.5, 0, 0.5, 0.5}, clip x from -1 to
    // 1 becomes 0.75 - 0.25 = 0.5 to 0.75 + 0.25 = 1, and y becomes 0 to 0.5.
    matrix.SetTranslate({part.x + part.width / 2, part.y + part.height / 2, 0.5f});
    matrix.Scale({part.width / 2, part.height / 2, 0.5f});
    return matrix;
}

void RenderCascades(const CameraShadowSetup& setup, const Light& light, const MinMaxAABB& receiverBounds,
                    ShadowCasters& casters, ShadowMap& map) {
    constexpr Vector3f kReceiverMargin = {0.01f, 0.01f, 0.01f}; // gives flat receivers a volume
    const int count = map.splits.count;
    // Four cascades make two rows of two, two lie side by side, and one fills the map. With two, a
    // map of 2048 by 1024 has cells of 1024 by 1024.
    const int columns = count > 1 ? 2 : 1, rows = count / columns;
    const int width = map.texture->GetDataWidth() / columns, height = map.texture->GetDataHeight() / rows;
    const CascadeFitInput input = {
        .setup = setup,
        .splits = map.splits,
        .lightToWorld = light.GetLightToWorldMatrix(),
        .casterBounds = casters.GetBounds(),
        .receiverBounds = {receiverBounds.min - kReceiverMargin, receiverBounds.max + kReceiverMargin},
        .cellWidth = width,
        .cellHeight = height};
    ShadowCascadeInfo cascades[kMaxShadowCascades];
    // All cascades are fitted before the casters are assigned, because the assignment reads their
    // distances and spheres. An index here is also the caster's mask bit and the number of the
    // cell.
    for (int index = 0; index < count; ++index) cascades[index] = FitShadowCascade(input, index);
    casters.AssignCastersToCascades({cascades, size_t(count)}, light, setup);

    // The cells share one texture, so it is cleared once; clearing it inside the loop would wipe
    // the cascades drawn before.
    ActivateAndClear(*map.texture);
    for (int index = 0; index < count; ++index) {
        const ShadowCascadeInfo& cascade = cascades[index];
        const auto [center, radius] = cascade.sphere;
        map.splitSpheres[size_t(index)] = {center.x, center.y, center.z, radius * radius};
        if (!cascade.valid) continue;

        const int column = index % columns, row = index / columns;
        const Rectf cell = {float(column) / float(columns), float(row) / float(rows), 1 / float(columns),
                            1 / float(rows)};
        // Read from right to left: world to light view, to clip space, to the cell's part of the
        // atlas. Cascade 3 of 4 is in column 1 and row 1, so its coordinates run from 0.5 to 1
        // both ways.
        map.worldToShadow[size_t(index)] = GetClipToTextureMatrix(cell) * cascade.projection * cascade.view;
        SetLightCamera(cascade.view, cascade.projection, cascade.projNear, cascade.projFar);
        // The bias is in clip-space depth. The 1 flattens casters before the near plane onto it.
        SetShadowBias({-light.GetShadows().bias * cascade.projection.Get(2, 2), 1, 0, 0});
        // A single cascade keeps a clear border: what lies beyond the map is clamped to it, and is lit.
        GetGfxDevice().SetViewport(count == 1 ? RectInt{1, 1, width - 2, height - 2}
                                              : RectInt{column * width, row * height, width, height});
        casters.DrawShadowCasters(index);
    }
}

// No casters are assigned here: Collect left every mask at 1, so drawing cascade 0 draws them all.
void RenderCone(const Light& light, ShadowCasters& casters, ShadowMap& map) {
    const float near = 0.04f * light.GetRange();
    const Matrix4x4f view = light.GetSpotViewMatrix(), projection = light.GetSpotProjectionMatrix(near);
    map.worldToShadow[0] = GetClipToTextureMatrix() * projection * view;
    ActivateAndClear(*map.texture);
    SetLightCamera(view, projection, near, light.GetRange());
    SetShadowBias({light.GetShadows().bias, 0, 0, 0});
    casters.DrawShadowCasters(0);
}

void RenderCubeFaces(const Light& light, ShadowCasters& casters, ShadowMap& map) {
    // A range of 10 gives 0.01 and 10.1, and a range of 0.5 gives 0.005 and 0.505. The far plane
    // lies a little beyond the range, so that casters right at its end are not clipped.
    const float near = std::min(light.GetRange() * 0.01f, 0.01f), far = light.GetRange() * 1.01f;
    Matrix4x4f projection;
    projection.SetPerspective(90, 1, near, far);
    SetLightPositionRange(light);
    for (int face = 0; face < 6; ++face) {
        Matrix4x4f view;
        view.SetOrthoNormalBasis(kCubeFaceAxes[face][0], kCubeFaceAxes[face][1], kCubeFaceAxes[face][2]);
        // The axes went in as columns, and transposing makes them the rows that a view matrix
        // needs. The translation is added last so that it applies first: the light moves to the
        // origin, then the world turns.
        view.Transpose();
        view.Translate(-light.GetWorldPosition());
        Plane planes[kFrustumPlaneCount];
        ExtractProjectionPlanes(projection * view, planes);
        // kPlaneNear serves as a count here, which works only while the four sides come before it
        // in FrustumPlane. Each face overwrites the masks of the one before, so its casters must
        // be drawn before the next assignment.
        casters.AssignCastersToVolume({planes, kPlaneNear}); // the four sides

        ActivateAndClear(*map.texture, face);
        SetLightCamera(view, projection, near, far);
        casters.DrawShadowCasters(0);
    }
}

ShadowMap MakeEmptyMap(const CameraShadowSetup& setup, const Light& light) {
    const Camera& camera = *setup.camera;
    ShadowMap map;
    map.splits =
        ComputeCascadeSplitDistances(ChooseCascadeCount(camera, light), camera.GetNear(), setup.shadowDistance);
    // No squared distance is below a negative number, so a sphere that is not filled in later
    // contains no point.
    map.splitSpheres.fill({0, 0, 0, -MinMaxAABB::kInfinity});
    // Only the matrices past the cascade count are zeroed; with two cascades these are 2 and 3.
    for (Matrix4x4f& matrix : std::span(map.worldToShadow).subspan(size_t(map.splits.count)))
        std::ranges::fill(matrix.m, 0.f);
    return map;
}
} // namespace

ShadowMap RenderLightShadowMap(const CameraShadowSetup& setup, const ActiveLight& activeLight,
                               const MinMaxAABB& receiverBounds) {
    const Light& light = *activeLight.light;
    ShadowMap map = MakeEmptyMap(setup, light);
    // The tests that need no casters come first, as collecting them culls the scene and may run
    // scripts.
    if (receiverBounds.IsEmpty()) return map;
    const std::optional<ShadowMapFormat> format = ChooseShadowMapFormat(setup, activeLight, map.splits.count);
    if (!format) return map;

    Scratch<ShadowCasters> casters;
    casters->Collect(light, setup);
    // Scripts that ran during Collect may have destroyed the camera, which the rendering below
    // would still use.
    if (casters->IsEmpty() || setup.camera->IsDestroyed()) return map;
    map.texture = AcquireTexture(*format, light);
    if (!map.texture) return map;

    // Stays in force until the function returns, and so covers every cell and face.
    const WireframeOff wireframeOff;
    if (light.GetType() == kLightDirectional)
        RenderCascades(setup, light, receiverBounds, *casters, map);
    else if (light.GetType() == kLightPoint)
        RenderCubeFaces(light, *casters, map);
    else
        RenderCone(light, *casters, map);
    return map;
}
