#pragma once
#include "ScriptApi/Graphics/RenderTexture.h"
#include "ScriptApi/Math/Color.h"
#include "ScriptApi/Math/Ray.h"
#include "ScriptApi/Math/Rect.h"
#include "ScriptApi/Object/Behaviour.h"

namespace UlmarEngine {

/// What is cleared before a camera draws.
enum class CameraClearFlags { Skybox = 1, Color = 2, SolidColor = 2, Depth = 3, Nothing = 4 };

/// By what distance transparent objects are ordered.
enum class TransparencySortMode { Default, Perspective, Orthographic };

/// Draws the scene from its game object's place, looking along z. Screen points are pixels of what it draws into,
/// viewport points go from 0 to 1 across its part of that; z is the distance along the view.
class Camera : public Behaviour {
public:
    static void Describe(Description<Camera>& type);

    /// The enabled one on a game object with the tag "MainCamera", or null.
    static Ref<Camera> main();
    static int32_t allCamerasCount(); ///< of those that are enabled
    /// Fills the array in the order of drawing: first those that draw to the screen, then those that draw into
    /// textures, then nulls. Returns how many cameras there are; an array that is too short for them is an
    /// ArgumentException.
    static int32_t GetAllCameras(Array<Ref<Camera>>& cameras);

    float fieldOfView() const; ///< of a perspective camera, from top to bottom, in degrees
    void SetFieldOfView(float degrees);
    float nearClipPlane() const;
    void SetNearClipPlane(float distance);
    float farClipPlane() const;
    void SetFarClipPlane(float distance);
    bool orthographic() const; ///< or perspective
    void SetOrthographic(bool orthographic);
    bool isOrthoGraphic() const { return orthographic(); }
    float orthographicSize() const; ///< half the height of what an orthographic camera sees
    void SetOrthographicSize(float size);
    TransparencySortMode transparencySortMode() const;
    void SetTransparencySortMode(TransparencySortMode mode);

    float depth() const; ///< lower ones draw first
    void SetDepth(float depth);
    int32_t cullingMask() const; ///< bit n: layer n is drawn
    void SetCullingMask(int32_t layers);
    int32_t eventMask() const; ///< bit n: objects on layer n hear of the mouse through this camera
    void SetEventMask(int32_t layers);
    CameraClearFlags clearFlags() const;
    void SetClearFlags(CameraClearFlags flags);
    void SetBackgroundColor(const Color& color);

    Rect rect() const; ///< its part of the target, from 0 to 1
    void SetRect(const Rect& rect);
    Rect pixelRect() const;
    Ref<RenderTexture> targetTexture() const; ///< null when it draws to the screen

    Vector3 WorldToScreenPoint(const Vector3& position) const;
    Vector3 WorldToViewportPoint(const Vector3& position) const;
    Vector3 ViewportToWorldPoint(const Vector3& position) const;
    Vector3 ScreenToWorldPoint(const Vector3& position) const;
    Vector3 ScreenToViewportPoint(const Vector3& position) const;
    Ray ScreenPointToRay(const Vector3& position) const; ///< from the near clip plane
};

} // namespace UlmarEngine
