#pragma once
#include "Runtime/Core/Memory.h"

class Transform;

/// Transform::FlushPendingChanges in two halves, so that a worker thread can do the long one.
class TransformChanges {
public:
    struct Listener {
        Transform* transform;
        int changes; // TransformChange bits
    };

    /// Collects the changes of root and its descendants, and invalidates their world matrices. No other thread may
    /// touch the hierarchy meanwhile.
    void Take(Transform& root);
    /// Sends the messages, on the main thread and in the same frame. Receivers may destroy this object. `moreChanges`
    /// are added to the changes of each.
    void Send(int moreChanges = 0);

private:
    Vector<Listener, MemLabel::Transform> m_Listeners;
};
