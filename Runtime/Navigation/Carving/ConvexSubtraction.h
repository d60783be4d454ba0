#pragma once
#include "Runtime/Nav/Mesh/TileFormat.h"
#include "Runtime/Navigation/Carving/CarveHull.h"

/// The point of the welding grid that is nearest.
inline Vector3f SnapToGrid(const Vector3f& point, float quantum) {
    return Vector3f::Build([&](auto axis) { return std::floor(point.*axis / quantum + 0.5f) * quantum; });
}

/// What is left of a convex polygon outside a hull, as convex pieces on the welding grid. The hull's cross-section is
/// found by clipping; the ring around it is triangulated, and the triangles are merged where they stay convex.
class ConvexSubtraction {
public:
    explicit ConvexSubtraction(float quantum) : m_Quantum(quantum) {}

    /// Returns false if the hull misses the polygon. A polygon that lies inside the hull leaves no pieces.
    bool Subtract(const Nav::PolygonCorners& polygon, const CarveHull& hull);
    std::span<const Nav::PolygonCorners> GetPieces() const { return m_Pieces; } // valid until the next Subtract

private:
    static constexpr uint8_t kOnPlane = 0x80;
    struct TaggedPoint {
        Vector3f point;
        /// Names the edge that ends here: kOnPlane | plane for a cut, or the polygon's corner where its own edge ends.
        uint8_t tag;
    };

    bool Intersect(const Nav::PolygonCorners& polygon, const CarveHull& hull);
    void Triangulate(const Nav::PolygonCorners& polygon, const CarveHull& hull);
    bool AddTriangle(const Vector3f& a, const Vector3f& b, const Vector3f& c); // false for one without an area
    void MergePieces();

    float m_Quantum;
    Nav::Array<TaggedPoint> m_Inside, m_Clipped;
    Nav::Array<Nav::PolygonCorners> m_Pieces;
};
