#pragma once
#include "ScriptApi/EventSystems/BaseRaycaster.h"
#include "ScriptApi/Object/LayerMask.h"
#include "ScriptApi/UI/Graphic.h"

namespace UlmarEngine::UI {

/// Put on a canvas: lets its graphics receive pointer events. A nested canvas needs a raycaster of its own.
class GraphicRaycaster : public EventSystems::BaseRaycaster {
public:
    static void Describe(Description<GraphicRaycaster>& type);
    enum class BlockingObjects { None, TwoD, ThreeD, All };

    /// Whether graphics that are seen from behind get no events.
    bool ignoreReversedGraphics() const { return m_IgnoreReversedGraphics; }
    void SetIgnoreReversedGraphics(bool ignore) { m_IgnoreReversedGraphics = ignore; }
    /// Kinds of colliders that block graphics behind them. With All, a flat collider under the pointer alone counts.
    BlockingObjects blockingObjects() const { return m_BlockingObjects; }
    void SetBlockingObjects(BlockingObjects blocking) { m_BlockingObjects = blocking; }

    void Raycast(const Ref<EventSystems::PointerEventData>& eventData,
                 List<EventSystems::RaycastResult>& resultAppendList) override;
    Ref<Camera> eventCamera() const override;
    int32_t sortOrderPriority() const override;
    int32_t renderOrderPriority() const override;

protected:
    static constexpr int32_t kNoEventMaskSet = -1;
    LayerMask m_BlockingMask = kNoEventMaskSet;

private:
    const Ref<Canvas>& canvas() const;
    bool IsOverlay() const;
    float GetBlockingDistance(const Camera& camera, const Ray& ray) const;
    static void Raycast(const Ref<Canvas>& canvas, const Ref<Camera>& eventCamera, const Vector2& pointerPosition,
                        List<Ref<Graphic>>& results);

    bool m_IgnoreReversedGraphics = true;
    BlockingObjects m_BlockingObjects = BlockingObjects::None;
    mutable Ref<Canvas> m_Canvas;
};

} // namespace UlmarEngine::UI
