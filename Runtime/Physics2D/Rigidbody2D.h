#pragma once
#include "Runtime/Core/MemberList.h"
#include "Runtime/Interpolation/BodyFlight.h"
#include "Runtime/Interpolation/BodyGlide.h"
#include "Runtime/Objects/Component.h"
#include "Runtime/Physics2D/Contacts/ContactPair2D.h"
#include "Runtime/Physics2D/Pose2D.h"

struct RootMotionData;
namespace Solver2D {
class Body;
}

/// The stored fields of a Rigidbody2D, with their defaults.
struct Rigidbody2DValues {
    enum : uint8_t { kNoInterpolation, kInterpolate, kExtrapolate };
    enum : uint8_t { kNeverSleep, kStartAwake, kStartAsleep };
    enum : uint8_t { kDiscrete, kContinuous };

    float m_Mass = 1;
    float m_LinearDrag = 0, m_AngularDrag = 0.05f; // per second
    float m_GravityScale = 1;
    bool m_FixedAngle = false;
    bool m_IsKinematic = false;
    uint8_t m_Interpolate = kNoInterpolation;
    uint8_t m_SleepingMode = kStartAwake;
    uint8_t m_CollisionDetection = kDiscrete;
};

/// Makes its game object a body of the 2D world while it is active. The colliders here and below, down to the next
/// Rigidbody2D, are that body's shapes. Physics moves the transform; any other change of it teleports the body.
class Rigidbody2D : public Component, private Rigidbody2DValues {
    ENGINE_CLASS(Rigidbody2D, Component, 50)
public:
    Solver2D::Body* GetBody() const { return m_Body; } // null while the game object is inactive
    void CreateBody();                                 // if it has none yet: a joint that wakes first calls it, too
    float GetShownAngle() const;                       // the body's, in the pose that the transform shows

    bool IsKinematic() const { return m_IsKinematic; }
    void SetIsKinematic(bool isKinematic); // true also stops the body
    void SetGravityScale(float scale);
    void SetSleepingMode(uint8_t mode);

    void AddForce(Vector2f force);
    Vector2f GetVelocity() const;
    float GetAngularVelocityDegrees() const; // without the turn towards an angle target
    bool IsSleeping() const;
    bool IsBodyActive() const;
    uint64_t GetPlaceByDepth() const { return m_PlaceByDepth; } // a sort key: ancestors come before descendants

    void SetAngleTarget(float angle); // in radians; the next step turns the body there, the shorter way
    void ApplyRootMotion(RootMotionData* motion);
    void TransformChanged(int changes);

    void ResetToDefaults() override;
    void CheckConsistency() override;
    void AwakeAfterLoad(AwakeMode mode) override;
    void Deactivate(DeactivateMode mode) override { DestroyBody(mode); }
    void SetGameObjectMessagesMask(unsigned) override;
    void WillBeDestroyed() override { DestroyBody(DeactivateMode::ComponentDestroyed); }

private:
    friend class CollisionListener2D;
    friend class Physics2DManager;

    void DestroyBody(DeactivateMode mode);
    void ClampValues();
    void PushValues();
    void RecreateHierarchyColliders();
    void RebuildJoints();
    void RefreshJoints(); // they keep their load

    // In Rigidbody2DRootMotion.cpp
    bool HasAngleTarget() const { return m_AngleTargetNode.IsInList(); }
    void RestoreAfterAngleTarget();
    Vector2f GetCarrierVelocity() const;
    void SetGravityWeight(float weight);
    void RestoreGravityAfterRootMotion();

    // In Rigidbody2DPoses.cpp
    static bool IsValidPose(Vector2f position, double angle);
    void ReadTransform(); // into m_ShownPose and m_IsMirrored
    void Teleport(Vector2f position, double angle);
    void FollowTransform(int changes);
    void Place(int changes, const BodyPose& before);
    std::optional<Vector2f> TakePlace(const Vector3f& before, bool isInterpolated);
    bool MovesByItself() const;
    void MoveAlong(const BodyPose& before);
    void RideOnCarrier();
    bool HasJumped() const;
    void MoveInStep();
    const Rigidbody2D* FindMovingPlatform() const;
    void GoWithPlatform();
    void ResetInvalidPose();
    float GetAngleFor(const Quaternionf& rotation) const;
    Quaternionf TurnToBodyAngle(const Quaternionf& rotation) const;

    // In Rigidbody2DInterpolation.cpp. The manager calls these in the order of a frame.
    void ResetInterpolatedPose();
    void ReturnToTransform(); // once the poses of all are reset
    void RecordPoseBeforeStep();
    void WritePoseToTransform();
    void RecordPoseAfterStep();
    void InterpolatePose(float sinceLastStep);

    void ReadBody(); // into m_CurrentPose
    bool IsAboard() const;
    BodyStep GetLastStep() const;
    void WritePose(const BodyPose& pose);

    bool m_IsWriting = false;
    Solver2D::Body* m_Body = nullptr;
    BodyPose m_CurrentPose;                 // after the last step, in world space
    std::optional<BodyPose> m_PreviousPose; // after the step before, for interpolation. None after a teleport
    BodyPose m_ShownPose;      // the transform's, as last written or read; interpolation lies between those two
    bool m_IsMirrored = false; // by its ancestors, as a hero's limbs are where a scale of -1 turns him round
    std::optional<BodyFlight> m_Flight;   // while the transform shows another pose than the body's
    BodyGlide m_Glide;                    // of a kinematic body, which doesn't fly, or one on a platform
    bool m_IsPlacedAboard = false;        // true if a script has placed one on a platform since the last step
    bool m_IsCarried = false;             // true if a platform that animates physics has taken it along since
    std::optional<BodyPose> m_LeftPose;   // where the last step left it, if a script has moved it for the next one
    double m_CurrentAngle = 0;            // the body's angle at m_CurrentPose
    std::optional<BodyPose> m_StepTarget; // where the next step takes a kinematic body that animates physics
    float m_SavedAngularVelocity = 0;     // the body's own, while it turns to an angle target
    float m_GravityWeight = 1;            // how much of gravity acts on it: root motion may hold it up
    int m_RootMotionFrame = 0;            // the frame that last brought root motion
    MemberList<Rigidbody2D>::Node m_DepthNode{this}, m_InterpolationNode{this}, m_AngleTargetNode{this};
    uint64_t m_PlaceByDepth = 0;
    ContactPairList2D m_ContactPairs;
};

/// The nearest Rigidbody2D on an active game object, here or above, other than the excluded one. Null if there is none.
Rigidbody2D* FindAttachedRigidbody2D(const GameObject& gameObject, const Rigidbody2D* excluded = nullptr);
