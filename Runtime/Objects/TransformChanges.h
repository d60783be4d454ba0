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

    /// World matrices here and below are forgotten where something has changed. No one else may touch the hierarchy.
    void Take(Transform& root);
    /// On the main thread, in the same frame. Those who hear of it may destroy this object.
    void Send();

private:
    Vector<Listener, MemLabel::Transform> m_Listeners;
};
