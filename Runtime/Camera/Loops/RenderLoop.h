#pragma once
#include "Runtime/Camera/Effects/ImageFilters.h"
#include "Runtime/Camera/Loops/RenderObjectData.h"
#include "Runtime/Camera/RenderingPath.h"
#include "Runtime/Math/Geometry/Rect.h"
#include "Runtime/Math/Matrix4x4.h"

class Camera;
struct CameraShadowSetup;
struct CullResults;

/// What the render loops know of the camera that they draw for. Each camera owns one. The snapshots and lists hold from
/// PrepareFrame to the end of the camera's render; the lists keep their memory from frame to frame.
struct RenderLoop : Labeled<MemLabel::Renderer> {
    explicit RenderLoop(Camera& owner) : camera(owner) {}

    void PrepareFrame(bool skipRenderables, bool hasReplacement);
    void RenderImageEffects(RenderTexture* target, bool opaqueOnly);
    void AddTempRenderTexture(RenderTexture* texture); // a pooled one, which CleanupAfterRendering gives back
    void CleanupAfterRendering();

    /// The sort key of transparent objects. Larger is nearer.
    float GetNearness(const Vector3f& center) const {
        return sortOrthographic ? worldToCamera.TransformPoint(center).z : -SqrMagnitude(center - cameraPosition);
    }

    Camera& camera;
    CullResults* cullResults = nullptr; // null outside DoRenderLoop, and so is cameraShadowSetup
    const CameraShadowSetup* cameraShadowSetup = nullptr;

    Matrix4x4f worldToCamera;
    Rectf renderRectangle; // pixels
    Vector3f cameraPosition;
    bool sortOrthographic = false; // transparent objects are sorted by depth, not by distance
    bool skipCameraRenderables = false;
    bool hasReplacementShader = false;
    int firstQueue = 0, endQueue = 0; // the camera renderables in [first, end) are drawn with the current list

    RenderObjectList opaqueObjects, transparentObjects;
    RenderObjectList forwardFallbackObjects; // the opaque ones that the deferred loop can't draw
    ImageFilters imageFilters;

private:
    Vector<RenderTexture*, MemLabel::DynamicArray> m_TempRenderTextures;
};

/// Draws the culled scene into the camera's current target: opaque objects by the path's loop, the sky, the opaque
/// image filters, then transparent objects.
void DoRenderLoop(RenderLoop& loop, RenderingPath path, CullResults& results, bool skipCameraRenderables);
