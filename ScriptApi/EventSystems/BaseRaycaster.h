#pragma once
#include "ScriptApi/EventSystems/PointerEventData.h"
#include "ScriptApi/EventSystems/UIBehaviour.h"
#include "ScriptApi/Graphics/Camera.h"

namespace UlmarEngine::EventSystems {

/// Finds the objects under a pointer. The event system asks all enabled raycasters, and sorts their hits together.
class BaseRaycaster : public UIBehaviour {
public:
    static void Describe(Description<BaseRaycaster>& type);

    virtual void Raycast(const Ref<PointerEventData>& eventData, List<RaycastResult>& resultAppendList) = 0;
    virtual Ref<Camera> eventCamera() const = 0; ///< the camera that the ray starts from; may be null

    [[deprecated("Please use sortOrderPriority and renderOrderPriority")]] virtual int32_t priority() const {
        return 0;
    }
    // If the depths of their cameras don't decide, hits of the raycaster with the greater priority come first.
    virtual int32_t sortOrderPriority() const { return INT32_MIN; }
    virtual int32_t renderOrderPriority() const { return INT32_MIN; }

protected:
    void OnEnable() override;
    void OnDisable() override;
};

} // namespace UlmarEngine::EventSystems
