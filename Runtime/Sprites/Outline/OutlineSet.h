#pragma once
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Geometry/Rect.h"
#include "Runtime/Sprites/Outline/OutlinePath.h"
#include "Runtime/Sprites/Outline/OutlineSettings.h"

/// The outlines around the solid pixels of an image: outer boundaries, holes, and islands in those. Pixel (x, y) is the
/// square from (x, y) to (x + 1, y + 1), and all points are whole numbers.
struct OutlineSet {
    Vector<OutlinePath> paths; // in the order of tracing, from the lowest row up

    /// The outlines stay offsetDistance pixels away from the dilated area.
    void Trace(std::span<const ColorRGBA32> pixels, int width, int height, const OutlineSettings& settings,
               float offsetDistance);

    Vector<Vector2f> GetPath(size_t index) const { return RemoveCollinearPoints(paths[index].points); }
    bool GetBounds(Rectf& bounds) const; // false without paths

private:
    float ComputeAutomaticDetail(float solidArea) const;
};
