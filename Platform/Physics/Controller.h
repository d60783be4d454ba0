#pragma once
#include "Platform/Physics/Queries.h"
#include <memory>
#include <span>
#include <vector>

namespace PhysicsKit {

class Scene;

enum ControllerCollisionFlags : uint32_t { kCollidedSides = 1, kCollidedAbove = 2, kCollidedBelow = 4 };

struct ControllerDesc {
    Vec3 position; // of the capsule's centre
    float radius = 0.5f;
    float height = 1;       // between the centres of its half spheres
    float skinWidth = 0.1f; // it stops this far from what it runs into
    float stepOffset = 0.5f;
    float slopeLimit = 0.707f; // the cosine of the steepest slope that it walks up
    int group = 0;
    void* userData = nullptr; // of its shape
};

struct ControllerHit : Hit {
    Vec3 direction; // of the part of the move that hit,
    float length;   // and how long that was meant to be
};

/// An upright capsule that moves by sweep and slide, and pushes nothing. The scene sees it as a kinematic actor.
///
/// A move is three sweeps: up by the step offset, sideways, and down again. If that ends on a slope that is too steep
/// or on a ledge that is too high, it is made again without the step.
class Controller {
public:
    Controller(Shape& shape, const ControllerDesc& desc) : m_Shape(shape), m_Desc(desc) {}
    ~Controller();
    Controller(const Controller&) = delete;

    Shape& GetShape() const { return m_Shape; }
    const Vec3& GetPosition() const { return m_Desc.position; }
    void SetPosition(const Vec3& position); // a teleport
    void SetSize(float radius, float height);

    /// Among the solid shapes of these groups. What is left of a sweep is dropped once it is below `minDistance`.
    /// Returns ControllerCollisionFlags.
    uint32_t Move(const Vec3& displacement, uint32_t groups, float minDistance);
    std::span<const ControllerHit> GetHits() const { return m_Hits; } // of the last move, in their order

private:
    struct Attempt;
    bool TryMove(Attempt& attempt, const Vec3& displacement, float stepOffset);
    bool Advance(Attempt& attempt, const Vec3& motion, ControllerHit& hit) const;
    void Slide(Attempt& attempt, const Vec3& motion);
    bool CanClimbOnto(const Hit& hit) const;

    Shape& m_Shape;
    ControllerDesc m_Desc;
    float m_SupportHeight = -kUnlimited; // of the point that the last move landed on
    std::vector<ControllerHit> m_Hits;
};

/// Owns controllers. It must not outlive their scenes while it holds any.
class ControllerManager {
public:
    Controller* CreateController(Scene& scene, const ControllerDesc& desc); // null, with a report, if it is not valid
    void ReleaseController(Controller& controller);

private:
    std::vector<std::unique_ptr<Controller>> m_Controllers;
};

} // namespace PhysicsKit
