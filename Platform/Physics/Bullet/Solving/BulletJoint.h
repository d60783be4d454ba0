#pragma once
#include "Platform/Physics/Bullet/Solving/Row.h"
#include <optional>
#include <span>

namespace PhysicsKit {

class BulletActor;

/// A joint of the kit, which writes its own rows for the solver: Bullet's joints have no soft limits and no warm start,
/// and break by the load on a single row.
class BulletJoint final : public Joint {
public:
    BT_DECLARE_ALIGNED_ALLOCATOR();
    explicit BulletJoint(const JointDesc& desc);
    ~BulletJoint() { Detach(); }

    const JointDesc& GetDesc() const override { return m_Desc; }
    void LoadFromDesc(const JointDesc& desc) override;
    bool IsSimulating() const override { return m_Desc.actors[0] || m_Desc.actors[1]; }

    BulletActor* GetActor(int index) const;
    bool IsAnchored() const { return IsMovedByScripts(0) || IsMovedByScripts(1); } // to what physics doesn't move
    bool IsDriven() const; // true if a spring or a motor turns its bodies
    btTransform GetWorldFrame(int index) const;
    void Detach(); // from both actors: the joint has no effect any more
    void WakeActors();

    // The stages of a step, in this order.
    void WriteRows(RowWriter& writer, btRigidBody& world);
    void LimitRowsToBreakingLoad(std::span<Row> rows, float seconds) const;
    void SteadyActors(const btVector3& force, float seconds);
    void MeasureLoad(std::span<const Row> rows, float seconds);
    void RememberHolds(); // where the step leaves them, to notice what is teleported until the next one
    void Project();
    float GetBreakingLoad() const { return m_BreakingLoad; } // 0 while it holds

    int listIndex = -1; // in the scene's joints

    /// The last step's impulses, one for each row that a joint may write. They are the first guess of the next step.
    struct Impulses {
        float linear[3], linearLimit, linearDrive[3];
        float twist[2], swing1[2], swing2[2], cone, friction[3], angularDrive[3];
        float pull;      // the sum of all linear ones, with the correction
        float limitLoad; // the sum for hard limits, one step earlier
    };

private:
    btTransform GetHold(int index) const;
    bool IsMovedByScripts(int index) const;
    Shift GetTeleport() const;
    void Refilter();

    JointDesc m_Desc;
    btTransform m_Frames[2];
    std::optional<btTransform> m_LastHolds[2];
    Impulses m_Impulses = {};
    float m_HingeAngle = 0;
    float m_BreakingLoad = 0;
};

} // namespace PhysicsKit
