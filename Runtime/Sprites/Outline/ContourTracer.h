#pragma once
#include "Runtime/Sprites/Outline/BitGrid.h"

/// The boundary points of a region, each next to the one before: counter-clockwise, or clockwise around a hole.
struct Contour {
    Vector<GridPoint> points;
    bool isHole = false;
    float area = 0; // in square pixels; positive for holes too
};

/// Finds the boundaries of a grid's regions by Moore-neighbour tracing, from the lowest row up. What a contour encloses
/// is inverted in a working copy, so that its holes are found as regions next, and then the islands in those. The grid
/// must outlive the tracer.
class ContourTracer {
public:
    explicit ContourTracer(const BitGrid& solid) : m_Solid(solid), m_Work(solid) {}
    bool NextContour(Contour& contour); // false after the last one; specks are skipped

private:
    double FollowBoundary(Vector<GridPoint>& points) const;
    bool FindNextBoundaryPoint(GridPoint previous, GridPoint current, GridPoint& next) const;
    void EraseContourRegion(std::span<const GridPoint> points);

    const BitGrid& m_Solid;
    BitGrid m_Work;
    GridPoint m_Start; // first point of the last contour
};

constexpr int kGridDirectionCount = 8;
/// The direction from one point to another: 0 is towards -x, and the numbers increase counter-clockwise.
int GetGridDirection(GridPoint from, GridPoint to);
