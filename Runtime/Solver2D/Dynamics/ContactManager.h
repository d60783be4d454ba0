#pragma once
#include "Runtime/Solver2D/BroadPhase/BroadPhase.h"
#include "Runtime/Solver2D/Dynamics/Callbacks.h"
#include "Runtime/Solver2D/Dynamics/Contact.h"

namespace Solver2D {

/// Turns the broad phase's pairs into contacts, keeps them current, and destroys them when their fat boxes part.
class ContactManager {
public:
    ContactManager(BlockAllocator& allocator, const Tuning& tuning) : m_Allocator(allocator), m_Tuning(tuning) {}
    ContactManager(const ContactManager&) = delete;

    void SetFilter(ContactFilter& filter) { m_Filter = &filter; }
    void SetListener(ContactListener& listener) { m_Listener = &listener; }
    ContactListener& GetListener() const { return *m_Listener; }
    BroadPhase& GetBroadPhase() { return m_BroadPhase; }
    const BroadPhase& GetBroadPhase() const { return m_BroadPhase; }
    const LinkedList<Contact>& GetContacts() const { return m_Contacts; }

    void FindNewContacts() { m_BroadPhase.UpdatePairs(*this); }
    void AddPair(void* proxyA, void* proxyB); // both point to a FixtureProxy
    void Collide();                           // updates every contact with a moving body
    void UpdateSensors();
    void Update(Contact& contact) { contact.Update(*m_Listener, m_Tuning); }
    void Refilter(Contact& contact);                                      // the next step asks the filter again
    void Mark(const Contact& contact) { m_MarkedContacts.Mark(contact); } // the next step updates it
    void Destroy(Contact& contact);

private:
    static bool HasContact(const FixtureProxy& a, const FixtureProxy& b);
    bool ShouldCollide(const Fixture& a, const Fixture& b) const;

    BlockAllocator& m_Allocator;
    const Tuning& m_Tuning;
    BroadPhase m_BroadPhase;
    LinkedList<Contact> m_Contacts;
    MarkedList<Contact> m_MarkedContacts; // contacts of moving bodies, and those to filter again
    int m_SensorContactCount = 0;
    ContactFilter m_DefaultFilter, *m_Filter = &m_DefaultFilter;
    ContactListener m_DefaultListener, *m_Listener = &m_DefaultListener;
};

} // namespace Solver2D
