#pragma once
#include "ScriptApi/EventSystems/BaseRaycaster.h"
#include "ScriptApi/Object/LayerMask.h"

namespace UlmarEngine::EventSystems {

/// Put on a camera: lets the 3D colliders that it sees receive pointer events.
class PhysicsRaycaster : public BaseRaycaster {
public:
    static void Describe(Description<PhysicsRaycaster>& type);

    void Raycast(const Ref<PointerEventData>& eventData, List<RaycastResult>& resultAppendList) override;
    Ref<Camera> eventCamera() const override; ///< the camera on the same game object, or else the main camera
    virtual int32_t depth() const;            ///< the camera's depth

    LayerMask eventMask() const { return m_EventMask; }
    void SetEventMask(LayerMask mask) { m_EventMask = mask; }
    int32_t finalEventMask() const; ///< layers of the event mask that the camera draws

protected:
    static constexpr int32_t kNoEventMaskSet = -1;

    mutable Ref<Camera> m_EventCamera;
    LayerMask m_EventMask = kNoEventMaskSet;
};

} // namespace UlmarEngine::EventSystems
