#pragma once
#include "Runtime/Math/Geometry/Plane.h"
#include "Runtime/Math/Geometry/Rect.h"
#include "Runtime/Math/Matrix4x4.h"
#include <span>

class GfxDevice;

/// Rounds the edges, not the size, so that neighbouring viewports neither overlap nor leave a gap.
RectInt RoundRectToPixels(const Rectf& rect);
/// From a bottom-up to a top-down origin, where the current target has that.
RectInt FlipRectYForCurrentTarget(GfxDevice& device, const RectInt& rect);
void SetGLViewport(const Rectf& pixelRect); // rounded and flipped

// Orthographic projections for drawing in the plane of the screen
constexpr float kScreenSpaceNear = -1, kScreenSpaceFar = 100;
Matrix4x4f LoadPixelMatrixForRect(const Rectf& rect); // one unit is one pixel
void LoadPixelMatrix(const Rectf& rect, GfxDevice& device, bool setViewIdentity, bool negateYOffset);
void SetupPixelCorrectCoordinates(); // viewport and matrices, over the whole window
/// The viewport goes from 0 to 1 both ways; the view becomes the identity.
void LoadFullScreenOrthoMatrix(GfxDevice& device, float near = kScreenSpaceNear, float far = kScreenSpaceFar,
                               bool noHalfTexelOffset = false);

/// Of a projection or a view-projection matrix: normalised, facing inwards, in the order of FrustumPlane.
void ExtractProjectionPlanes(const Matrix4x4f& matrix, std::span<Plane, 6> planes);
void SetClippingPlaneShaderProps(GfxDevice& device); // those of the device's matrices, for shaders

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

/// The same, and the world matrix.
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
