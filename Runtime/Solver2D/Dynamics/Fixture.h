#pragma once
#include "Runtime/Solver2D/Base/LinkedList.h"
#include "Runtime/Solver2D/Shapes/Shape.h"
#include <span>

namespace Solver2D {

class Body;
class BroadPhase;
class Fixture;

/// For the default ContactFilter. Two fixtures of one group, other than 0, collide when its index is positive. Any
/// other two collide when each one's mask has a bit of the other's category.
struct Filter {
    uint16_t categoryBits = 1, maskBits = 0xFFFF;
    int16_t groupIndex = 0;
};

struct FixtureDef {
    const Shape* shape = nullptr; // required; the fixture keeps a clone
    void* userData = nullptr;
    float friction = 0.2f, restitution = 0;
    float density = 0;     // only relative to the body's other fixtures: see BodyDef::mass
    bool isSensor = false; // reports overlaps; has neither mass nor a response
    Filter filter = {};
};

/// One child of a fixture's shape, and its proxy in the broad phase. The proxy's user data points here.
struct FixtureProxy {
    Fixture* fixture;
    int childIndex;
    int proxyId;
};

/// A shape on a body, with its surface. Body::CreateFixture makes it.
class Fixture : public Linked<Fixture> {
public:
    Fixture(BlockAllocator& allocator, Body& body, const FixtureDef& definition);
    Fixture(const Fixture&) = delete;
    ~Fixture();

    Body& GetBody() const { return m_Body; }
    const Shape& GetShape() const { return *m_Shape; }
    void* GetUserData() const { return m_UserData; }
    float GetFriction() const { return m_Friction; }
    float GetRestitution() const { return m_Restitution; }
    float GetDensity() const { return m_Density; }
    bool IsSensor() const { return m_IsSensor; }
    const Filter& GetFilter() const { return m_Filter; }

    bool TestPoint(Vec2 worldPoint) const;
    /// The next step asks the filter again, about present contacts and about pairs that it refused.
    void Refilter();

private:
    friend class Body;
    void CreateProxies(BroadPhase& broadPhase, const Transform& transform);
    void DestroyProxies(BroadPhase& broadPhase);
    void TouchProxies(BroadPhase& broadPhase);
    void Synchronize(BroadPhase& broadPhase, const Transform& from, const Transform& to);
    std::span<FixtureProxy> GetProxies() const { return {m_Proxies, size_t(m_ProxyCount)}; }

    BlockAllocator& m_Allocator;
    Body& m_Body;
    Shape* m_Shape;
    FixtureProxy* m_Proxies; // one for each child of the shape
    void* m_UserData;
    int m_ProxyCount = 0; // 0 on an inactive body
    float m_Friction, m_Restitution, m_Density;
    Filter m_Filter;
    bool m_IsSensor;
};

} // namespace Solver2D
