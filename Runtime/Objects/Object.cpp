#include "Runtime/Objects/Object.h"
#include "Runtime/Objects/ObjectAccess.h"
#include "Runtime/Objects/ScriptingInterface.h"
#include <algorithm>
#include <utility>

struct Object::EventListeners : Labeled<MemLabel::BaseObject> {
    struct Entry {
        EventListener listener; // null if it was removed during a delivery
        void* userData;
        bool operator==(const Entry&) const = default;
    };
    Vector<Entry, MemLabel::BaseObject> entries;
    int deliveries = 0;
};

Object::~Object() { delete m_EventListeners; }

void Object::AddEventListener(EventListener listener, void* userData) {
    if (!m_EventListeners) m_EventListeners = new EventListeners;
    m_EventListeners->entries.push_back({listener, userData});
}

void Object::RemoveEventListener(EventListener listener, void* userData) {
    if (!m_EventListeners) return;
    auto& entries = m_EventListeners->entries;
    auto found = std::find(entries.begin(), entries.end(), EventListeners::Entry{listener, userData});
    if (found == entries.end()) return;
    if (m_EventListeners->deliveries)
        *found = {};
    else
        entries.erase(found);
}

bool Object::HasEventListener(EventListener listener, void* userData) const {
    if (!m_EventListeners) return false;
    auto& entries = m_EventListeners->entries;
    return std::find(entries.begin(), entries.end(), EventListeners::Entry{listener, userData}) != entries.end();
}

void Object::TellEventListeners(ObjectEvent event) {
    EventListeners& listeners = *m_EventListeners;
    ++listeners.deliveries;
    for (size_t i = 0, count = listeners.entries.size(); i < count; ++i) {
        auto [listener, userData] = listeners.entries[i];
        if (listener) listener(userData, *this, event);
    }
    if (--listeners.deliveries == 0) std::erase(listeners.entries, EventListeners::Entry{});
}

Object* CreateObjectAsleep(ClassID id) {
    Object* object = ClassRegistry::CreateObject(id, ObjectAccess::NextRunTimeID());
    if (!object) return nullptr;
    object->ResetToDefaults();
    object->CheckConsistency();
    ObjectAccess::Register({&object, 1});
    return object;
}

void ObjectAccess::SetIdentity(Object& object, const ClassInfo& info, InstanceID id) {
    object.m_ClassID = unsigned(info.id);
    object.m_MemLabel = unsigned(info.label);
    object.m_InstanceID = id;
}

static std::vector<Object*> s_Destroyed;

void ObjectAccess::Kill(Object& object) {
    if (object.m_IsDestroyed) return;
    {
        InstanceIDMap::Lock lock;
        Unregister(object);
        object.m_IsDestroyed = 1;
        s_Destroyed.push_back(&object);
    }
    // The callbacks below may try to destroy the object again, which does nothing.
    object.InvokeEventListeners(ObjectEvent::WillBeDestroyed);
    if (Script::ScriptObject* half = std::exchange(object.m_ScriptingObject, nullptr); half && IScripting::installed)
        IScripting::installed->ReleaseScriptHalf(object, *half);
    object.ReleaseMainThreadResources();
}

void ObjectAccess::Free() {
    if (IScripting::installed) IScripting::installed->FreeReleasedHalves();
    InstanceIDMap::Lock lock;
    while (!s_Destroyed.empty()) { // destructors may destroy more
        Object* object = s_Destroyed.back();
        s_Destroyed.pop_back();
        MemLabel label = MemLabel(object->m_MemLabel);
        object->~Object();
        LabeledFree(object, label);
    }
}
