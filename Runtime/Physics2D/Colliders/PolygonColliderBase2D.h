#pragma once
#include "Runtime/Meshes/Polygons/Polygon2D.h"
#include "Runtime/Physics2D/Colliders/Collider2D.h"

/// The area that lies inside an odd number of closed paths, cut into convex pieces of one fixture each. A piece that is
/// too small for the solver leaves a gap.
class PolygonColliderBase2D : public Collider2D {
    ENGINE_CLASS(PolygonColliderBase2D, Collider2D, 69)
public:
    virtual std::span<const Polygon2D::Path> GetPaths() const = 0;

private:
    void Create(const Placement& placement) final;
};
