#pragma once
#include "ScriptApi/Object/GameObject.h"

namespace UlmarEngine::EventSystems {

class BaseInputModule;
class EventSystem;

/// What travels with every event. Records are reused from frame to frame: a handler doesn't keep them.
class BaseEventData : public ScriptObject {
public:
    static void Describe(Description<BaseEventData>& type);
    explicit BaseEventData(const Ref<EventSystem>& eventSystem) : m_EventSystem(eventSystem) {}

    bool used() const { return m_Used; } ///< a handler has dealt with it
    void Use() { m_Used = true; }
    void Reset() { m_Used = false; }

    Ref<BaseInputModule> currentInputModule() const;
    Ref<GameObject> selectedObject() const;
    void SetSelectedObject(const Ref<GameObject>& selected); ///< the deselect and select events carry this record

private:
    const Ref<EventSystem> m_EventSystem;
    bool m_Used = false;
};

} // namespace UlmarEngine::EventSystems
