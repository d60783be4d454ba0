#pragma once
#include "Runtime/Objects/Object.h"

class Transform;

/// Listens to the events of several objects. One that is destroyed has left the set when the listener hears of it.
class WatchedObjects {
public:
    WatchedObjects(Object::EventListener listener, void* userData) : m_Listener(listener), m_UserData(userData) {}
    WatchedObjects(const WatchedObjects&) = delete;
    ~WatchedObjects() { Clear(); }

    void Add(Object& object); // once, however often it is named
    void Clear();
    std::span<Object* const> Get() const { return m_Objects; }

    /// The watched transforms that have been moved out from under the root, which is where they were when they were
    /// added. It searches only after one of them has got another parent. Main thread only.
    std::span<Transform* const> FindStrays(const Transform& root);

private:
    static void OnEvent(void* self, Object& object, ObjectEvent event);

    Object::EventListener m_Listener;
    void* m_UserData;
    Vector<Object*, MemLabel::Animation> m_Objects;
    Vector<Transform*, MemLabel::Animation> m_Strays;
    bool m_AreStraysKnown = true;
};

// For animation that is culled with what it moves.
void WatchRenderersBelow(WatchedObjects& renderers, const Transform& root); // each game object's first
bool IsAnyRendererVisible(const WatchedObjects& renderers);
