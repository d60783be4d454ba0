#include "Runtime/Sprites/Outline/ContourReduction.h"
#include "Runtime/Sprites/Outline/ContourTracer.h"

static constexpr float kChainTolerance = 0.5f; // pixels

static Vector2f ToVector(GridPoint point) { return {float(point.x), float(point.y)}; }

/// Cuts the contour into digital straight lines, whose steps have at most two neighbouring directions.
static Vector<size_t> FindBreaks(std::span<const GridPoint> contour) {
    Vector<size_t> breaks = {0};
    unsigned usedDirections = 0;
    int firstDirection = 0;
    for (size_t i = 0; i < contour.size(); ++i) {
        const int direction = GetGridDirection(contour[i], contour[(i + 1) % contour.size()]);
        if (!usedDirections) firstDirection = direction;
        usedDirections |= 1u << direction;
        const int turn = (direction - firstDirection + kGridDirectionCount) % kGridDirectionCount;
        const bool turnsSharply = turn > 1 && turn < kGridDirectionCount - 1;
        if (!turnsSharply && std::popcount(usedDirections) <= 2) continue;
        breaks.push_back(i);
        usedDirections = 0;
    }
    return breaks;
}

/// Douglas-Peucker simplification of the contour from `start` to `end`. Appends the points that it keeps, including the
/// last but not the first.
static void SimplifyChain(std::span<const GridPoint> contour, size_t start, size_t end, Vector<OutlinePoint>& kept) {
    const Vector2f last = ToVector(contour[end]);
    while (true) {
        const Vector2f first = ToVector(contour[start]), chord = last - first;
        float largest = kChainTolerance * std::max(std::abs(chord.x), std::abs(chord.y));
        size_t split = start;
        for (size_t i = start; i != end; i = (i + 1) % contour.size()) {
            const float deviation = std::abs(Cross(chord, ToVector(contour[i]) - first));
            if (deviation <= largest) continue;
            largest = deviation;
            split = i;
        }
        if (split == start) break;
        SimplifyChain(contour, start, split, kept);
        start = split;
    }
    kept.push_back({.position = last});
}

Vector<OutlinePoint> ReduceAndOffsetContour(std::span<const GridPoint> contour, float distance) {
    Vector<OutlinePoint> kept;
    const Vector<size_t> breaks = FindBreaks(contour);
    for (size_t i = 0; i < breaks.size(); ++i) SimplifyChain(contour, breaks[i], breaks[(i + 1) % breaks.size()], kept);

    for (size_t i = 0; i < kept.size(); ++i) ComputeVertexNormal(kept, i);
    for (OutlinePoint& point : kept) point.position += point.normal * distance;
    return kept;
}
