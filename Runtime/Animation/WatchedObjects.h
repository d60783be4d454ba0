#pragma once
#include "Runtime/Objects/Object.h"

class Transform;

/// Listens to the events of several objects. A destroyed object has left the set by the time the listener is called.
class WatchedObjects {
public:
    WatchedObjects(Object::EventListener listener, void* userData) : m_Listener(listener), m_UserData(userData) {}
    WatchedObjects(const WatchedObjects&) = delete;
    ~WatchedObjects() { Clear(); }

    void Add(Object& object); // does nothing for an object that is in the set
    void Clear();
    std::span<Object* const> Get() const { return m_Objects; }

    /// The watched transforms that are no longer below the root, where all were when they were added. It searches only
    /// after one of them has got another parent, and then has to be called on the main thread.
    std::span<Transform* const> FindStrays(const Transform& root);

private:
    static void OnEvent(void* self, Object& object, ObjectEvent event);

    Object::EventListener m_Listener;
    void* m_UserData;
    Vector<Object*, MemLabel::Animation> m_Objects;
    Vector<Transform*, MemLabel::Animation> m_Strays;
    bool m_AreStraysKnown = true;
};

// For animation that is culled while no renderer below it is visible.
void WatchRenderersBelow(WatchedObjects& renderers, const Transform& root); // adds each game object's first renderer
bool IsAnyRendererVisible(const WatchedObjects& renderers);
