#pragma once
#include "Platform/Physics/Bullet/BulletActor.h"
#include "Platform/Physics/Bullet/ContinuousCollision.h"
#include "Platform/Physics/Bullet/ShapePairs.h"
#include "Platform/Physics/Bullet/Shapes/ShapeTree.h"
#include "Platform/Physics/Bullet/Solving/BulletJoint.h"
#include "Platform/Physics/Bullet/Solving/Islands.h"
#include "Platform/Physics/Bullet/Solving/Solver.h"
#include "Platform/Physics/Bullet/TouchReporter.h"
#include "Platform/Physics/Material.h"
#include "Platform/Physics/Shape.h"

namespace PhysicsKit {

/// A scene of the kit. Its parts refer to each other, so they are public to this folder.
class BulletScene final : public Scene {
public:
    BT_DECLARE_ALIGNED_ALLOCATOR();
    explicit BulletScene(const Settings& settings);
    ~BulletScene() override;

    Actor* CreateActor(const ActorDesc& desc) override;
    void ReleaseActor(Actor& actor) override;
    Joint* CreateJoint(const JointDesc& desc) override;
    void ReleaseJoint(Joint& joint) override { joints.Remove(static_cast<BulletJoint&>(joint)); }
    void AddMember(SceneMember& member) override { m_Members.push_back(&member); }
    void RemoveMember(SceneMember& member) override { std::erase(m_Members, &member); }
    bool IsEmpty() const override;

    int CreateMaterial(const MaterialDesc& desc) override;
    void ReleaseMaterial(int index) override;
    const MaterialDesc& GetMaterial(int index) const override {
        return *m_Materials[HasMaterial(index) ? index : kDefaultMaterial];
    }
    void SetMaterial(int index, const MaterialDesc& desc) override;

    Vec3 GetGravity() const override { return m_Gravity; }
    void SetGravity(const Vec3& gravity) override;
    bool GetGroupCollisionFlag(int group1, int group2) const override { return m_GroupMasks[group1] >> group2 & 1; }
    void SetGroupCollisionFlag(int group1, int group2, bool collide) override;
    void SetActorGroupPairFlags(int group1, int group2, unsigned events) override;
    void SetReports(TriggerReport* triggers, ContactReport* contacts, JointBreakReport* brokenJoints) override;

    void Simulate(float seconds) override;

    bool RaycastClosestShape(const Vec3& origin, const Vec3& direction, float maxDistance, const QueryFilter& filter,
                             Hit& hit) const override;
    void RaycastAllShapes(const Vec3& origin, const Vec3& direction, float maxDistance, const QueryFilter& filter,
                          RaycastReport& report) const override;
    bool SweepClosestShape(const Capsule& capsule, const Vec3& direction, float maxDistance, const QueryFilter& filter,
                           Hit& hit) const override;
    size_t OverlapBounds(const Bounds& bounds, const QueryFilter& filter, std::span<Shape*> found) const override;

    void TellMembersOfCreation(Shape& shape);
    void TellMembersOfRelease(Shape& shape);
    bool IsReporting() const { return m_IsReporting; }

    const Settings& settings;
    btRigidBody immovableBody{0, nullptr, nullptr}; // stands for the world and all static actors in the solver
    ShapeTree staticShapes;
    ShapeTree dynamicShapes;
    ShapePairs pairs{*this};
    IndexedList<BulletActor> bodies; // dynamic actors, kinematic ones included
    IndexedList<BulletJoint> joints;
    uint32_t nextShapeNumber = 0;

private:
    bool HasMaterial(int index) const { return size_t(index) < m_Materials.size() && m_Materials[index]; }
    void MoveBodies(float seconds);
    void ReleaseBrokenJoints();

    IndexedList<BulletActor> m_StaticActors;
    std::vector<SceneMember*> m_Members;
    std::vector<std::optional<MaterialDesc>> m_Materials{MaterialDesc{}};
    Vec3 m_Gravity;
    uint32_t m_GroupMasks[kCollisionGroupCount];
    bool m_GroupMasksChanged = false;
    bool m_AreBodiesDisordered = false; // the solver takes them in the order of their creation
    bool m_IsReporting = false;
    uint32_t m_NextSerialNumber = 0;

    Islands m_Islands;
    Solver m_Solver{*this};
    ContinuousCollision m_ContinuousCollision;
    TouchReporter m_Reporter;
    JointBreakReport* m_JointBreakReport = nullptr;
};

} // namespace PhysicsKit
