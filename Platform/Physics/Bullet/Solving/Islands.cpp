#include "Platform/Physics/Bullet/Solving/Islands.h"
#include "Platform/Physics/Bullet/BulletScene.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"

namespace PhysicsKit {

static bool IsSimulated(const BulletActor* actor) { return actor && actor->IsSimulated(); }

static bool IsMovingKinematic(const BulletActor* actor) {
    return actor && actor->IsKinematic() &&
           (actor->GetLinearVelocity() != Vec3{} || actor->GetAngularVelocity() != Vec3{});
}

int Islands::FindRoot(int body) {
    while (m_Nodes[body].parent != body) {
        m_Nodes[body].parent = m_Nodes[m_Nodes[body].parent].parent;
        body = m_Nodes[body].parent;
    }
    return body;
}

/// Static and kinematic actors don't connect islands, but a moving one keeps the bodies that it touches awake.
void Islands::Join(BulletActor* a, BulletActor* b) {
    if (IsSimulated(a) && IsSimulated(b))
        m_Nodes[FindRoot(a->listIndex)].parent = FindRoot(b->listIndex);
    else if (IsSimulated(a) && IsMovingKinematic(b))
        a->WakeUp();
    else if (IsSimulated(b) && IsMovingKinematic(a))
        b->WakeUp();
}

void Islands::Enlist(const BulletActor* a, const BulletActor* b, int Node::*list, int index) {
    const BulletActor* member = IsSimulated(a) ? a : b;
    if (!IsSimulated(member) || member->IsSleeping()) return;
    int& first = m_Nodes[FindRoot(member->listIndex)].*list;
    m_Links.push_back({index, first});
    first = int(m_Links.size()) - 1;
}

void Islands::Build(BulletScene& scene) {
    m_Nodes.clear();
    m_Links.clear();
    m_Contacts.clear();
    for (auto& body : scene.bodies) m_Nodes.push_back({body->listIndex});
    const IndexedList<ShapePair>& pairs = scene.pairs.GetAll();
    for (auto& pair : pairs) {
        if (pair->kind != PairKind::Contact || pair->GetPointCount() == 0) continue;
        m_Contacts.push_back(pair->listIndex);
        Join(&pair->a->actor, &pair->b->actor);
    }
    for (auto& joint : scene.joints) Join(joint->GetActor(0), joint->GetActor(1));

    for (auto& body : scene.bodies)
        if (body->WantsToStayAwake()) m_Nodes[FindRoot(body->listIndex)].isAwake = true;
    for (auto& body : scene.bodies) {
        if (body->IsSimulated()) body->SetAwake(m_Nodes[FindRoot(body->listIndex)].isAwake);
        Enlist(body.get(), nullptr, &Node::firstBody, body->listIndex);
    }
    for (int index : m_Contacts) Enlist(&pairs[index].a->actor, &pairs[index].b->actor, &Node::firstPair, index);
    for (auto& joint : scene.joints)
        Enlist(joint->GetActor(0), joint->GetActor(1), &Node::firstJoint, joint->listIndex);
}

void Islands::Solve(BulletScene& scene, Solver& solver, float seconds) {
    Build(scene);
    btVector3 gravity = ToBullet(scene.GetGravity());
    for (const Node& island : m_Nodes) {
        if (island.firstBody == kEnd) continue;
        for (int link = island.firstBody; link != kEnd; link = m_Links[link].next) {
            BulletActor& body = scene.bodies[m_Links[link].index];
            body.ApplyForces(seconds, gravity, scene.settings);
            solver.Add(body);
        }
        for (int link = island.firstPair; link != kEnd; link = m_Links[link].next)
            solver.Add(scene.pairs.GetAll()[m_Links[link].index]);
        for (int link = island.firstJoint; link != kEnd; link = m_Links[link].next)
            solver.Add(scene.joints[m_Links[link].index]);
        solver.SolveIsland(seconds);
    }
}

} // namespace PhysicsKit
