#include "Platform/Physics/Bullet/BulletScene.h"
#include "Platform/Physics/Refusal.h"
#include <algorithm>
#include <cassert>

namespace PhysicsKit {

BulletScene::BulletScene(const Settings& sdkSettings) : settings(sdkSettings) { std::ranges::fill(m_GroupMasks, ~0u); }

BulletScene::~BulletScene() {
    assert(m_Members.empty() && "members have to be removed before their scene ends");
    while (!joints.empty()) ReleaseJoint(joints[0]);
    while (!bodies.empty()) ReleaseActor(bodies[0]);
    while (!m_StaticActors.empty()) ReleaseActor(m_StaticActors[0]);
}

Actor* BulletScene::CreateActor(const ActorDesc& desc) {
    if (!Require(desc.IsValid(), "A body's mass, drag or pose is negative, infinite or NaN.")) return nullptr;
    return (desc.body ? bodies : m_StaticActors).Add(std::make_unique<BulletActor>(*this, desc, m_NextSerialNumber++));
}

void BulletScene::ReleaseActor(Actor& actor) {
    m_AreBodiesDisordered |= actor.IsDynamic();
    (actor.IsDynamic() ? bodies : m_StaticActors).Remove(static_cast<BulletActor&>(actor));
}

Joint* BulletScene::CreateJoint(const JointDesc& desc) {
    bool isHere = std::ranges::all_of(desc.actors, [&](Actor* actor) { return !actor || &actor->GetScene() == this; });
    if (!Require(isHere && desc.IsValid(), "A joint was not created: its bodies, limits or strengths are not valid."))
        return nullptr;
    return joints.Add(std::make_unique<BulletJoint>(desc));
}

bool BulletScene::IsEmpty() const {
    return bodies.empty() && m_StaticActors.empty() && joints.empty() && m_Members.empty();
}

void BulletScene::TellMembersOfCreation(Shape& shape) {
    for (SceneMember* member : m_Members) member->ShapeWasCreated(shape);
}

void BulletScene::TellMembersOfRelease(Shape& shape) {
    for (SceneMember* member : m_Members) member->ShapeWillBeReleased(shape);
}

static bool IsValidMaterial(const MaterialDesc& desc) {
    for (float friction : {desc.dynamicFriction, desc.staticFriction, desc.dynamicFrictionV, desc.staticFrictionV})
        if (!IsUsableSize(friction)) return false;
    for (CombineMode mode : {desc.frictionCombine, desc.restitutionCombine})
        if (mode < CombineMode::Average || mode > CombineMode::Maximum) return false;
    return desc.restitution >= 0 && desc.restitution <= 1 && IsUsable(desc.anisotropyDirection);
}

int BulletScene::CreateMaterial(const MaterialDesc& desc) {
    if (!IsValidMaterial(desc)) return -1;
    m_Materials.push_back(desc);
    return int(m_Materials.size()) - 1;
}

void BulletScene::ReleaseMaterial(int index) {
    if (index != kDefaultMaterial && HasMaterial(index)) m_Materials[index].reset();
}

void BulletScene::SetMaterial(int index, const MaterialDesc& desc) {
    if (Require(HasMaterial(index) && IsValidMaterial(desc), "A physics material's new values are out of range."))
        m_Materials[index] = desc;
}

void BulletScene::SetGravity(const Vec3& gravity) {
    if (!Require(IsUsable(gravity), "Gravity is infinite or NaN, and stays as it was.") || gravity == m_Gravity) return;
    m_Gravity = gravity;
    for (auto& body : bodies)
        if (body->IsSimulated() && body->UsesGravity()) body->WakeUp();
}

void BulletScene::SetGroupCollisionFlag(int group1, int group2, bool collide) {
    assert(std::min(group1, group2) >= 0 && std::max(group1, group2) < kCollisionGroupCount);
    if (collide == GetGroupCollisionFlag(group1, group2)) return;
    m_GroupMasks[group1] ^= 1u << group2;
    if (group1 != group2) m_GroupMasks[group2] ^= 1u << group1;
    m_GroupMasksChanged = true;
}

void BulletScene::SetActorGroupPairFlags(int group1, int group2, unsigned events) {
    assert(std::min(group1, group2) >= 0 && std::max(group1, group2) < kActorGroupCount);
    m_Reporter.groupPairEvents[group1][group2] = events;
    m_Reporter.groupPairEvents[group2][group1] = events;
}

void BulletScene::SetReports(TriggerReport* triggers, ContactReport* contacts, JointBreakReport* brokenJoints) {
    m_Reporter.triggers = triggers;
    m_Reporter.contacts = contacts;
    m_JointBreakReport = brokenJoints;
}

void BulletScene::Simulate(float seconds) {
    if (!Require(IsUsableSize(seconds), "The length of a physics step is negative, infinite or NaN.")) return;
    if (std::exchange(m_GroupMasksChanged, false))
        for (auto& body : bodies) body->RefilterShapes();
    if (std::exchange(m_AreBodiesDisordered, false)) bodies.SortBy(&BulletActor::serialNumber);

    for (auto& body : bodies) body->ReachAhead(seconds);
    pairs.Update(seconds);
    for (auto& body : bodies) body->BeginStep(seconds);
    if (seconds > 0) {
        m_Islands.Solve(*this, m_Solver, seconds);
        m_ContinuousCollision.ClampMotions(*this);
        MoveBodies(seconds);
        for (SceneMember* member : m_Members) member->Step(seconds);
    }
    m_IsReporting = true;
    m_Reporter.Report(pairs, seconds);
    m_IsReporting = false;
    ReleaseBrokenJoints();
}

void BulletScene::MoveBodies(float seconds) {
    for (auto& body : bodies)
        if (!body->IsSleeping()) body->Integrate(seconds, settings);
    for (auto& joint : joints) joint->RememberHolds();
    for (auto& joint : joints) joint->Project();
}

void BulletScene::ReleaseBrokenJoints() {
    for (size_t i = joints.size(); i-- > 0;) {
        BulletJoint& joint = joints[i];
        if (joint.GetBreakingLoad() == 0) continue;
        if (m_JointBreakReport) m_JointBreakReport->OnJointBreak(joint.GetBreakingLoad(), joint);
        ReleaseJoint(joint);
    }
}

} // namespace PhysicsKit
