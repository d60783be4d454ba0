#pragma once
#include "Platform/Physics/Queries.h"
#include <memory>
#include <span>
#include <vector>

namespace PhysicsKit {

class Scene;

enum ControllerCollisionFlags : uint32_t { kCollidedSides = 1, kCollidedAbove = 2, kCollidedBelow = 4 };

struct ControllerDesc {
    Vec3 position; // the capsule's centre
    float radius = 0.5f;
    float height = 1;          // between the centres of the half spheres
    float skinWidth = 0.1f;    // gap that stays between the capsule and what it touches
    float stepOffset = 0.5f;   // height of the highest step that it climbs
    float slopeLimit = 0.707f; // the cosine of the steepest slope that it walks up
    int group = 0;             // its shape's collision group
    void* userData = nullptr;  // its shape's user data
    int userID = 0;            // its shape's user ID
    /// True for its own shape, and for others that it carries: they don't stop it.
    bool (*isCarried)(const Shape& own, const Shape& shape) = nullptr;
    bool (*isCarriedBy)(const Shape& own, const Shape& shape) = nullptr; // its shape's, for its creation only
};

/// What stopped one of the sweeps that make up a move.
struct ControllerHit : Hit {
    Vec3 direction; // the sweep's direction
    float length;   // how far the sweep would have gone
};

/// Where a move has landed.
struct Footing {
    float height = -kUnlimited; // -kUnlimited in the air
    int shapeID = 0;            // the floor's user ID
};

/// An upright capsule that moves by sweep and slide, and pushes nothing. The scene sees it as a kinematic actor.
class Controller {
public:
    Controller(Shape& shape, const ControllerDesc& desc) : m_Shape(shape), m_Desc(desc) {}
    ~Controller();
    Controller(const Controller&) = delete;

    Shape& GetShape() const { return m_Shape; }
    const Vec3& GetPosition() const { return m_Desc.position; }
    void SetPosition(const Vec3& position); // teleports it
    /// Changes its size and limits where it stands. It stays in the triggers that it is in. The group and the user data
    /// are for its creation only.
    void SetDesc(const ControllerDesc& desc);

    /// Moves as far as the solid shapes of these collision groups allow, and returns ControllerCollisionFlags. Moves,
    /// and remainders of sweeps, that are shorter than `minDistance` are dropped.
    uint32_t Move(const Vec3& displacement, uint32_t groups, float minDistance);
    std::span<const ControllerHit> GetHits() const { return m_Hits; } // of the last move, in order

private:
    Shape& m_Shape;
    ControllerDesc m_Desc;
    Footing m_Footing; // of the last move
    Vec3 m_LastWay;    // of the last move, without its height
    std::vector<ControllerHit> m_Hits;
};

/// Owns controllers. All of them have to be released before their scene ends.
class ControllerManager {
public:
    Controller* CreateController(Scene& scene, const ControllerDesc& desc); // null, with a report, if not valid
    void ReleaseController(Controller& controller);

private:
    std::vector<std::unique_ptr<Controller>> m_Controllers;
};

} // namespace PhysicsKit
