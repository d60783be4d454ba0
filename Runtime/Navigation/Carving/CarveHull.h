#pragma once
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/Math/Geometry/Plane.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Nav/Containers.h"

/// An obstacle's box, centred on the matrix's origin.
struct CarveShape {
    Matrix4x4f localToWorld;
    Vector3f halfExtents;

    MinMaxAABB GetWorldBox() const;
};

/// A convex volume: what lies behind all of its planes.
using CarveHull = Nav::FixedList<Plane, 12>;

/// Where an agent's feet can't be: the box, grown sideways by the agent's radius and downwards by its height. Relative
/// to `center`. Empty if the box has been scaled to nothing.
CarveHull MakeCarveHull(const CarveShape& shape, const Vector3f& center, float agentRadius, float agentHeight);
