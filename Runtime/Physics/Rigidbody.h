#pragma once
#include "Platform/Physics/Actor.h"
#include "Runtime/Core/MemberList.h"
#include "Runtime/Math/Quaternion.h"
#include "Runtime/Objects/Component.h"

struct RootMotionData;

enum class RigidbodyInterpolation : uint8_t { None, Interpolate, Extrapolate };
enum class CollisionDetectionMode : int { Discrete, Continuous, ContinuousDynamic };

/// Makes its game object a simulated body. It owns one actor, which gets the shapes of the colliders on this game
/// object and its descendants. An inactive game object's actor is kept in the parked scene, with its velocities.
///
/// Without an actor (before its first awake, or if the kit refused its values), getters return zero and setters store.
class Rigidbody : public Component {
    ENGINE_CLASS(Rigidbody, Component, 54)
public:
    using ForceMode = PhysicsKit::ForceMode;

    float GetMass() const { return m_Actor ? m_Actor->GetMass() : 0; }
    void SetMass(float mass);
    void SetUseGravity(bool useGravity);
    bool IsKinematic() const { return m_IsKinematic; }
    void SetIsKinematic(bool isKinematic);
    void SetConstraints(int frozenAxes); // PhysicsKit::FrozenAxes
    CollisionDetectionMode GetCollisionDetectionMode() const { return m_CollisionDetection; }
    void SetCollisionDetectionMode(CollisionDetectionMode mode);

    // Vectors are in world space. The transform follows after the next step.
    Vector3f GetPosition() const;
    Quaternionf GetRotation() const;
    void SetPosition(const Vector3f& position);
    void SetRotation(const Quaternionf& rotation);
    void MoveRotation(const Quaternionf& rotation); // turns a kinematic body during the step, so that it pushes others
    Vector3f GetVelocity() const;
    void SetVelocity(const Vector3f& velocity);
    Vector3f GetAngularVelocity() const; // radians a second
    void SetAngularVelocity(const Vector3f& velocity);
    bool IsSleeping() const { return !m_Actor || m_Actor->IsSleeping(); }

    // Forces have no effect on a kinematic body.
    void AddForce(const Vector3f& force, ForceMode mode);
    void AddLocalForce(const Vector3f& force, ForceMode mode);
    void AddTorque(const Vector3f& torque, ForceMode mode);
    void AddLocalTorque(const Vector3f& torque, ForceMode mode);

    // For colliders and joints, which may wake before the body does.
    void Create(bool inMainScene);
    PhysicsKit::Actor* GetActor() const { return m_Actor; }
    void SetPoseFromTransform();
    void UpdateMassDistribution();

    // Called by the manager, in the order of a frame.
    void ResetInterpolatedPose();
    void RecordPoseBeforeStep();
    void WritePoseToTransform();
    void InterpolatePose(float secondsSinceStep);

    void TransformChanged(int changes);
    void ApplyRootMotion(RootMotionData* motion);

    void ResetToDefaults() override;
    void CheckConsistency() override;
    void AwakeAfterLoad(AwakeMode mode) override;
    void SetGameObjectMessagesMask(unsigned mask) override;
    void Deactivate(DeactivateMode mode) override;
    void ReleaseMainThreadResources() override { ReleaseActor(false); }

private:
    static constexpr float kDefaultAngularDrag = 0.05f;
    struct InterpolationRecord {
        Vector3f position; // before the last step
        Quaternionf rotation;
        // While either is set, the body is shown where it is.
        bool awaitsStep = true; // since a teleport
        int framesToSkip = 0;   // since its transform was moved; only frames with a step count
    };
    PhysicsKit::BodyDesc MakeBodyDesc() const;
    void ReleaseActor(bool reattachColliders);
    void ApplyFields();
    void UpdateInterpolationRegistration();
    void UpdateBodyOrder();
    void Teleport(const PhysicsKit::Pose& pose);
    void FollowTransform(int changes);
    /// True for a kinematic body that went where its transform is, such as a sword in a hand. It is shown there also
    /// after the next steps: interpolated on its own, it would drift out of the hand.
    bool IsShownByTransform() const { return m_IsPoseFromTransform && m_Interpolation.framesToSkip > 0; }
    Quaternionf GetActorRotation() const; // as it is drawn: below a mirrored parent, not the transform's
    Transform& GetTransform() const { return *GetGameObject()->GetTransform(); }

    float m_Mass = 1;
    float m_Drag = 0;
    float m_AngularDrag = kDefaultAngularDrag;
    bool m_UseGravity = true;
    bool m_IsKinematic = false;
    RigidbodyInterpolation m_Interpolate = RigidbodyInterpolation::None;
    int m_Constraints = 0;
    CollisionDetectionMode m_CollisionDetection = CollisionDetectionMode::Discrete;

    PhysicsKit::Actor* m_Actor = nullptr;
    bool m_IsInMainScene = false;
    bool m_IsPoseFromTransform = false; // true for a kinematic body that follows its transform, which is not written
    CollisionDetectionMode m_AppliedCollisionDetection = CollisionDetectionMode::Discrete;
    MemberList<Rigidbody>::Node m_OrderNode{this};
    MemberList<Rigidbody>::Node m_InterpolationNode{this};
    InterpolationRecord m_Interpolation;
};

/// Returns the Rigidbody that owns an actor, or null for the actor of a static collider.
inline Rigidbody* GetRigidbodyOf(const PhysicsKit::Actor& actor) {
    return static_cast<Rigidbody*>(actor.GetUserData());
}
