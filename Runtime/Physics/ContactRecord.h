#pragma once
#include "Runtime/Math/Vector3.h"
#include "Runtime/Objects/Messages/Messages.h"
#include <span>

class Collider;
class Rigidbody;

/// Sides are A and B, at 0 and 1.
struct ContactPointRecord {
    Collider* colliders[2];
    Vector3f point;
    Vector3f normal; // from B to A
};

/// What the collision messages carry: two actors that touch. It is valid while the message is delivered.
struct ContactRecord {
    static constexpr MessageKind kMessageKind = kContactMessage;
    unsigned events = 0;         // PhysicsKit::ContactEvents
    int receiverSide = 0;        // whose game object gets the message
    Rigidbody* bodies[2] = {};   // null for a static actor
    Collider* colliders[2] = {}; // each actor's first, which need not be the one that touches
    Vector3f summedNormalForce;
    Vector3f summedFrictionForce;
    Vector3f relativeVelocity; // A's minus B's, before the step
    std::span<const ContactPointRecord> contacts;
};
