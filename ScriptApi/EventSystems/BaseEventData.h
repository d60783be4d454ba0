#pragma once
#include "ScriptApi/Object/GameObject.h"

namespace UlmarEngine::EventSystems {

class BaseInputModule;
class EventSystem;

/// Data that every event carries. Objects are reused from frame to frame, so a handler must not keep them.
class BaseEventData : public ScriptObject {
public:
    static void Describe(Description<BaseEventData>& type);
    explicit BaseEventData(const Ref<EventSystem>& eventSystem) : m_EventSystem(eventSystem) {}

    bool used() const { return m_Used; } ///< true once a handler has dealt with the event
    void Use() { m_Used = true; }
    void Reset() { m_Used = false; }

    Ref<BaseInputModule> currentInputModule() const;
    Ref<GameObject> selectedObject() const;
    /// Sends this object along with the deselect and select events.
    void SetSelectedObject(const Ref<GameObject>& selected);

private:
    const Ref<EventSystem> m_EventSystem;
    bool m_Used = false;
};

} // namespace UlmarEngine::EventSystems
