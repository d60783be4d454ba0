#pragma once
#include "Runtime/Objects/Behaviour.h"
#include "Runtime/UI/CanvasBatchBuilder.h"
#include "Runtime/UI/CanvasRenderData.h"

class Camera;
class Material;

namespace UI {

class CanvasSpace;
class RectTransform;

enum class RenderMode : int32_t { ScreenSpaceOverlay, ScreenSpaceCamera, WorldSpace };

/// The root of a tree of UI elements. It lists the canvas renderers below it, batches them, and says how they are
/// shown: on top of the screen, in front of a camera, or as a thing in the world. In the first two modes it drives its
/// own RectTransform to cover the view.
///
/// An enabled canvas below another is nested: it takes the root's mode and scale, batches by itself, and is drawn at
/// its place among its parent's elements. Root canvases, and those that override sorting, are in the CanvasManager's
/// list instead. A disabled canvas hides the renderers that it would list.
class Canvas : public Behaviour {
    ENGINE_CLASS(Canvas, Behaviour, 223)
public:
    // Settings of the root canvas, also when a nested canvas is asked
    RenderMode GetRenderMode() const; // ScreenSpaceCamera without a camera counts as ScreenSpaceOverlay
    Camera* GetCamera() const;
    float GetScaleFactor() const { return GetRoot().m_ScaleFactor; } // pixels per unit
    void SetScaleFactor(float factor);
    /// A sprite with this many pixels per unit covers one canvas unit with each pixel.
    float GetReferencePixelsPerUnit() const { return GetRoot().m_ReferencePixelsPerUnit; }
    void SetReferencePixelsPerUnit(float pixels);

    bool IsRootCanvas() const { return !m_ParentCanvas; }
    const Canvas& GetRoot() const { return m_ParentCanvas ? m_ParentCanvas->GetRoot() : *this; }
    Canvas& GetSortingRoot();     // whose sorting fields apply: this canvas, or the topmost one that it is nested in
    bool GetPixelPerfect() const; // the parent canvas's setting, unless overridden here
    float GetPlaneDistance() const { return m_PlaneDistance; }
    uint32_t GetSortingLayerID() const { return m_SortingLayerID; }
    int16_t GetCachedSortingLayerValue() const { return m_CachedSortingLayerValue; }
    int16_t GetSortingOrder() const { return m_SortingOrder; }
    float GetCanvasAlpha() const;            // product of the canvas groups on this object and above
    RectTransform* GetRectTransform() const; // null on a plain Transform
    Transform& GetTransform() const { return *GetGameObject()->GetTransform(); }

    // Called by the CanvasManager in this order each frame. The first two send messages, so scripts run.
    void UpdateCanvasRectTransform(bool placeInFrontOfCamera);
    void UpdateCameraCanvasPlacement();
    void PrepareForRender(); // updates the batches of this canvas and of those nested in it
    const CanvasBatchBuilder& GetBatches() const { return m_Batches; }
    std::span<Canvas* const> GetNestedCanvases() const { return m_NestedCanvases; }

    CanvasRenderData& GetRenderData() { return m_RenderData; } // shared with the canvas renderers

    void OnTransformChanged(int changes);
    void OnCanvasHierarchyChanged();
    void CheckConsistency() override;
    void AwakeAfterLoad(AwakeMode mode) override;
    void WillBeDestroyed() override;
    unsigned GetWantedMessagesMask() const override { return kWantsOnTransformChanged; }

protected:
    void JoinManager() override;
    void LeaveManager() override;

private:
    Canvas& GetRoot() { return m_ParentCanvas ? m_ParentCanvas->GetRoot() : *this; }
    Canvas* FindParentCanvas() const;
    void UpdateParentCanvas();
    void FollowSortingFields();
    void EnterPlace();
    void LeavePlace();
    int PlaceInFrontOfCamera(); // returns what changed, as TransformChange bits

    // CanvasElementList.cpp
    void RebuildElementList();
    void ListElements(const Transform& transform, bool isHidden);
    void ListNestedCanvas(Canvas& nested);
    void OrderNestedCanvases();
    void ClearElementList();
    void AssignAbsoluteDepths(int& counter);
    void FlushDirtyRenderers();
    void UpdateNestedCanvasElements();
    MinMaxAABB GetCoveredBounds() const;
    MinMaxAABB GetBoundsIn(CanvasSpace& space) const;

    RenderMode m_RenderMode = RenderMode::WorldSpace;
    PPtr<Camera> m_Camera{0};
    float m_PlaneDistance = 100;
    bool m_PixelPerfect = false, m_OverridePixelPerfect = false;
    bool m_ReceivesEvents = true; // kept for files; nothing reads it
    bool m_OverrideSorting = false;
    uint32_t m_SortingLayerID = 0;
    int16_t m_SortingOrder = 0, m_CachedSortingLayerValue = 0;
    float m_ScaleFactor = 1, m_ReferencePixelsPerUnit = 100;

    Canvas* m_ParentCanvas = nullptr; // the nearest enabled canvas above; null for a root
    bool m_IsNested = false;          // listed by m_ParentCanvas, not by the CanvasManager
    int m_NestedOrder = -1;           // index of its placeholder in the parent's elements; -1 if it has none
    Vector<Canvas*, MemLabel::DynamicArray> m_NestedCanvases;
    CanvasRenderData m_RenderData;
    CanvasBatchBuilder m_Batches;
};

// Default materials, created on first use. Null if the device can't run their shaders.
Material* GetDefaultCanvasMaterial();
Material* GetDefaultCanvasTextMaterial();

} // namespace UI
