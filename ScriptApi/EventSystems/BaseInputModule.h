#pragma once
#include "ScriptApi/EventSystems/AxisEventData.h"
#include "ScriptApi/EventSystems/EventSystem.h"

namespace UlmarEngine::EventSystems {

/// Turns raw input into events, for the event system on the same game object.
class BaseInputModule : public UIBehaviour {
public:
    static void Describe(Description<BaseInputModule>& type);

    virtual void UpdateModule() {} ///< every frame, current or not
    virtual bool IsModuleSupported() const { return true; }
    virtual bool ShouldActivateModule() const; ///< it has input to offer
    virtual void ActivateModule() {}
    virtual void DeactivateModule() {}
    virtual void Process() = 0; ///< every frame while it is the current module
    virtual bool IsPointerOverGameObject(int32_t /*pointerId*/) const { return false; }

    static constexpr float kMoveDeadZone = 0.6f; ///< shorter moves have no direction
    static MoveDirection DetermineMoveDirection(float x, float y, float deadZone = kMoveDeadZone);
    static RaycastResult FindFirstRaycast(const List<RaycastResult>& candidates); ///< that has an object
    static Ref<GameObject> FindCommonRoot(const Ref<GameObject>& g1, const Ref<GameObject>& g2);

protected:
    void OnEnable() override;
    void OnDisable() override;
    const Ref<EventSystem>& eventSystem() const { return m_EventSystem; }

    /// Exits what the pointer was over and enters the new target, each with its parents below the common ancestor.
    void HandlePointerExitAndEnter(const Ref<PointerEventData>& currentPointerData, Ref<GameObject> newEnterTarget);
    // The same record every time, reset.
    virtual Ref<AxisEventData> GetAxisEventData(float x, float y, float moveDeadZone);
    virtual Ref<BaseEventData> GetBaseEventData();

    List<RaycastResult> m_RaycastResultCache;

private:
    Ref<AxisEventData> m_AxisEventData;
    Ref<EventSystem> m_EventSystem;
    Ref<BaseEventData> m_BaseEventData;
};

} // namespace UlmarEngine::EventSystems
