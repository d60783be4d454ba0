#include "Runtime/Solver2D/Dynamics/Fixture.h"
#include "Runtime/Solver2D/Dynamics/World.h"

namespace Solver2D {

Fixture::Fixture(BlockAllocator& allocator, Body& body, const FixtureDef& definition)
    : m_Allocator(allocator),
      m_Body(body),
      m_Shape(definition.shape->Clone(allocator)),
      m_Proxies(static_cast<FixtureProxy*>(allocator.Allocate(m_Shape->GetChildCount() * sizeof(FixtureProxy)))),
      m_UserData(definition.userData),
      m_Friction(definition.friction),
      m_Restitution(definition.restitution),
      m_Density(definition.density),
      m_Filter(definition.filter),
      m_IsSensor(definition.isSensor) {}

Fixture::~Fixture() {
    m_Allocator.Free(m_Proxies, m_Shape->GetChildCount() * sizeof(FixtureProxy));
    m_Shape->DeleteClone(m_Allocator);
}

bool Fixture::TestPoint(Vec2 worldPoint) const { return m_Shape->TestPoint(m_Body.GetTransform(), worldPoint); }

void Fixture::Refilter() {
    ContactManager& contactManager = m_Body.GetWorld().GetContactManager();
    for (ContactEdge& edge : m_Body.GetContacts())
        if (edge.contact->Involves(*this)) contactManager.Refilter(*edge.contact);
    TouchProxies(contactManager.GetBroadPhase());
}

// A box that is not finite would spread to its ancestors in the tree and hide other proxies, so none gets in.

void Fixture::CreateProxies(BroadPhase& broadPhase, const Transform& transform) {
    m_ProxyCount = m_Shape->GetChildCount();
    for (int child = 0; child < m_ProxyCount; ++child) {
        const AABB box = m_Shape->ComputeAABB(transform, child);
        m_Proxies[child] = {this, child, broadPhase.CreateProxy(box.IsFinite() ? box : AABB(), &m_Proxies[child])};
    }
}

void Fixture::Synchronize(BroadPhase& broadPhase, const Transform& from, const Transform& to) {
    for (const FixtureProxy& proxy : GetProxies()) {
        const AABB swept =
            m_Shape->ComputeAABB(to, proxy.childIndex).Union(m_Shape->ComputeAABB(from, proxy.childIndex));
        if (swept.IsFinite()) broadPhase.MoveProxy(proxy.proxyId, swept, to.p - from.p);
    }
}

void Fixture::DestroyProxies(BroadPhase& broadPhase) {
    for (const FixtureProxy& proxy : GetProxies()) broadPhase.DestroyProxy(proxy.proxyId);
    m_ProxyCount = 0;
}

void Fixture::TouchProxies(BroadPhase& broadPhase) {
    for (const FixtureProxy& proxy : GetProxies()) broadPhase.TouchProxy(proxy.proxyId);
}

bool ContactFilter::ShouldCollide(const Fixture& fixtureA, const Fixture& fixtureB) {
    const Filter &a = fixtureA.GetFilter(), &b = fixtureB.GetFilter();
    if (a.groupIndex == b.groupIndex && a.groupIndex != 0) return a.groupIndex > 0;
    return (a.maskBits & b.categoryBits) && (a.categoryBits & b.maskBits);
}

} // namespace Solver2D
