#pragma once
#include "Runtime/Core/MemberList.h"
#include "Runtime/Objects/Component.h"
#include "Runtime/Physics2D/Contacts/ContactPair2D.h"
#include "Runtime/Physics2D/Pose2D.h"
#include <optional>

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
    struct Pose {
        Vector3f position;
        Quaternionf rotation;
    };

    void DestroyBody(DeactivateMode mode);
    void ClampValues();
    void PushValues();
    void RecreateHierarchyColliders();
    void RefreshJoints();
    bool HasAngleTarget() const { return m_AngleTargetNode.IsInList(); }
    void RestoreAfterAngleTarget();

    // Between the body and the transform: Rigidbody2DPoses.cpp
    void ReadTransform(); // into m_LastWrittenPose
    void Teleport(Vector2f position, float angle);
    void FollowTransform(int changes);
    void ResetInvalidPose();
    void RecordPoseBeforeStep();
    void WritePoseToTransform();
    void InterpolatePose(float sinceLastStep, float fractionOfStep);
    void WritePose(const Pose& pose);

    // In Rigidbody2DDriving.cpp
    struct Place {
        Vector2f position;
        float angle = 0;
    };
    Place GetPlace() const;
    bool MovesByItself() const;
    void NotePace(const Place& before); // after a script has moved the body from there
    void BeginDrivenStep();
    void EndDrivenStep();
    void EndDrivenFrame();
    void StopDriving();

    bool m_IsWriting = false;
    bool m_IsPreviousPoseValid = false;
    Solver2D::Body* m_Body = nullptr;
    // In world coordinates. The current and the previous pose are those after the last two steps.
    Pose m_CurrentPose, m_LastWrittenPose, m_PreviousPose;
    float m_SavedAngularVelocity = 0;

    // How a script moves a kinematic body.
    Place m_DrivenFrom, m_DrivenTo; // in its last frame
    double m_DrivenAt = 0;          // game time of that frame
    bool m_GoesOn = false;          // since the frame before, and not by a jump
    Vector3f m_Pace;                // in x, y and about z, a second
    std::optional<Place> m_StepEnd; // where the last step took it, if it leads what lies on it

    MemberList<Rigidbody2D>::Node m_DepthNode{this}, m_InterpolationNode{this}, m_AngleTargetNode{this},
        m_DrivenNode{this};
    uint64_t m_PlaceByDepth = 0;
    ContactPairList2D m_ContactPairs;
};

/// The nearest Rigidbody2D on an active game object, here or above, other than the excluded one. Null if there is none.
Rigidbody2D* FindAttachedRigidbody2D(const GameObject& gameObject, const Rigidbody2D* excluded = nullptr);
