#pragma once
#include "Runtime/Solver2D/Base/Geometry.h"

// The callbacks of a world. None of them may create or destroy anything in the world.

namespace Solver2D {

class Body;
class Contact;
class Fixture;
struct Manifold;

class ContactFilter {
public:
    virtual ~ContactFilter() = default;
    /// Asked of a new pair, and again after Fixture::Refilter. By default the fixtures' Filters decide.
    virtual bool ShouldCollide(const Fixture& a, const Fixture& b);
};

struct ContactImpulse {
    float normalImpulses[maxManifoldPoints] = {}, tangentImpulses[maxManifoldPoints] = {};
    int count = 0;
};

class ContactListener {
public:
    virtual ~ContactListener() = default;
    virtual void BeginContact(Contact&) {}
    virtual void EndContact(Contact&) {} // also when a touching contact is destroyed, which may be between steps
    virtual void PreSolve(Contact&, const Manifold& /*oldManifold*/) {} // only for touching contacts without a sensor
    virtual void PostSolve(Contact&, const ContactImpulse&) {}
    virtual void BodyWoke(Body&) {} // may be called between steps
};

class QueryCallback {
public:
    virtual ~QueryCallback() = default;
    virtual bool ReportFixture(Fixture& fixture) = 0; // false stops the query
};

class RayCastCallback {
public:
    static constexpr float kIgnore = -1, kStop = 0, kGoOn = 1;
    virtual ~RayCastCallback() = default;
    /// Hits come in no order. Returns kIgnore, kStop, kGoOn, or the fraction to which the ray is clipped from then on.
    virtual float ReportFixture(Fixture& fixture, Vec2 point, Vec2 normal, float fraction) = 0;
};

} // namespace Solver2D
