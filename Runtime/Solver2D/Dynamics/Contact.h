#pragma once
#include "Runtime/Solver2D/Base/MarkedList.h"
#include "Runtime/Solver2D/Collision/Manifold.h"
#include "Runtime/Solver2D/Dynamics/Body.h"

namespace Solver2D {

class ContactListener;

/// Which routine of the narrow phase serves a pair of shapes; shape A is the one named first.
enum class ContactKind : uint8_t {
    None, // edges and chains pass through each other
    CircleContact,
    PolygonAndCircleContact,
    PolygonContact,
    EdgeAndCircleContact,
    EdgeAndPolygonContact,
    ChainAndCircleContact,
    ChainAndPolygonContact
};

/// Two fixture children whose fat boxes overlap; they need not touch. The ContactManager makes it.
class Contact : public Linked<Contact>, public Markable {
public:
    /// The contact may have a and b exchanged. Returns null if their kinds of shape don't collide.
    static Contact* Create(const FixtureProxy& a, const FixtureProxy& b, BlockAllocator& allocator);
    static void Destroy(Contact& contact, BlockAllocator& allocator); // wakes the bodies if they touched
    Contact(ContactKind kind, const FixtureProxy& a, const FixtureProxy& b);
    Contact(const Contact&) = delete;

    /// Runs the narrow phase, carries impulses over to the points that remain, and tells the listener.
    void Update(ContactListener& listener, const Tuning& tuning);

    Fixture& GetFixtureA() const { return *m_A.fixture; }
    Fixture& GetFixtureB() const { return *m_B.fixture; }
    int GetChildIndexA() const { return m_A.childIndex; }
    int GetChildIndexB() const { return m_B.childIndex; }
    Body& GetBodyA() const { return *m_NodeB.other; }
    Body& GetBodyB() const { return *m_NodeA.other; }
    bool Involves(const Fixture& fixture) const { return m_A.fixture == &fixture || m_B.fixture == &fixture; }

    bool IsTouching() const { return m_IsTouching; }
    bool HasSensor() const { return m_HasSensor; } // such a contact has no manifold points
    const Manifold& GetManifold() const { return m_Manifold; }
    WorldManifold GetWorldManifold() const;

    bool IsEnabled() const { return m_IsEnabled; }
    void SetEnabled(bool enabled) { m_IsEnabled = enabled; } // until the next update
    bool NeedsSolving() const { return m_IsTouching && m_IsEnabled && !m_HasSensor; }

    // Free for the contact listener to set.
    void* userData = nullptr;
    float friction, restitution; // combined from both fixtures
    float tangentSpeed = 0;      // speed along the surface, as of a conveyor belt

private:
    friend class ContactManager;
    friend class ContactSolver;
    friend class ContinuousCollision;
    friend class Island;
    void Evaluate(const Tuning& tuning);

    ContactKind m_Kind;
    bool m_HasSensor;
    bool m_IsTouching = false, m_IsEnabled = true;
    bool m_NeedsFiltering = false;
    bool m_IsInIsland = false;
    bool m_HasToi = false;
    uint8_t m_ToiCount = 0; // impacts resolved in this step
    float m_Toi = 1;
    ContactEdge m_NodeA, m_NodeB; // the entries in the lists of body A and body B
    FixtureProxy m_A, m_B;
    Manifold m_Manifold;
};

} // namespace Solver2D
