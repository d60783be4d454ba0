#pragma once
#include "ScriptApi/EventSystems/AxisEventData.h"
#include "ScriptApi/EventSystems/EventSystem.h"

namespace UlmarEngine::EventSystems {

/// Turns raw input into events, for the event system on the same game object.
class BaseInputModule : public UIBehaviour {
public:
    static void Describe(Description<BaseInputModule>& type);

    virtual void UpdateModule() {} ///< called every frame, also while another module is current
    virtual bool IsModuleSupported() const { return true; }
    virtual bool ShouldActivateModule() const; ///< true if it has input and wants to become the current module
    virtual void ActivateModule() {}
    virtual void DeactivateModule() {}
    virtual void Process() = 0; ///< called every frame while it is the current module
    virtual bool IsPointerOverGameObject(int32_t /*pointerId*/) const { return false; }

    static constexpr float kMoveDeadZone = 0.6f; ///< shorter moves have no direction
    static MoveDirection DetermineMoveDirection(float x, float y, float deadZone = kMoveDeadZone);
    static RaycastResult FindFirstRaycast(const List<RaycastResult>& candidates); ///< the first one with a game object
    static Ref<GameObject> FindCommonRoot(const Ref<GameObject>& g1, const Ref<GameObject>& g2);

protected:
    void OnEnable() override;
    void OnDisable() override;
    const Ref<EventSystem>& eventSystem() const { return m_EventSystem; }

    /// Sends exit events to the object that the pointer leaves and enter events to the new one, and to the parents of
    /// both up to their common ancestor.
    void HandlePointerExitAndEnter(const Ref<PointerEventData>& currentPointerData, Ref<GameObject> newEnterTarget);
    // Both reset and return the same object every time.
    virtual Ref<AxisEventData> GetAxisEventData(float x, float y, float moveDeadZone);
    virtual Ref<BaseEventData> GetBaseEventData();

    List<RaycastResult> m_RaycastResultCache;

private:
    Ref<AxisEventData> m_AxisEventData;
    Ref<EventSystem> m_EventSystem;
    Ref<BaseEventData> m_BaseEventData;
};

} // namespace UlmarEngine::EventSystems
