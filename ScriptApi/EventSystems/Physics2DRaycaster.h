#pragma once
#include "ScriptApi/EventSystems/PhysicsRaycaster.h"

namespace UlmarEngine::EventSystems {

/// Put on a camera: lets the 2D colliders that it sees receive pointer events.
class Physics2DRaycaster : public PhysicsRaycaster {
public:
    static void Describe(Description<Physics2DRaycaster>& type);
    void Raycast(const Ref<PointerEventData>& eventData, List<RaycastResult>& resultAppendList) override;
};

} // namespace UlmarEngine::EventSystems
