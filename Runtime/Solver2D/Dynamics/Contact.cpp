#include "Runtime/Solver2D/Dynamics/Contact.h"
#include "Runtime/Solver2D/Base/BlockAllocator.h"
#include "Runtime/Solver2D/Collision/Collide.h"
#include "Runtime/Solver2D/Collision/Distance.h"
#include "Runtime/Solver2D/Dynamics/Callbacks.h"
#include "Runtime/Solver2D/Shapes/ChainShape.h"
#include "Runtime/Solver2D/Shapes/CircleShape.h"
#include "Runtime/Solver2D/Shapes/PolygonShape.h"

namespace Solver2D {

using enum ContactKind;

static ContactKind FindContactKind(const FixtureProxy& a, const FixtureProxy& b) {
    static constexpr ContactKind kRegistry[Shape::kKindCount][Shape::kKindCount] = {
        // rows by the kind of shape A, columns by that of shape B: circle, edge, polygon, chain
        {CircleContact, None, None, None},
        {EdgeAndCircleContact, None, EdgeAndPolygonContact, None},
        {PolygonAndCircleContact, None, PolygonContact, None},
        {ChainAndCircleContact, None, ChainAndPolygonContact, None},
    };
    return kRegistry[a.fixture->GetShape().kind][b.fixture->GetShape().kind];
}

Contact* Contact::Create(const FixtureProxy& a, const FixtureProxy& b, BlockAllocator& allocator) {
    if (const ContactKind kind = FindContactKind(a, b); kind != None) return allocator.New<Contact>(kind, a, b);
    if (const ContactKind kind = FindContactKind(b, a); kind != None) return allocator.New<Contact>(kind, b, a);
    return nullptr;
}

void Contact::Destroy(Contact& contact, BlockAllocator& allocator) {
    if (contact.m_Manifold.pointCount > 0) {
        contact.GetBodyA().SetAwake(true);
        contact.GetBodyB().SetAwake(true);
    }
    allocator.Delete(&contact);
}

Contact::Contact(ContactKind kind, const FixtureProxy& a, const FixtureProxy& b)
    : friction(std::sqrt(a.fixture->GetFriction() * b.fixture->GetFriction())),
      restitution(std::max(a.fixture->GetRestitution(), b.fixture->GetRestitution())),
      m_Kind(kind),
      m_HasSensor(a.fixture->IsSensor() || b.fixture->IsSensor()),
      m_NodeA{{}, &b.fixture->GetBody(), this},
      m_NodeB{{}, &a.fixture->GetBody(), this},
      m_A(a),
      m_B(b) {}

WorldManifold Contact::GetWorldManifold() const {
    WorldManifold world;
    world.Initialize(m_Manifold, GetBodyA().GetTransform(), GetFixtureA().GetShape().radius, GetBodyB().GetTransform(),
                     GetFixtureB().GetShape().radius);
    return world;
}

void Contact::Evaluate(const Tuning& tuning) {
    const Shape &a = GetFixtureA().GetShape(), &b = GetFixtureB().GetShape();
    const Transform &transformA = GetBodyA().GetTransform(), &transformB = GetBodyB().GetTransform();
    auto circle = [](const Shape& shape) -> auto& { return static_cast<const CircleShape&>(shape); };
    auto polygon = [](const Shape& shape) -> auto& { return static_cast<const PolygonShape&>(shape); };
    auto edge = [&] {
        return a.kind == Shape::kChain ? static_cast<const ChainShape&>(a).GetChildEdge(m_A.childIndex)
                                       : static_cast<const EdgeShape&>(a);
    };
    switch (m_Kind) {
    case CircleContact: return CollideCircles(m_Manifold, circle(a), transformA, circle(b), transformB);
    case PolygonAndCircleContact:
        return CollidePolygonAndCircle(m_Manifold, polygon(a), transformA, circle(b), transformB);
    case PolygonContact: return CollidePolygons(m_Manifold, polygon(a), transformA, polygon(b), transformB);
    case EdgeAndCircleContact:
    case ChainAndCircleContact: return CollideEdgeAndCircle(m_Manifold, edge(), transformA, circle(b), transformB);
    case EdgeAndPolygonContact:
    case ChainAndPolygonContact:
        return CollideEdgeAndPolygon(m_Manifold, edge(), transformA, polygon(b), transformB, tuning.polygonRadius);
    case None: return;
    }
}

static void CarryImpulsesOver(const Manifold& from, Manifold& to) {
    const std::span oldPoints(from.points, from.pointCount);
    for (ManifoldPoint& point : std::span(to.points, to.pointCount))
        if (auto old = std::ranges::find(oldPoints, point.id, &ManifoldPoint::id); old != oldPoints.end()) {
            point.normalImpulse = old->normalImpulse;
            point.tangentImpulse = old->tangentImpulse;
        }
}

void Contact::Update(ContactListener& listener, const Tuning& tuning) {
    const Manifold oldManifold = m_Manifold;
    const bool wasTouching = m_IsTouching;
    m_IsEnabled = true;

    if (m_HasSensor) {
        m_IsTouching = TestOverlap(GetFixtureA().GetShape(), m_A.childIndex, GetFixtureB().GetShape(), m_B.childIndex,
                                   GetBodyA().GetTransform(), GetBodyB().GetTransform());
    } else {
        Evaluate(tuning);
        CarryImpulsesOver(oldManifold, m_Manifold);
        m_IsTouching = m_Manifold.pointCount > 0;
        if (m_IsTouching != wasTouching) {
            GetBodyA().SetAwake(true);
            GetBodyB().SetAwake(true);
        }
    }

    if (m_IsTouching && !wasTouching) listener.BeginContact(*this);
    if (!m_IsTouching && wasTouching) listener.EndContact(*this);
    if (m_IsTouching && !m_HasSensor) listener.PreSolve(*this, oldManifold);
}

} // namespace Solver2D
