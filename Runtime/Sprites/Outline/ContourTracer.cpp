#include "Runtime/Sprites/Outline/ContourTracer.h"
#include <algorithm>
#include <cassert>
#include <cmath>

static constexpr double kSmallestArea = 4; // square pixels
static constexpr GridPoint kDirections[kGridDirectionCount] = {{-1, 0}, {-1, -1}, {0, -1}, {1, -1},
                                                               {1, 0},  {1, 1},   {0, 1},  {-1, 1}};

int GetGridDirection(GridPoint from, GridPoint to) {
    assert(from != to);
    const GridPoint step = {std::clamp(to.x - from.x, -1, 1), std::clamp(to.y - from.y, -1, 1)};
    return int(std::ranges::find(kDirections, step) - kDirections);
}

bool ContourTracer::NextContour(Contour& contour) {
    while (m_Work.FindFirstSet(m_Start)) {
        const double signedArea = FollowBoundary(contour.points);
        EraseContourRegion(contour.points);
        if (std::abs(signedArea) < kSmallestArea) continue;

        contour.isHole = !m_Solid.Test(m_Start);
        contour.area = float(std::abs(signedArea));
        if (contour.isHole == (signedArea > 0)) std::ranges::reverse(contour.points);
        return true;
    }
    return false;
}

/// Traces the boundary once round, from m_Start. Returns its signed area.
double ContourTracer::FollowBoundary(Vector<GridPoint>& points) const {
    points.clear();
    int64_t doubleArea = 0;
    GridPoint previous = {m_Start.x - 1, m_Start.y}, current = m_Start, next;
    do {
        points.push_back(current);
        if (!FindNextBoundaryPoint(previous, current, next)) break;
        doubleArea += int64_t(current.x) * next.y - int64_t(current.y) * next.x;
        previous = current;
        current = next;
    } while (current != m_Start);
    return double(doubleArea) / 2;
}

bool ContourTracer::FindNextBoundaryPoint(GridPoint previous, GridPoint current, GridPoint& next) const {
    const int back = GetGridDirection(current, previous);
    for (int turn = 1; turn <= kGridDirectionCount; ++turn) {
        const GridPoint step = kDirections[(back + turn) % kGridDirectionCount];
        next = {current.x + step.x, current.y + step.y};
        if (m_Work.Test(next)) return true;
    }
    return false;
}

/// An edge fill: wherever the contour crosses a row, that row is inverted from there to a fixed column. What lies
/// outside is inverted an even number of times.
void ContourTracer::EraseContourRegion(std::span<const GridPoint> points) {
    const int referenceX = points.front().x;
    int enteredFrom = points.back().y;
    for (size_t i = 0; i < points.size();) {
        const int y = points[i].y;
        int crossing = points[i].x;
        for (++i; i < points.size() && points[i].y == y; ++i) {
            if (enteredFrom < y) crossing = std::max(crossing, points[i].x);
            if (enteredFrom > y) crossing = std::min(crossing, points[i].x);
        }
        const int leftTo = points[i % points.size()].y;
        const bool turnsBack = leftTo == enteredFrom && leftTo != y;
        if (!turnsBack)
            for (int x = std::min(crossing, referenceX); x < std::max(crossing, referenceX); ++x) m_Work.Toggle({x, y});
        enteredFrom = y;
    }
    for (GridPoint point : points) m_Work.Clear(point);
}
