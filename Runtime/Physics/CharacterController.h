#pragma once
#include "Runtime/Physics/Colliders/Collider.h"

struct RootMotionData;
namespace PhysicsKit {
class Controller;
struct ControllerDesc;
} // namespace PhysicsKit

/// A walking character: an upright capsule that is moved by displacements, not by forces. It slides along walls, climbs
/// steps and doesn't climb steep slopes. Bodies and rays meet a solid collider. Turning its transform never tilts it.
class CharacterController : public Collider {
    ENGINE_CLASS(CharacterController, Collider, 143)
public:
    /// Moves by a displacement in world space: sends "OnControllerColliderHit" for each hit, then moves the transform.
    /// Returns PhysicsKit::ControllerCollisionFlags, or 0 while it is disabled.
    uint32_t Move(const Vector3f& displacement);
    uint32_t GetCollisionFlags() const { return m_CollisionFlags; } // of the last move
    const Vector3f& GetVelocity() const { return m_Velocity; }      // of the last move, in m/s
    void ApplyRootMotion(RootMotionData* motion);

    void SetRadius(float radius);
    void SetHeight(float height); // from tip to tip

    void SetIsTrigger(bool isTrigger) override;
    AABB GetBounds() const override;
    void Create(const Rigidbody* ignoredBody) override;
    void Cleanup() override;
    void TransformChanged(int changes) override;

    void ResetToDefaults() override;
    void ResetFromContext() override;
    void AwakeAfterLoad(AwakeMode mode) override;

private:
    static constexpr float kDefaultHeight = 2;
    static constexpr float kDefaultRadius = 0.3f;
    static constexpr float kDefaultSlopeLimit = 45;
    static constexpr float kDefaultStepOffset = 0.3f;
    static constexpr float kDefaultSkinWidth = 0.08f;

    void ScaleChanged() override;
    PhysicsKit::CapsuleGeometry GetScaledCapsuleSize() const;
    PhysicsKit::ControllerDesc MakeDesc();
    Vector3f GetWorldCenter() const;
    bool SendHitMessages(); // returns false if a script has switched the controller off

    float m_Height = kDefaultHeight;
    float m_Radius = kDefaultRadius;
    float m_SlopeLimit = kDefaultSlopeLimit; // degrees
    float m_StepOffset = kDefaultStepOffset;
    float m_SkinWidth = kDefaultSkinWidth;
    float m_MinMoveDistance = 0;
    Vector3f m_Center;

    PhysicsKit::Controller* m_Controller = nullptr; // it owns m_Shape
    float m_VerticalSpeed = 0;                      // of a fall under root motion, in m/s
    Vector3f m_Velocity;
    uint32_t m_CollisionFlags = 0;
    bool m_IsWritingTransform = false; // so that its own move isn't taken for a teleport
    Vector3f m_WayAhead;               // from the transform's centre to the controller's, while scripts hear of hits
};
