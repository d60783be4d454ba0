#pragma once
#include "Platform/Physics/Bullet/Contacts/Face.h"
#include "Platform/Physics/Bullet/Contacts/ManifoldPoints.h"

namespace PhysicsKit {

class BulletShape;
struct ShapePair;

/// Finds all contact points of two polyhedra anew in each step, by clipping the faces that lie on each other. Points
/// that stay in place keep their impulses. With one new point in each step, as Bullet finds them, other ones of a
/// coin's many corners would bear it each time, and piles of coins would tremble for ever.
class FaceContacts {
public:
    /// True for a hull with another hull or a box. Bullet clips two boxes by itself.
    static bool AreFor(const ShapePair& pair);

    /// `nearest` is where Bullet finds the shapes nearest to each other, or null if it finds nothing. Shapes have
    /// contacts up to a few millimetres apart.
    void Update(ShapePair& pair, const TouchingPoint* nearest);

private:
    bool ChooseNormal(const ShapePair& pair, const btVector3& estimate, float leastGap, float widestGap);
    void FindPoints(const ShapePair& pair);

    btVector3 m_Normal;
    float m_Gap; // between the corners of the two shapes, along the normal; negative in an overlap
    Face m_FaceOfA, m_FaceOfB;
    std::vector<btVector3> m_Area, m_Rest; // of the polygon in which the faces overlap
    std::vector<TouchingPoint> m_Points;
};

} // namespace PhysicsKit
