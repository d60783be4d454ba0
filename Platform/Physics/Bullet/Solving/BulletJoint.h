#pragma once
#include "Platform/Physics/Bullet/Solving/Row.h"
#include <optional>
#include <span>

namespace PhysicsKit {

class BulletActor;

/// Bullet's own joints have no soft limits, no warm start, and break by single rows; so a joint writes its rows itself.
class BulletJoint final : public Joint {
public:
    BT_DECLARE_ALIGNED_ALLOCATOR();
    explicit BulletJoint(const JointDesc& desc);
    ~BulletJoint() { Detach(); }

    const JointDesc& GetDesc() const override { return m_Desc; }
    void LoadFromDesc(const JointDesc& desc) override;
    bool IsSimulating() const override { return m_Desc.actors[0] || m_Desc.actors[1]; }

    BulletActor* GetActor(int index) const;
    void Detach();
    void WakeActors();

    // A step, in this order.
    void WriteRows(RowWriter& writer, btRigidBody& world);
    void LimitRowsToBreakingLoad(std::span<Row> rows, float seconds) const;
    void MeasureLoad(std::span<const Row> rows, float seconds);
    void Project();
    float GetBreakingLoad() const { return m_BreakingLoad; } // 0 while it holds

    int listIndex = -1;

    /// Of the last step, each for the row of that name.
    struct Impulses {
        float linear[3], linearLimit, linearDrive[3];
        float twist[2], swing1[2], swing2[2], cone, angularDrive[3];
    };

private:
    btTransform GetWorldFrame(int index) const;
    bool IsDragged();
    void SteadyActors(const btVector3& force, float seconds);
    void Refilter();

    JointDesc m_Desc;
    btTransform m_Frames[2];
    std::optional<btVector3> m_ImmovableAnchor; // in the last step, if its body is static or kinematic
    int m_DraggedSteps = 0;
    Impulses m_Impulses = {};
    float m_HingeAngle = 0;
    float m_BreakingLoad = 0;
};

} // namespace PhysicsKit
