#pragma once
#include "ScriptApi/EventSystems/PointerEventData.h"
#include "ScriptApi/EventSystems/UIBehaviour.h"

namespace UlmarEngine::EventSystems {

/// Drives the input of the user interface. Each frame it picks one of the input modules on its game object and lets
/// that send events. It owns the selection: the one object that receives moves, submit and cancel.
class EventSystem : public UIBehaviour {
public:
    static void Describe(Description<EventSystem>& type);

    /// The active event system: the first one that was enabled. Others stay passive.
    static Ref<EventSystem> current() { return s_Current; }
    static void SetCurrent(const Ref<EventSystem>& eventSystem) { s_Current = eventSystem; }

    /// Whether to send move, submit and cancel events.
    bool sendNavigationEvents() const { return m_sendNavigationEvents; }
    void SetSendNavigationEvents(bool send) { m_sendNavigationEvents = send; }
    int32_t pixelDragThreshold() const { return m_DragThreshold; } ///< how far a pointer moves before a drag begins
    void SetPixelDragThreshold(int32_t pixels) { m_DragThreshold = pixels; }

    Ref<BaseInputModule> currentInputModule() const { return m_CurrentInputModule; }
    void UpdateModules(); ///< called by modules when they are enabled or disabled

    /// Selected when the StandaloneInputModule becomes the current one and nothing is selected.
    Ref<GameObject> firstSelectedGameObject() const { return m_FirstSelected; }
    void SetFirstSelectedGameObject(const Ref<GameObject>& first) { m_FirstSelected = first; }
    Ref<GameObject> currentSelectedGameObject() const { return m_CurrentSelected; }
    [[deprecated("lastSelectedGameObject is no longer supported")]] Ref<GameObject> lastSelectedGameObject() const {
        return nullptr;
    }
    /// Sends a deselect and a select event. Changing the selection from their handlers is refused with an error.
    void SetSelectedGameObject(const Ref<GameObject>& selected, const Ref<BaseEventData>& pointer);
    void SetSelectedGameObject(const Ref<GameObject>& selected);
    bool alreadySelecting() const { return m_SelectionGuard; }
    Ref<BaseEventData> baseEventDataCache(); ///< used if a selection isn't caused by an event

    /// Fills the list with the hits of all raycasters, nearest first.
    void RaycastAll(const Ref<PointerEventData>& eventData, List<RaycastResult>& raycastResults);
    bool IsPointerOverGameObject() const; ///< asks for the mouse
    bool IsPointerOverGameObject(int32_t pointerId) const;
    String ToString() const override;

protected:
    void OnEnable() override;
    void OnDisable() override;
    virtual void Update();

private:
    Ref<BaseInputModule> FindSupportedModule(bool mustWantActivation);
    void ChangeEventModule(const Ref<BaseInputModule>& module);
    static int RaycastComparer(const RaycastResult& lhs, const RaycastResult& rhs);

    static inline Ref<EventSystem> s_Current;
    List<Ref<BaseInputModule>> m_SystemInputModules; // only active ones
    Ref<BaseInputModule> m_CurrentInputModule;
    Ref<GameObject> m_FirstSelected;
    bool m_sendNavigationEvents = true;
    int32_t m_DragThreshold = 5;
    Ref<GameObject> m_CurrentSelected;
    bool m_SelectionGuard = false;
    Ref<BaseEventData> m_DummyData;
};

} // namespace UlmarEngine::EventSystems
