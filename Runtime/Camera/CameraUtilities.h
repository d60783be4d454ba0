#pragma once
#include "Runtime/Math/Geometry/Plane.h"
#include "Runtime/Math/Geometry/Rect.h"
#include "Runtime/Math/Matrix4x4.h"
#include <span>

class GfxDevice;

/// Rounds the edges, not the size, so that neighbouring viewports neither overlap nor leave a gap.
RectInt RoundRectToPixels(const Rectf& rect);
/// Converts a rectangle whose y grows upwards for the current target, where y may grow downwards.
RectInt FlipRectYForCurrentTarget(GfxDevice& device, const RectInt& rect);
void SetGLViewport(const Rectf& pixelRect); // rounds the rectangle, and flips it where the target needs it

// Orthographic projections for drawing in the plane of the screen
constexpr float kScreenSpaceNear = -1, kScreenSpaceFar = 100;
Matrix4x4f LoadPixelMatrixForRect(const Rectf& rect); // one unit is one pixel
void LoadPixelMatrix(const Rectf& rect, GfxDevice& device, bool setViewIdentity, bool negateYOffset);
void SetupPixelCorrectCoordinates(); // viewport and matrices, over the whole window
/// Coordinates from 0 to 1 cover the viewport; the view matrix becomes the identity.
void LoadFullScreenOrthoMatrix(GfxDevice& device, float near = kScreenSpaceNear, float far = kScreenSpaceFar,
                               bool noHalfTexelOffset = false);

/// Gets the planes of a projection or view-projection matrix: normalised, facing inwards, in the order of FrustumPlane.
void ExtractProjectionPlanes(const Matrix4x4f& matrix, std::span<Plane, 6> planes);
void SetClippingPlaneShaderProps(GfxDevice& device); // tells shaders the planes of the device's matrices

/// Puts the device's view and projection back when it ends.
class DeviceViewProjMatricesState {
public:
    DeviceViewProjMatricesState();
    ~DeviceViewProjMatricesState();
    DeviceViewProjMatricesState(const DeviceViewProjMatricesState&) = delete;
    const Matrix4x4f& GetView() const { return m_View; }
    const Matrix4x4f& GetProjection() const { return m_Projection; }

private:
    Matrix4x4f m_View, m_Projection;
};

/// Puts the device's world, view and projection back when it ends.
class DeviceMVPMatricesState {
public:
    DeviceMVPMatricesState();
    ~DeviceMVPMatricesState();
    DeviceMVPMatricesState(const DeviceMVPMatricesState&) = delete;
    const Matrix4x4f& GetView() const { return m_View; }
    const Matrix4x4f& GetProjection() const { return m_Projection; }

private:
    Matrix4x4f m_World, m_View, m_Projection;
};
