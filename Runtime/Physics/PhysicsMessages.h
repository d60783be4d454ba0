#pragma once
#include "Platform/Physics/Reports.h"
#include "Runtime/Objects/ClassRegistry.h"
#include "Runtime/Physics/ContactRecord.h"

// The kit reports while it finishes a step, when no script may run. Each of these takes notes then, and sends them as
// messages afterwards. Their queues keep their memory.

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
    };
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
    void Send(); // and destroys the components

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
    /// Triggers, contacts, broken joints. Immediate destruction is refused meanwhile, so the records stay valid.
    void ProcessMessages();

private:
    TriggerMessage m_Triggers;
    ContactMessage m_Contacts;
    BrokenJointMessage m_BrokenJoints;
};
