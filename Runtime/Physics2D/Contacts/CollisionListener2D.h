#pragma once
#include "Runtime/Physics2D/Contacts/ContactPair2D.h"
#include "Runtime/Solver2D/Dynamics/Callbacks.h"
#include <memory>

/// Turns the solver's contacts into the collision and trigger messages. During a step it only keeps a record of each
/// pair of colliders; the messages follow, from copies, so that their handlers may change any collider or body.
class CollisionListener2D final : public Solver2D::ContactListener {
public:
    CollisionListener2D();
    ~CollisionListener2D() override;

    void BeginContact(Solver2D::Contact& contact) override;
    void EndContact(Solver2D::Contact& contact) override;
    void PreSolve(Solver2D::Contact& contact, const Solver2D::Manifold& oldManifold) override;
    void BodyWoke(Solver2D::Body& body) override;

    void SendContactMessages(); // requires that immediate destruction is disallowed

    /// Call it after a game object of the pairs has got or lost a component.
    static void UpdateAudiences(const ContactPairList2D& pairs);

    void MarkColliderContacts(Collider2D& collider, ContactPair2D::State state); // before its fixtures are destroyed
    void RemoveColliderContacts(Collider2D& collider);                           // after its fixtures were destroyed
    void RemoveRigidbodyContacts(Rigidbody2D& rigidbody);                        // after its colliders have left it

private:
    struct Record;
    struct PairTable;
    void Link(Record& record);
    void Unlink(Record& record);
    void Erase(ContactPair2D& pair);
    void NoteChange(const void* colliderOrRigidbody);
    void Watch(ContactPair2D& pair);
    void CollectReport(Record& record);
    void CollectReports();

    std::unique_ptr<PairTable> m_Table;
    Vector<ContactPair2D, MemLabel::Physics> m_Reports;
};
