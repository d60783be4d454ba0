#include "Runtime/Camera/CameraUtilities.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Math/FloatToInt.h"
#include "Runtime/Screen/ScreenManager.h"
#include "Runtime/Textures/RenderTexture.h"

RectInt RoundRectToPixels(const Rectf& rect) {
    const float x = std::floor(rect.x + 0.5f), y = std::floor(rect.y + 0.5f);
    const float right = std::trunc(rect.GetXMax() + 0.5f), top = std::trunc(rect.GetYMax() + 0.5f);
    return {FloatToInt(x), FloatToInt(y), FloatToInt(right - x), FloatToInt(top - y)};
}

RectInt FlipRectYForCurrentTarget(GfxDevice& device, const RectInt& rect) {
    const bool startsAtBottom = device.UsesOpenGLTextureCoords() && !device.GetInvertProjectionMatrix();
    if (startsAtBottom || GetActiveRenderTexture()) return rect;
    const int targetHeight =
        device.GetRenderer() == kGfxRendererMetal ? device.GetActiveTargetHeight() : GetScreenManager().GetHeight();
    const int top = targetHeight - rect.y, bottom = top - rect.height;
    const int y = std::max(0, std::min(bottom, top));
    return {rect.x, y, rect.width, std::max(bottom, top) - y};
}

void SetGLViewport(const Rectf& pixelRect) {
    GfxDevice& device = GetGfxDevice();
    device.SetViewport(FlipRectYForCurrentTarget(device, RoundRectToPixels(pixelRect)));
}

Matrix4x4f LoadPixelMatrixForRect(const Rectf& rect) {
    Matrix4x4f projection;
    projection.SetOrtho(rect.x, rect.GetXMax(), rect.y, rect.GetYMax(), kScreenSpaceNear, kScreenSpaceFar);
    return projection;
}

static constexpr float kHalfTexel = 0.5f;
static float GetHalfTexelY() { return GetActiveRenderTexture() ? kHalfTexel : -kHalfTexel; }

void LoadPixelMatrix(const Rectf& rect, GfxDevice& device, bool setViewIdentity, bool negateYOffset) {
    Matrix4x4f projection = LoadPixelMatrixForRect(rect);
    if (device.UsesHalfTexelOffset()) {
        projection.Get(0, 3) -= kHalfTexel * projection.Get(0, 0);
        projection.Get(1, 3) -= (negateYOffset ? -GetHalfTexelY() : GetHalfTexelY()) * projection.Get(1, 1);
    }
    device.SetProjectionMatrix(projection);
    if (setViewIdentity) device.SetViewMatrix({});
}

void SetupPixelCorrectCoordinates() {
    const Rectf& window = GetRenderManager().GetWindowRect();
    SetGLViewport(window);
    LoadPixelMatrix(window, GetGfxDevice(), true, false);
}

void LoadFullScreenOrthoMatrix(GfxDevice& device, float near, float far, bool noHalfTexelOffset) {
    float left = 0, bottom = 0;
    if (device.UsesHalfTexelOffset() && !noHalfTexelOffset) {
        const RectInt viewport = device.GetViewport();
        left = kHalfTexel / float(viewport.width);
        bottom = GetHalfTexelY() / float(viewport.height);
    }
    Matrix4x4f projection;
    projection.SetOrtho(left, left + 1, bottom, bottom + 1, near, far);
    device.SetProjectionMatrix(projection);
    device.SetViewMatrix({});
}

void ExtractProjectionPlanes(const Matrix4x4f& matrix, std::span<Plane, 6> planes) {
    for (int i = 0; i < 6; ++i) { // Gribb and Hartmann: the last row plus or minus each of the others
        const float side = i % 2 ? -1 : 1;
        auto term = [&](int column) { return matrix.Get(3, column) + side * matrix.Get(i / 2, column); };
        const Vector3f normal = {term(0), term(1), term(2)};
        const float scale = 1 / Magnitude(normal);
        planes[size_t(i)] = {normal * scale, term(3) * scale};
    }
}

void SetClippingPlaneShaderProps(GfxDevice& device) {
    Plane planes[6];
    ExtractProjectionPlanes(device.GetProjectionMatrix() * device.GetViewMatrix(), planes);
    Vector4f* value = &device.GetBuiltinParamValues().vectors[BuiltinVector("ulmar_CameraWorldClipPlanes0")];
    for (const Plane& plane : planes) *value++ = {plane.normal.x, plane.normal.y, plane.normal.z, plane.distance};
}

static void RestoreViewAndProjection(const Matrix4x4f& view, const Matrix4x4f& projection) {
    GfxDevice& device = GetGfxDevice();
    device.SetProjectionMatrix(projection);
    device.SetViewMatrix(view);
    SetClippingPlaneShaderProps(device);
}

DeviceViewProjMatricesState::DeviceViewProjMatricesState()
    : m_View(GetGfxDevice().GetViewMatrix()),
      m_Projection(GetGfxDevice().GetProjectionMatrix()) {}

DeviceViewProjMatricesState::~DeviceViewProjMatricesState() { RestoreViewAndProjection(m_View, m_Projection); }

DeviceMVPMatricesState::DeviceMVPMatricesState()
    : m_World(GetGfxDevice().GetWorldMatrix()),
      m_View(GetGfxDevice().GetViewMatrix()),
      m_Projection(GetGfxDevice().GetProjectionMatrix()) {}

DeviceMVPMatricesState::~DeviceMVPMatricesState() {
    RestoreViewAndProjection(m_View, m_Projection);
    GetGfxDevice().SetWorldMatrix(m_World); // last, since a new view resets it
}
