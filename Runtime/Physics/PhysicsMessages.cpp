#include "Runtime/Physics/PhysicsMessages.h"
#include "Platform/Physics/Joint.h"
#include "Platform/Physics/Scene.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Physics/Colliders/Collider.h"
#include "Runtime/Physics/Joints/Joint.h"
#include "Runtime/Physics/Rigidbody.h"
#include <algorithm>

using PhysicsKit::TriggerStatus;

static Component* GetBodyOrSelf(Collider* collider) {
    if (Rigidbody* body = collider->GetRigidbody()) return body;
    return collider;
}

void TriggerMessage::OnTrigger(PhysicsKit::Shape& trigger, PhysicsKit::Shape& other, TriggerStatus status) {
    Collider *own = GetColliderOf(trigger), *visitor = GetColliderOf(other);
    m_Queue.push_back({status, own, visitor, GetBodyOrSelf(own), GetBodyOrSelf(visitor)});
}

static Message<Collider*>& GetTriggerMessage(TriggerStatus status) {
    if (status == TriggerStatus::Enter) return kOnTriggerEnter;
    return status == TriggerStatus::Leave ? kOnTriggerExit : kOnTriggerStay;
}

static bool IsGone(const Collider& collider) {
    return !collider.GetShape() || IsDestroyedSoon(*collider.GetGameObject());
}

/// Whether the same two bodies have been told of each other in this step, and a script has taken one of them away
/// since: a coin that a hero reaches with his hand and his foot counts once.
bool TriggerMessage::IsRepeated(const TriggerRecord& record) const {
    if (!IsGone(*record.trigger) && !IsGone(*record.other)) return false;
    return std::any_of(m_Queue.data(), &record, [&](const TriggerRecord& earlier) {
        return earlier.status == record.status &&
               earlier.triggerBody->GetGameObject() == record.triggerBody->GetGameObject() &&
               earlier.otherBody->GetGameObject() == record.otherBody->GetGameObject();
    });
}

void TriggerMessage::Send() {
    for (const TriggerRecord& record : m_Queue) {
        if (IsRepeated(record)) continue;
        const auto& [status, trigger, other, triggerBody, otherBody] = record;
        const Message<Collider*>& message = GetTriggerMessage(status);
        trigger->SendMessageToGameObject(message(other));
        otherBody->SendMessageToGameObject(message(trigger));
        if (otherBody->GetGameObject() != other->GetGameObject() && other->IsTrigger())
            other->SendMessageToGameObject(message(trigger));
        if (triggerBody->GetGameObject() != trigger->GetGameObject())
            triggerBody->SendMessageToGameObject(message(other));
    }
    m_Queue.clear();
}

void ContactMessage::OnContactNotify(const PhysicsKit::ContactPair& pair, unsigned events) {
    ContactRecord record;
    record.events = events;
    for (int side = 0; side < 2; ++side) {
        record.bodies[side] = GetRigidbodyOf(*pair.actors[side]);
        record.colliders[side] = GetColliderOf(*pair.actors[side]->GetShapes().front());
    }
    record.summedNormalForce = FromKit(pair.sumNormalForce);
    record.summedFrictionForce = FromKit(pair.sumFrictionForce);
    record.relativeVelocity = FromKit(pair.velocities[0]) - FromKit(pair.velocities[1]);
    m_Queue.push_back({record, m_Points.size(), pair.points.size()});
    for (const auto& [shapes, point, normal] : pair.points)
        m_Points.push_back({{GetColliderOf(*shapes[0]), GetColliderOf(*shapes[1])}, FromKit(point), FromKit(normal)});
}

static void SendToBothSides(const Message<ContactRecord*>& message, ContactRecord& record) {
    for (int side = 0; side < 2; ++side) {
        record.receiverSide = side;
        Component* receiver = record.bodies[side];
        if (!receiver) receiver = record.colliders[side];
        receiver->SendMessageToGameObject(message(&record));
    }
}

void ContactMessage::Send() {
    for (auto& [record, firstPoint, pointCount] : m_Queue) {
        record.contacts = std::span(m_Points).subspan(firstPoint, pointCount);
        if (record.events & PhysicsKit::kStartOfTouch) SendToBothSides(kOnCollisionEnter, record);
        if (record.events & PhysicsKit::kEndOfTouch) SendToBothSides(kOnCollisionExit, record);
        if (record.events & PhysicsKit::kContinuingTouch) SendToBothSides(kOnCollisionStay, record);
    }
    m_Queue.clear();
    m_Points.clear();
}

void BrokenJointMessage::OnJointBreak(float load, PhysicsKit::Joint& joint) {
    auto* component = static_cast<Ulmar::Joint*>(joint.GetDesc().userData);
    if (!component) return;
    component->ForgetBrokenJoint();
    m_Queue.push_back({load, component->GetInstanceID()});
}

void BrokenJointMessage::Send() {
    for (const BrokenJointRecord& record : m_Queue) {
        PPtr<Ulmar::Joint> joint(record.joint);
        if (joint && joint->IsActive()) joint->SendMessageToGameObject(kOnJointBreak(record.load));
        if (!joint || !joint->GetGameObject()) continue;
        const ImmediateDestroyBan lifted(false);
        DestroyObjectChecked(joint);
    }
    m_Queue.clear();
}

void PhysicsMessages::InstallSceneReports(PhysicsKit::Scene& scene) {
    scene.SetReports(&m_Triggers, &m_Contacts, &m_BrokenJoints);
}

void PhysicsMessages::ProcessMessages() {
    const ImmediateDestroyBan ban;
    m_Triggers.Send();
    m_Contacts.Send();
    m_BrokenJoints.Send();
}
