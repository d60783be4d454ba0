#pragma once
#include "Platform/Physics/Reports.h"
#include "Runtime/Objects/ClassRegistry.h"
#include "Runtime/Physics/ContactRecord.h"

// The kit reports at the end of a step, when no script may run. These classes queue its reports, and send them as
// messages afterwards. Their queues keep their memory, so a steady step allocates nothing.

class Component;
namespace PhysicsKit {
class Scene;
}

class TriggerMessage final : public PhysicsKit::TriggerReport {
public:
    void OnTrigger(PhysicsKit::Shape& trigger, PhysicsKit::Shape& other, PhysicsKit::TriggerStatus status) override;
    void Send();

private:
    struct TriggerRecord {
        PhysicsKit::TriggerStatus status;
        Collider* trigger;
        Collider* other;
        Component* triggerBody; // the collider itself, if it has no body
        Component* otherBody;
    };
    bool IsRepeated(const TriggerRecord& record) const;

    Vector<TriggerRecord, MemLabel::Physics> m_Queue;
};

class ContactMessage final : public PhysicsKit::ContactReport {
public:
    void OnContactNotify(const PhysicsKit::ContactPair& pair, unsigned events) override;
    void Send();

private:
    struct Entry {
        ContactRecord record;
        size_t firstPoint, pointCount;
    };
    Vector<Entry, MemLabel::Physics> m_Queue;
    Vector<ContactPointRecord, MemLabel::Physics> m_Points;
};

class BrokenJointMessage final : public PhysicsKit::JointBreakReport {
public:
    void OnJointBreak(float load, PhysicsKit::Joint& joint) override;
    void Send(); // also destroys the components of broken joints

private:
    struct BrokenJointRecord {
        float load;
        InstanceID joint;
    };
    Vector<BrokenJointRecord, MemLabel::Physics> m_Queue;
};

class PhysicsMessages {
public:
    void InstallSceneReports(PhysicsKit::Scene& scene);
    /// Sends triggers, contacts and broken joints, in this order. Handlers can't destroy objects immediately, so that
    /// the queued records stay valid.
    void ProcessMessages();

private:
    TriggerMessage m_Triggers;
    ContactMessage m_Contacts;
    BrokenJointMessage m_BrokenJoints;
};
