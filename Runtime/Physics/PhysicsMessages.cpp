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

void TriggerMessage::OnTrigger(PhysicsKit::Shape& trigger, PhysicsKit::Shape& other, TriggerStatus status) {
    m_Queue.push_back({status, GetColliderOf(trigger), GetColliderOf(other)});
}

static Component& GetBodyOrSelf(Collider& collider) {
    if (Rigidbody* body = collider.GetRigidbody()) return *body;
    return collider;
}

static Message<Collider*>& GetTriggerMessage(TriggerStatus status) {
    if (status == TriggerStatus::Enter) return kOnTriggerEnter;
    return status == TriggerStatus::Leave ? kOnTriggerExit : kOnTriggerStay;
}

void TriggerMessage::Send(uint64_t moment) {
    for (const auto& [status, trigger, other] : m_Queue) {
        if (status != TriggerStatus::Leave && (trigger->IsGoneSince(moment) || other->IsGoneSince(moment))) continue;
        const Message<Collider*>& message = GetTriggerMessage(status);
        Component& triggerBody = GetBodyOrSelf(*trigger);
        Component& otherBody = GetBodyOrSelf(*other);
        trigger->SendMessageToGameObject(message(other));
        otherBody.SendMessageToGameObject(message(trigger));
        if (otherBody.GetGameObject() != other->GetGameObject() && other->IsTrigger())
            other->SendMessageToGameObject(message(trigger));
        if (triggerBody.GetGameObject() != trigger->GetGameObject())
            triggerBody.SendMessageToGameObject(message(other));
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

static bool HasLostSide(const ContactRecord& record, uint64_t moment) {
    for (int side = 0; side < 2; ++side)
        if (record.bodies[side] ? record.bodies[side]->IsGoneSince(moment)
                                : record.colliders[side]->IsGoneSince(moment))
            return true;
    return false;
}

void ContactMessage::Send(uint64_t moment) {
    for (auto& [record, firstPoint, pointCount] : m_Queue) {
        record.contacts = std::span(m_Points).subspan(firstPoint, pointCount);
        if (HasLostSide(record, moment)) record.events &= PhysicsKit::kEndOfTouch;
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
        if (joint && joint->IsActive() && !IsDestroyedSoon(*joint->GetGameObject()))
            joint->SendMessageToGameObject(kOnJointBreak(record.load));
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
    const uint64_t moment = Collider::GetMoment();
    m_Triggers.Send(moment);
    m_Contacts.Send(moment);
    m_BrokenJoints.Send();
}
