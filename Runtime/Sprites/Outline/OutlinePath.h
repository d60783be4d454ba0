#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Math/Vector2.h"

struct OutlinePoint {
    static constexpr float kNotRemovable = -1;

    Vector2f position = {};    // in pixels
    Vector2f normal = {};      // away from the solid pixels
    bool isConcave = false;    // removing it only adds area
    float accumulatedCost = 0; // sum of the costs of removed neighbours
    float cost = 0;            // twice the area that its removal adds
    float pushOut = 0;         // how far removing a convex vertex moves its neighbours along their normals
};

/// A closed outline that can be simplified without uncovering pixels. It greedily removes the vertex whose removal adds
/// the least area. When a convex vertex is removed, its neighbours are pushed out so far that the new edge passes
/// through it. A removal that would make the outline cross itself is refused.
class OutlinePath {
public:
    /// The bounds enclose the points, and are clipped to the image.
    OutlinePath(Vector<OutlinePoint> tracedPoints, bool hole, Vector2f imageSize);

    /// Starts again from the traced points and drops that fraction of them, but at least one, and keeps at least four.
    /// An outer boundary is then clipped to its bounds.
    void Simplify(float fractionToDrop);

    Vector<OutlinePoint> points;
    bool isHole;
    Vector2f boundsMin, boundsMax;

private:
    size_t Wrap(size_t index, int step) const { return (index + points.size() + size_t(step)) % points.size(); }
    Vector2f GetPosition(size_t index, int step = 0) const { return points[Wrap(index, step)].position; }

    void UpdateBounds(Vector2f imageSize);
    void UpdateCosts();
    void ComputeSide(size_t index);
    void ComputeTriangleCost(size_t index);
    void ComputePushOutCost(size_t index);
    int FindCheapestVertex() const; // -1 when none can be removed
    bool RemoveCheapestVertex();
    bool TryToRemove(size_t index);
    bool SegmentCrossesOutline(Vector2f a, Vector2f b) const;
    void ClipToBounds();
    void ClipAgainstEdge(int axis, float limit, float insideSign);

    Vector<OutlinePoint> m_UnreducedPoints;
    Vector<size_t> m_WorkList; // vertices whose normal, side and cost are out of date
};

void ComputeVertexNormal(std::span<OutlinePoint> points, size_t index);

/// The positions, without those that lie on the segment between their neighbours.
Vector<Vector2f> RemoveCollinearPoints(std::span<const OutlinePoint> points);

constexpr float Cross(const Vector2f& a, const Vector2f& b) { return a.x * b.y - a.y * b.x; }
inline Vector2f SnapToPixel(Vector2f point) { return {std::floor(point.x + 0.5f), std::floor(point.y + 0.5f)}; }
