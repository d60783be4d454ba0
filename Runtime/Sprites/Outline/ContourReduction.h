#pragma once
#include "Runtime/Sprites/Outline/BitGrid.h"
#include "Runtime/Sprites/Outline/OutlinePath.h"

/// Turns the staircase of a traced contour into a polygon that stays within half a pixel of it, and moves its vertices
/// away from the solid pixels by the distance.
Vector<OutlinePoint> ReduceAndOffsetContour(std::span<const GridPoint> contour, float distance);
