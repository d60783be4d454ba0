#pragma once
#include "Platform/Physics/Actor.h"
#include "Runtime/Core/MemberList.h"
#include "Runtime/Interpolation/BodyFlight.h"
#include "Runtime/Interpolation/BodyGlide.h"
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

    // Vectors are in world space. The transform follows after the next step, or at once if it has a parent.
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
    bool IsGoneSince(uint64_t moment) const; // as all its colliders are
    void SetPoseFromTransform();
    void UpdateMassDistribution();

    // Called by the manager, in the order of a frame.
    void ResetInterpolatedPose(bool isStepDue);
    void ReturnToTransform(); // once the poses of all are reset
    void RecordPoseBeforeStep();
    void WritePoseToTransform();
    void RecordPoseAfterStep();
    void InterpolatePose(float secondsSinceStep);
    /// Takes a point that moves with the body from where its transform shows it to where it is.
    Vector3f GetRealPosition(const Vector3f& shownPosition) const;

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
    /// How the body is shown between two steps.
    struct InterpolationRecord {
        bool skip = true; // true after a teleport: the body is shown where it is until the next step

        // A dynamic body flies through the world.
        BodyPose start;                        // before the last step
        std::optional<BodyFlight> flight;      // while the transform shows another pose than the body's
        BodyPose shown;                        // that pose
        std::optional<BodyPose> leftAt;        // where the last step left it, if a script has placed it since
        bool wasPlaced = false;                // true if a script had placed it before that step
        std::optional<Quaternionf> turnedFrom; // its rotation before MoveRotation turned it for the next step
        bool isSteered = false;                // true if MoveRotation turned it for the last step or since
        BodyGlide glide;                       // of a kinematic body, which doesn't fly, or one on a platform
        bool isPlacedAboard = false;           // true if it was placed or switched on on a platform since the last step
        bool isCarried = false;                // true if a platform that animates physics has taken it along since
    };
    PhysicsKit::BodyDesc MakeBodyDesc() const;
    void ReleaseActor(bool reattachColliders);
    void ApplyFields();
    void UpdateInterpolationRegistration();
    void UpdateBodyOrder();
    void Teleport(const PhysicsKit::Pose& pose);
    template <class T> void TakeTransformAlong(void (Transform::*set)(const T&), const T& value);

    // In RigidbodyPoses.cpp
    PhysicsKit::Pose GetPoseFromTransform(bool moves, bool turns) const;
    /// How a kinematic body gets to its transform.
    enum class Following {
        AtOnce,       // a script has put it there
        InStep,       // an animation has: the next step takes the body there, and pushes what is in its way
        WithAncestor, // which was moved: the body keeps the way that an animation has set for the next step
        WithCarrier   // which physics has moved: the body only goes where that has got, and pushes nothing
    };
    Following FindFollowing(int changes) const;
    void FollowChange(int changes, bool moves, bool turns);
    void FollowTransform(bool moves, bool turns, Following following);
    void PlaceActor(const PhysicsKit::Pose& pose);
    void MoveActor(const PhysicsKit::Pose& pose);
    bool IsBroughtByJoint(int changes) const;
    void PlaceAtTransform(bool moves, bool turns);
    const Rigidbody* FindPlatform() const;
    bool IsAboutToMove() const;
    PhysicsKit::Pose GetPoseBeforeRide(const PhysicsKit::Pose& pose) const;
    void GoWithPlatform(bool moves, bool turns);
    void ComeAboard();
    void LandOnPlatform(const PhysicsKit::Actor& platform);
    PhysicsKit::Pose GetStartOfWay(const PhysicsKit::Pose& pose, bool moves, bool turns) const;
    void RideOnWhatIsNotAnimated();

    // In RigidbodyRootMotion.cpp
    void PlaceByRootMotion(const Vector3f& shift, const Quaternionf& turn);
    void SteerByRootMotion(const RootMotionData& motion);
    void HoldAgainstGravity(const Vector3f& lift);
    void HoldAgainstGravityInNextStep();

    // In RigidbodyInterpolation.cpp
    void Fly(float time);
    void CarryFlight();
    void FlyOnFromHere(bool turns);
    void EndFlight();
    void RecordPoseBeforeScript();
    BodyStep GetLastStep() const;
    void InterpolateTurn(const Quaternionf& rotation);

    PhysicsKit::Pose GetKitPose() const;
    Quaternionf GetActorRotation() const; // as it is drawn: below a mirrored parent, not the transform's
    BodyPose GetActorPose() const { return {GetPosition(), GetActorRotation()}; }
    BodyPose GetVisiblePose() const; // the transform's, in the world, as it is drawn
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
    bool m_IsTurning = false;           // true if MoveRotation has turned a kinematic body for the next step
    bool m_IsFlyingAboard = false;      // true for a dynamic body that its platform has yet to take along
    CollisionDetectionMode m_AppliedCollisionDetection = CollisionDetectionMode::Discrete;
    int m_RootMotionFrame = 0;     // the frame that last brought root motion
    Vector3f m_LiftAgainstGravity; // in m/s², added by root motion for the next step
    MemberList<Rigidbody>::Node m_OrderNode{this};
    MemberList<Rigidbody>::Node m_InterpolationNode{this};
    InterpolationRecord m_Interpolation;
};

/// The nearest active body at a level of the hierarchy or above it. Null if there is none.
Rigidbody* FindRigidbodyFrom(const Transform* level, const Rigidbody* ignored = nullptr);
/// The nearest active body above a kinematic one, which it rides on, as a sailor does on a ship. Null if there is none.
const Rigidbody* FindCarrier(const Transform& rider);
/// Tells a kinematic actor what carries it, after each step.
void RideOnCarrier(const Transform& rider, PhysicsKit::Actor& actor);

/// Returns the Rigidbody that owns an actor, or null for the actor of a static collider.
inline Rigidbody* GetRigidbodyOf(const PhysicsKit::Actor& actor) {
    return static_cast<Rigidbody*>(actor.GetUserData());
}
