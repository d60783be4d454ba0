/*
 * Forwards the camera's settings, queries and point conversions to engine functions that are found
 * by name. A member hands itself and its arguments to a file-local Native object and returns the
 * result, so the values live in the engine and Camera adds no fields of its own. Enumerations
 * cross this border as int32_t and are cast on the way. Describe makes the settable properties
 * known to the type system, where they can be looked up by name.
 */
#include "ScriptApi/Graphics/Camera.h"

namespace UlmarEngine {
namespace {
// Getters take a const camera, so that const members can pass themselves on.
template <class T> using CameraGetter = Native<T(const Camera*)>;
template <class T> using CameraSetter = Native<void(Camera*, T)>;
using Converter = Native<Vector3(const Camera*, const Vector3&)>;

// The string is the key of the binding and must match the engine's name exactly; the C++ name
// beside it is free to differ.
Native<Ref<Camera>()> getMain{"UlmarEngine.Camera::get_main"};
Native<int32_t()> getAllCamerasCount{"UlmarEngine.Camera::get_allCamerasCount"};
// The engine writes into the caller's array, and the returned number tells how many entries are
// cameras.
Native<int32_t(Array<Ref<Camera>>&)> getAllCameras{"UlmarEngine.Camera::GetAllCameras"};

CameraGetter<float> getFieldOfView{"UlmarEngine.Camera::get_fieldOfView"};
CameraSetter<float> setFieldOfView{"UlmarEngine.Camera::set_fieldOfView"};
CameraGetter<float> getNearClipPlane{"UlmarEngine.Camera::get_nearClipPlane"};
CameraSetter<float> setNearClipPlane{"UlmarEngine.Camera::set_nearClipPlane"};
CameraGetter<float> getFarClipPlane{"UlmarEngine.Camera::get_farClipPlane"};
CameraSetter<float> setFarClipPlane{"UlmarEngine.Camera::set_farClipPlane"};
CameraGetter<bool> getOrthographic{"UlmarEngine.Camera::get_orthographic"};
CameraSetter<bool> setOrthographic{"UlmarEngine.Camera::set_orthographic"};
CameraGetter<float> getOrthographicSize{"UlmarEngine.Camera::get_orthographicSize"};
CameraSetter<float> setOrthographicSize{"UlmarEngine.Camera::set_orthographicSize"};
// The enumeration travels as a plain number here; the members do the casts.
CameraGetter<int32_t> getTransparencySortMode{"UlmarEngine.Camera::get_transparencySortMode"};
CameraSetter<int32_t> setTransparencySortMode{"UlmarEngine.Camera::set_transparencySortMode"};

CameraGetter<float> getDepth{"UlmarEngine.Camera::get_depth"};
CameraSetter<float> setDepth{"UlmarEngine.Camera::set_depth"};
CameraGetter<int32_t> getCullingMask{"UlmarEngine.Camera::get_cullingMask"};
CameraSetter<int32_t> setCullingMask{"UlmarEngine.Camera::set_cullingMask"};
CameraGetter<int32_t> getEventMask{"UlmarEngine.Camera::get_eventMask"};
CameraSetter<int32_t> setEventMask{"UlmarEngine.Camera::set_eventMask"};
CameraGetter<int32_t> getClearFlags{"UlmarEngine.Camera::get_clearFlags"};
CameraSetter<int32_t> setClearFlags{"UlmarEngine.Camera::set_clearFlags"};
// In this file, natives that pass a Color, Rect, Vector3 or Ray have names that start with
// INTERNAL_, so a name can't be derived from the property alone.
CameraSetter<const Color&> setBackgroundColor{"UlmarEngine.Camera::INTERNAL_set_backgroundColor"};

CameraGetter<Rect> getCameraRect{"UlmarEngine.Camera::INTERNAL_get_rect"};
CameraSetter<const Rect&> setRect{"UlmarEngine.Camera::INTERNAL_set_rect"};
CameraGetter<Rect> getPixelRect{"UlmarEngine.Camera::INTERNAL_get_pixelRect"};
CameraGetter<Ref<RenderTexture>> getTargetTexture{"UlmarEngine.Camera::get_targetTexture"};

// These natives differ from the members that call them only in the case of the first letter. All
// five converters share one signature, so a mixed-up name would still compile.
Converter worldToScreenPoint{"UlmarEngine.Camera::INTERNAL_CALL_WorldToScreenPoint"};
Converter worldToViewportPoint{"UlmarEngine.Camera::INTERNAL_CALL_WorldToViewportPoint"};
Converter viewportToWorldPoint{"UlmarEngine.Camera::INTERNAL_CALL_ViewportToWorldPoint"};
Converter screenToWorldPoint{"UlmarEngine.Camera::INTERNAL_CALL_ScreenToWorldPoint"};
Converter screenToViewportPoint{"UlmarEngine.Camera::INTERNAL_CALL_ScreenToViewportPoint"};
Native<Ray(const Camera*, const Vector3&)> screenPointToRay{"UlmarEngine.Camera::INTERNAL_CALL_ScreenPointToRay"};
} // namespace

// These names are used for lookup at run time: a stored listener of an event with one float can
// name "set_fieldOfView", which UlmarEventBase resolves through the property. Renaming a property
// would break such listeners. The read-only members, such as pixelRect and targetTexture, are not
// registered.
void Camera::Describe(Description<Camera>& type) {
    type.Class<Behaviour>("UlmarEngine.Camera");
    type.Property("fieldOfView", &Camera::fieldOfView, &Camera::SetFieldOfView);
    type.Property("nearClipPlane", &Camera::nearClipPlane, &Camera::SetNearClipPlane);
    type.Property("farClipPlane", &Camera::farClipPlane, &Camera::SetFarClipPlane);
    type.Property("orthographic", &Camera::orthographic, &Camera::SetOrthographic);
    type.Property("orthographicSize", &Camera::orthographicSize, &Camera::SetOrthographicSize);
    type.Property("transparencySortMode", &Camera::transparencySortMode, &Camera::SetTransparencySortMode);
    type.Property("depth", &Camera::depth, &Camera::SetDepth);
    type.Property("cullingMask", &Camera::cullingMask, &Camera::SetCullingMask);
    type.Property("eventMask", &Camera::eventMask, &Camera::SetEventMask);
    type.Property("clearFlags", &Camera::clearFlags, &Camera::SetClearFlags);
    type.Property("rect", &Camera::rect, &Camera::SetRect);
    // The null getter makes this property write-only, in line with the class, which has no getter
    // for the color.
    type.Property("backgroundColor", nullptr, &Camera::SetBackgroundColor);
}

Ref<Camera> Camera::main() { return getMain(); }
int32_t Camera::allCamerasCount() {
    return getAllCamerasCount ? getAllCamerasCount() : 0; // the native is unbound in an engine without cameras
}
int32_t Camera::GetAllCameras(Array<Ref<Camera>>& cameras) {
    // Checked before the engine writes anything. With three enabled cameras an array of two
    // throws, while arrays of three or five are accepted.
    if (cameras.Count() < allCamerasCount())
        throw ArgumentException("Passed in array to fill with cameras is to small to hold the number of cameras. Use "
                                "Camera.allCamerasCount to get the needed size.");
    return getAllCameras(cameras);
}

float Camera::fieldOfView() const { return getFieldOfView(this); }
void Camera::SetFieldOfView(float degrees) { setFieldOfView(this, degrees); }
float Camera::nearClipPlane() const { return getNearClipPlane(this); }
void Camera::SetNearClipPlane(float distance) { setNearClipPlane(this, distance); }
float Camera::farClipPlane() const { return getFarClipPlane(this); }
void Camera::SetFarClipPlane(float distance) { setFarClipPlane(this, distance); }
bool Camera::orthographic() const { return getOrthographic(this); }
void Camera::SetOrthographic(bool orthographic) { setOrthographic(this, orthographic); }
float Camera::orthographicSize() const { return getOrthographicSize(this); }
void Camera::SetOrthographicSize(float size) { setOrthographicSize(this, size); }
// The cast relies on the order of the enumerators: 0 is Default, 1 Perspective and 2 Orthographic.
// Reordering them would change what the engine's numbers mean. A number outside this range is
// passed on unchanged.
TransparencySortMode Camera::transparencySortMode() const {
    return TransparencySortMode(getTransparencySortMode(this));
}
void Camera::SetTransparencySortMode(TransparencySortMode mode) { setTransparencySortMode(this, int32_t(mode)); }

float Camera::depth() const { return getDepth(this); }
void Camera::SetDepth(float depth) { setDepth(this, depth); }
int32_t Camera::cullingMask() const { return getCullingMask(this); }
// One bit per layer: layers 0 and 3 together are 1 | 8 = 9, and 0 draws no layer.
void Camera::SetCullingMask(int32_t layers) { setCullingMask(this, layers); }
int32_t Camera::eventMask() const { return getEventMask(this); }
// Set apart from the culling mask, so changing which layers are drawn doesn't pass a new mask for
// mouse messages.
void Camera::SetEventMask(int32_t layers) { setEventMask(this, layers); }
// Color and SolidColor are both 2, so a camera set to either compares equal to both when read
// back.
CameraClearFlags Camera::clearFlags() const { return CameraClearFlags(getClearFlags(this)); }
void Camera::SetClearFlags(CameraClearFlags flags) { setClearFlags(this, int32_t(flags)); }
void Camera::SetBackgroundColor(const Color& color) { setBackgroundColor(this, color); }

Rect Camera::rect() const { return getCameraRect(this); }
// Fractions of the render target, not pixels: the right half is x 0.5, y 0, width 0.5, height 1.
// The result in pixels is read through pixelRect.
void Camera::SetRect(const Rect& rect) { setRect(this, rect); }
Rect Camera::pixelRect() const { return getPixelRect(this); }
Ref<RenderTexture> Camera::targetTexture() const { return getTargetTexture(this); }

Vector3 Camera::WorldToScreenPoint(const Vector3& position) const { return worldToScreenPoint(this, position); }
Vector3 Camera::WorldToViewportPoint(const Vector3& position) const { return worldToViewportPoint(this, position); }
// For a camera at the origin without rotation, (0.5, 0.5, 10) is the middle of the view at
// distance 10, which is the world point (0, 0, 10).
Vector3 Camera::ViewportToWorldPoint(const Vector3& position) const { return viewportToWorldPoint(this, position); }
Vector3 Camera::ScreenToWorldPoint(const Vector3& position) const { return screenToWorldPoint(this, position); }
// If the camera covers the right half of a target 800 pixels wide, its part starts at pixel 400,
// and x = 600 becomes (600 - 400) / 400 = 0.5.
Vector3 Camera::ScreenToViewportPoint(const Vector3& position) const { return screenToViewportPoint(this, position); }
Ray Camera::ScreenPointToRay(const Vector3& position) const { return screenPointToRay(this, position); }

} // namespace UlmarEngine
