#pragma once
#include "Runtime/Objects/Messages/Messages.h"
#include "Runtime/Solver2D/Base/LinkedList.h"
#include "Runtime/Solver2D/Collision/Manifold.h"

class Collider2D;
class Rigidbody2D;

/// Two colliders that touch, with any number of their fixtures. The collision messages carry it to both sides.
struct ContactPair2D {
    static constexpr int kMessageKind = kContact2DMessage;
    enum State : uint8_t {
        kDropped, // it ends without a message
        kEntered,
        kExited,
        kStaying,
        kChanged // a collider was rebuilt: it stays if the new fixtures touch, and exits otherwise
    };
    struct Side {
        Rigidbody2D* rigidbody = nullptr; // null on the ground body
        Collider2D* collider = nullptr;
    };

    Side a, b;
    Solver2D::WorldManifold manifold; // taken from the last contact that was solved; its normal leads from A to B
    int pointCount = 0;
    Vector2f relativeVelocity; // B's velocity minus A's at the first point, before the solver acted
    int touchCount = 0;        // how many of the solver's contacts between the two touch
    State state = kEntered;
    bool isViewOfA = false; // the message is on its way to side A
    bool isTrigger = false;
    bool isReported = false;
    bool hasChanged = false; // a handler has changed or removed a collider or body of this report
    // Whether a game object of the pair receives Stay messages. Most don't, and then a resting pair costs nothing.
    bool isStayHeard = false;
};

/// Each collider and each rigid body lists the pairs that name it, so that rebuilding one searches no table.
struct ContactPairEdge2D : Solver2D::Linked<ContactPairEdge2D> {
    ContactPair2D* pair = nullptr;
};
using ContactPairList2D = Solver2D::LinkedList<ContactPairEdge2D>;
