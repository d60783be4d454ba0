#include "Runtime/Solver2D/Dynamics/ContactManager.h"
#include <utility>

namespace Solver2D {

bool ContactManager::HasContact(const FixtureProxy& a, const FixtureProxy& b) {
    const auto& ofA = a.fixture->GetBody().GetContacts();
    const auto& ofB = b.fixture->GetBody().GetContacts();
    // The shorter list is searched, as the ground may have thousands of contacts.
    for (const ContactEdge& edge : ofA.size() < ofB.size() ? ofA : ofB) {
        const int first = edge.contact->m_A.proxyId, second = edge.contact->m_B.proxyId;
        if ((first == a.proxyId && second == b.proxyId) || (first == b.proxyId && second == a.proxyId)) return true;
    }
    return false;
}

bool ContactManager::ShouldCollide(const Fixture& a, const Fixture& b) const {
    return b.GetBody().ShouldCollide(a.GetBody()) && m_Filter->ShouldCollide(a, b);
}

void ContactManager::AddPair(void* proxyA, void* proxyB) {
    const FixtureProxy& a = *static_cast<FixtureProxy*>(proxyA);
    const FixtureProxy& b = *static_cast<FixtureProxy*>(proxyB);
    if (&a.fixture->GetBody() == &b.fixture->GetBody()) return;
    if (HasContact(a, b) || !ShouldCollide(*a.fixture, *b.fixture)) return;
    Contact* contact = Contact::Create(a, b, m_Allocator);
    if (!contact) return;

    m_Contacts.PushFront(*contact);
    m_MarkedContacts.Add(*contact);
    contact->GetBodyA().m_Contacts.PushFront(contact->m_NodeA);
    contact->GetBodyB().m_Contacts.PushFront(contact->m_NodeB);
    if (contact->HasSensor()) {
        ++m_SensorContactCount;
    } else {
        contact->GetBodyA().SetAwake(true);
        contact->GetBodyB().SetAwake(true);
    }
}

void ContactManager::Destroy(Contact& contact) {
    if (contact.IsTouching()) m_Listener->EndContact(contact);
    if (contact.HasSensor()) --m_SensorContactCount;
    m_Contacts.Remove(contact);
    m_MarkedContacts.Remove(contact);
    contact.GetBodyA().m_Contacts.Remove(contact.m_NodeA);
    contact.GetBodyB().m_Contacts.Remove(contact.m_NodeB);
    Contact::Destroy(contact, m_Allocator);
}

void ContactManager::Refilter(Contact& contact) {
    contact.m_NeedsFiltering = true;
    Mark(contact);
}

void ContactManager::Collide() {
    m_MarkedContacts.ForEachMarked([&](Contact& contact) {
        if (std::exchange(contact.m_NeedsFiltering, false) &&
            !ShouldCollide(contact.GetFixtureA(), contact.GetFixtureB()))
            return Destroy(contact);
        if (!contact.GetBodyA().IsMoving() && !contact.GetBodyB().IsMoving()) return m_MarkedContacts.Unmark(contact);
        if (!m_BroadPhase.TestOverlap(contact.m_A.proxyId, contact.m_B.proxyId)) return Destroy(contact);
        Update(contact);
    });
}

void ContactManager::UpdateSensors() {
    if (m_SensorContactCount == 0) return;
    for (Contact& contact : m_Contacts)
        if (contact.HasSensor() && contact.IsEnabled()) Update(contact);
}

} // namespace Solver2D
