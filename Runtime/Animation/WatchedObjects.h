#pragma once
#include "Runtime/Objects/Object.h"

/// Listens to the events of several objects. One that is destroyed has left the set when the listener hears of it.
class WatchedObjects {
public:
    WatchedObjects(Object::EventListener listener, void* userData) : m_Listener(listener), m_UserData(userData) {}
    WatchedObjects(const WatchedObjects&) = delete;
    ~WatchedObjects() { Clear(); }

    void Add(Object& object); // once, however often it is named
    void Clear();
    std::span<Object* const> Get() const { return m_Objects; }

private:
    static void OnEvent(void* self, Object& object, ObjectEvent event);

    Object::EventListener m_Listener;
    void* m_UserData;
    Vector<Object*, MemLabel::Animation> m_Objects;
};

// For animation that is culled with what it moves.
void WatchRenderersBelow(WatchedObjects& renderers, const class Transform& root); // each game object's first
bool IsAnyRendererVisible(const WatchedObjects& renderers);
