#pragma once
#include "Runtime/Solver2D/Base/Geometry.h"
#include <cassert>

namespace Solver2D {

/// The vertex or face of each shape that made a contact point.
struct ContactFeature {
    enum Type : uint8_t { kVertex, kFace };
    uint8_t indexA = 0, indexB = 0;
    Type typeA = kVertex, typeB = kVertex;

    ContactFeature Swapped() const { return {indexB, indexA, typeB, typeA}; }
    bool operator==(const ContactFeature&) const = default;
};

/// A point with the same ID in the next step is the same point, and starts from its impulses.
using ContactID = ContactFeature;

struct ManifoldPoint {
    Vec2 localPoint; // on the shape without the reference face, in its coordinates; for circles, B's centre
    float normalImpulse = 0, tangentImpulse = 0;
    ContactID id;
};

/// Where two shapes touch, in their own coordinates, so that it stays true while the solver moves them a little.
struct Manifold {
    enum Type : int { kCircles, kFaceA, kFaceB }; // which shape has the reference face

    ManifoldPoint points[maxManifoldPoints];
    Vec2 localNormal; // the reference face's normal; 0 for circles
    Vec2 localPoint;  // a point on the reference face; for circles, A's centre
    Type type = kCircles;
    int pointCount = 0;

    void SetReference(Type newType, Vec2 normal, Vec2 point) {
        type = newType;
        localNormal = normal;
        localPoint = point;
    }
    void AddPoint(Vec2 point, ContactID id = {}) {
        assert(pointCount < maxManifoldPoints);
        points[pointCount++] = {.localPoint = point, .id = id};
    }
};

struct WorldManifold {
    Vec2 normal;                               // a unit vector from A to B
    Vec2 points[maxManifoldPoints];            // midway between the two surfaces
    float separations[maxManifoldPoints] = {}; // negative where they overlap

    void Initialize(const Manifold& manifold, const Transform& transformA, float radiusA, const Transform& transformB,
                    float radiusB);
};

/// From one circle's centre to another's. Two in one place part sideways.
inline Vec2 GetNormalBetween(Vec2 centerA, Vec2 centerB) {
    const Vec2 way = centerB - centerA;
    return SqrMagnitude(way) > epsilon * epsilon ? Normalized(way) : Vec2{1, 0};
}

} // namespace Solver2D
