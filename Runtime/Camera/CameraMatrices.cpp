#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/CameraUtilities.h"
#include "Runtime/Camera/Loops/RenderLoop.h"
#include "Runtime/Objects/Transform.h"

// A camera's matrices, and the conversions between world, screen and viewport.

static constexpr float kMinClipW = 1e-7f; // points with a smaller |w| are too near to the camera's plane to project

// If a script destroys the camera during its render, the render goes on to its end with the last pose.

Vector3f Camera::GetPosition() const {
    return IsDestroyed() ? m_LastPosition : GetGameObject()->GetTransform()->GetPosition();
}

float Camera::GetNearness(const Vector3f& center) const { return m_RenderLoop->GetNearness(center); }

const Matrix4x4f& Camera::GetWorldToCameraMatrix() const {
    if (m_WorldToCameraDirty && m_ImplicitWorldToCamera && !IsDestroyed()) {
        m_WorldToCamera.SetScale({1, 1, -1});
        MultiplyMatrixInPlace(m_WorldToCamera,
                              GetGameObject()->GetTransform()->GetInverseWorldRotationTranslationMatrix());
    }
    m_WorldToCameraDirty = false;
    return m_WorldToCamera;
}

static Matrix4x4f Inverse(const Matrix4x4f& matrix) { // all zeros for a singular matrix
    Matrix4x4f inverse;
    Matrix4x4f::Invert(matrix, inverse);
    return inverse;
}

Matrix4x4f Camera::GetCameraToWorldMatrix() const { return Inverse(GetWorldToCameraMatrix()); }

const Matrix4x4f& Camera::GetProjectionMatrix() const {
    if (m_ProjectionDirty && m_ImplicitProjection) m_Projection = GetProjectionMatrixForNearFar(m_NearClip, m_FarClip);
    m_ProjectionDirty = false;
    return m_Projection;
}

const Matrix4x4f& Camera::GetWorldToClipMatrix() const {
    if (m_WorldToClipDirty) m_WorldToClip = GetProjectionMatrix() * GetWorldToCameraMatrix();
    m_WorldToClipDirty = false;
    return m_WorldToClip;
}

void Camera::SetWorldToCameraMatrix(const Matrix4x4f& matrix) {
    m_WorldToCamera = matrix;
    m_ImplicitWorldToCamera = false;
    m_WorldToClipDirty = true;
}

void Camera::SetProjectionMatrix(const Matrix4x4f& matrix) {
    m_Projection = matrix;
    m_ImplicitProjection = false;
    m_WorldToClipDirty = true;
    const bool isOblique = matrix.Get(2, 0) != 0 || matrix.Get(2, 1) != 0;
    if (isOblique) return;
    m_CullingProjection = matrix;
    m_ImplicitCullingProjection = false;
}

void Camera::ResetProjectionMatrix() {
    m_ImplicitProjection = m_ImplicitCullingProjection = true;
    m_ProjectionDirty = m_WorldToClipDirty = true;
}

Matrix4x4f Camera::GetProjectionMatrixForNearFar(float near, float far) const {
    Matrix4x4f projection;
    const float halfHeight = m_OrthographicSize, halfWidth = m_OrthographicSize * m_Aspect;
    if (m_Orthographic)
        projection.SetOrtho(-halfWidth, halfWidth, -halfHeight, halfHeight, near, far);
    else
        projection.SetPerspective(m_FieldOfView, m_Aspect, near, far);
    return projection;
}

Matrix4x4f Camera::GetProjectionMatrixForNear(float near) const {
    if (m_ImplicitCullingProjection) return GetProjectionMatrixForNearFar(near, m_FarClip);
    const Matrix4x4f& kept = m_CullingProjection;
    const float width = 2 * near / kept.Get(0, 0), height = 2 * near / kept.Get(1, 1);
    const float right = (kept.Get(0, 2) + 1) / 2 * width, top = (kept.Get(1, 2) + 1) / 2 * height;
    Matrix4x4f projection;
    projection.SetFrustum(right - width, right, top, top - height, near, m_FarClip);
    return projection;
}

static bool HasDiagonalBasis(const Matrix4x4f& matrix) {
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            if (row != column && matrix.Get(row, column) != 0) return false;
    return true;
}

/// The distance term of the near (side 1) or far (side -1) plane in camera space.
static float GetDepthPlaneDistance(const Matrix4x4f& projection, float side) {
    auto term = [&](int column) { return projection.Get(3, column) + side * projection.Get(2, column); };
    return term(3) / Magnitude(Vector3f{term(0), term(1), term(2)});
}

float Camera::GetProjectionNear() const {
    return !m_ImplicitProjection && HasDiagonalBasis(m_Projection) ? -GetDepthPlaneDistance(m_Projection, 1)
                                                                   : m_NearClip;
}

float Camera::GetProjectionFar() const {
    return !m_ImplicitProjection && HasDiagonalBasis(m_Projection) ? GetDepthPlaneDistance(m_Projection, -1)
                                                                   : m_FarClip;
}

// ---- Conversions

static Vector3f GetViewDirection(const Matrix4x4f& cameraToWorld) { return -cameraToWorld.GetAxis(2); }

Vector3f Camera::WorldToScreenPoint(const Vector3f& point, bool* ok) const {
    const Vector4f clip = GetWorldToClipMatrix().Transform({point.x, point.y, point.z, 1});
    const bool isProjectable = std::abs(clip.w) > kMinClipW;
    if (ok) *ok = isProjectable;
    if (!isProjectable) return {};
    const RectInt rect = RoundRectToPixels(GetPixelRect());
    const Matrix4x4f cameraToWorld = GetCameraToWorldMatrix();
    return {float(rect.x) + (clip.x / clip.w + 1) * float(rect.width) / 2,
            float(rect.y) + (clip.y / clip.w + 1) * float(rect.height) / 2,
            Dot(point - cameraToWorld.GetPosition(), GetViewDirection(cameraToWorld))};
}

Vector3f Camera::WorldToViewportPoint(const Vector3f& point) const {
    return ScreenToViewportPoint(WorldToScreenPoint(point));
}

Vector3f Camera::ScreenToViewportPoint(const Vector3f& point) const {
    const Rectf rect = GetPixelRect();
    return {(point.x - rect.x) / rect.width, (point.y - rect.y) / rect.height, point.z};
}

std::optional<Vector3f> Camera::Unproject(const Vector3f& screenPoint) const {
    constexpr float kProbeDepth = 0.95f; // in clip space; any point on the pixel's ray would do
    constexpr float kMinViewDistance = 1e-6f;
    const RectInt rect = RoundRectToPixels(GetPixelRect());
    const Matrix4x4f clipToWorld = Inverse(GetWorldToClipMatrix());
    const Vector4f probe =
        clipToWorld.Transform({(screenPoint.x - float(rect.x)) * 2 / float(rect.width) - 1,
                               (screenPoint.y - float(rect.y)) * 2 / float(rect.height) - 1, kProbeDepth, 1});
    if (!(std::abs(probe.w) > kMinClipW)) return {};

    const Matrix4x4f cameraToWorld = GetCameraToWorldMatrix();
    const Vector3f eye = cameraToWorld.GetPosition(), forward = GetViewDirection(cameraToWorld);
    const Vector3f onRay = Vector3f{probe.x, probe.y, probe.z} / probe.w;
    const float distance = Dot(onRay - eye, forward);
    if (!(std::abs(distance) >= kMinViewDistance)) return {};

    // Read from the projection itself, as the inverse's last row is (0, 0, 0, 1) only up to rounding.
    const Matrix4x4f& projection = GetProjectionMatrix();
    const bool hasParallelRays = projection.Get(3, 0) == 0 && projection.Get(3, 1) == 0 && projection.Get(3, 2) == 0;
    if (hasParallelRays) return onRay + forward * (screenPoint.z - distance);
    return eye + (onRay - eye) * (screenPoint.z / distance);
}

Vector3f Camera::ScreenToWorldPoint(const Vector3f& point) const { return Unproject(point).value_or(Vector3f{}); }

Vector3f Camera::ViewportToWorldPoint(const Vector3f& point) const {
    const Rectf rect = GetPixelRect();
    return ScreenToWorldPoint({rect.x + point.x * rect.width, rect.y + point.y * rect.height, point.z});
}

Vector3f Camera::ViewportToCameraPoint(const Vector3f& point) const {
    const Vector3f clip = {2 * point.x - 1, 2 * point.y - 1, 2 * (point.z - m_NearClip) / m_FarClip - 1};
    const Vector3f inCamera = Inverse(GetProjectionMatrix()).ProjectPoint(clip);
    return {inCamera.x, inCamera.y, point.z};
}

Ray Camera::ScreenPointToRay(const Vector2f& point) const {
    constexpr float kSecondPointDistance = 1000; // far enough for an exact direction
    const auto origin = Unproject({point.x, point.y, m_NearClip});
    if (origin && m_Orthographic) return {*origin, Normalize(GetViewDirection(GetCameraToWorldMatrix()))};
    const auto farther = Unproject({point.x, point.y, m_NearClip + kSecondPointDistance});
    if (origin && farther) return {*origin, Normalize(*farther - *origin)};
    return {GetPosition(), {0, 0, 1}};
}

float Camera::CalculateWidthAtDistance(float distance) const {
    return Magnitude(ViewportToWorldPoint({1, 0, distance}) - ViewportToWorldPoint({0, 0, distance}));
}

float Camera::CalculateFarPlaneWorldSpaceLength() const { return CalculateWidthAtDistance(m_FarClip); }
float Camera::CalculateNearPlaneWorldSpaceLength() const { return CalculateWidthAtDistance(m_NearClip); }
