#pragma once
#include "Runtime/Math/Vector3.h"
#include "Runtime/Objects/Messages/Messages.h"
#include <span>

class Collider;
class Rigidbody;

/// A point at which two colliders touch.
struct ContactPointRecord {
    Collider* colliders[2];
    Vector3f point;
    Vector3f normal; // from the second collider to the first
};

/// The argument of collision messages: two actors that touch, as sides 0 and 1. Valid while the message is delivered.
struct ContactRecord {
    static constexpr MessageKind kMessageKind = kContactMessage;
    unsigned events = 0;         // PhysicsKit::ContactEvents
    int receiverSide = 0;        // the side whose game object gets the message
    Rigidbody* bodies[2] = {};   // null for a static actor
    Collider* colliders[2] = {}; // each actor's first collider, which need not be the one that touches
    Vector3f summedNormalForce;
    Vector3f summedFrictionForce;
    Vector3f relativeVelocity; // of side 0 against side 1, before the step
    std::span<const ContactPointRecord> contacts;
};
