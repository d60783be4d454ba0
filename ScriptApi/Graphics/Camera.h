#pragma once
#include "ScriptApi/Graphics/RenderTexture.h"
#include "ScriptApi/Math/Color.h"
#include "ScriptApi/Math/Ray.h"
#include "ScriptApi/Math/Rect.h"
#include "ScriptApi/Object/Behaviour.h"

namespace UlmarEngine {

/// What is cleared before a camera draws.
enum class CameraClearFlags { Skybox = 1, Color = 2, SolidColor = 2, Depth = 3, Nothing = 4 };

/// Transparent objects are sorted by their distance to the camera (Perspective) or along its view direction
/// (Orthographic). Default follows the camera's projection.
enum class TransparencySortMode { Default, Perspective, Orthographic };

/// Draws the scene from its game object's position, looking along its z axis. Screen points are in pixels of the render
/// target, viewport points run from 0 to 1 across the camera's part of it; z is the distance along the view direction.
class Camera : public Behaviour {
public:
    static void Describe(Description<Camera>& type);

    /// The enabled camera on a game object with the tag "MainCamera", or null. A level tags it by
    /// `eye->SetTag("MainCamera")`.
    static Ref<Camera> main();
    static int32_t allCamerasCount(); ///< counts enabled cameras
    /// Fills the array with the enabled cameras in drawing order: first those that draw to the screen, then those that
    /// draw into textures, then nulls. Returns the number of cameras. Throws ArgumentException if the array is too
    /// short for them.
    static int32_t GetAllCameras(Array<Ref<Camera>>& cameras);

    float fieldOfView() const; ///< vertical, in degrees; applies to perspective cameras
    void SetFieldOfView(float degrees);
    float nearClipPlane() const;
    void SetNearClipPlane(float distance);
    float farClipPlane() const;
    void SetFarClipPlane(float distance);
    bool orthographic() const; ///< false for a perspective camera
    void SetOrthographic(bool orthographic);
    bool isOrthoGraphic() const { return orthographic(); }
    float orthographicSize() const; ///< half the height of an orthographic camera's view, in world units
    void SetOrthographicSize(float size);
    TransparencySortMode transparencySortMode() const;
    void SetTransparencySortMode(TransparencySortMode mode);

    float depth() const; ///< cameras with a lower depth draw first
    void SetDepth(float depth);
    int32_t cullingMask() const; ///< bit n is set if layer n is drawn
    void SetCullingMask(int32_t layers);
    int32_t eventMask() const; ///< bit n is set if objects on layer n get mouse messages through this camera
    void SetEventMask(int32_t layers);
    CameraClearFlags clearFlags() const;
    void SetClearFlags(CameraClearFlags flags);
    void SetBackgroundColor(const Color& color);

    Rect rect() const; ///< the camera's part of its render target, from 0 to 1
    void SetRect(const Rect& rect);
    Rect pixelRect() const;
    Ref<RenderTexture> targetTexture() const; ///< null if the camera draws to the screen

    Vector3 WorldToScreenPoint(const Vector3& position) const;
    Vector3 WorldToViewportPoint(const Vector3& position) const;
    Vector3 ViewportToWorldPoint(const Vector3& position) const;
    Vector3 ScreenToWorldPoint(const Vector3& position) const;
    Vector3 ScreenToViewportPoint(const Vector3& position) const;
    Ray ScreenPointToRay(const Vector3& position) const; ///< starts on the near clip plane
};

} // namespace UlmarEngine
