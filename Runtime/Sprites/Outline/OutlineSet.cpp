#include "Runtime/Sprites/Outline/OutlineSet.h"
#include "Runtime/Sprites/Outline/ContourReduction.h"
#include "Runtime/Sprites/Outline/ContourTracer.h"
#include "Runtime/Sprites/Outline/CornerGrid.h"

static constexpr float kSmallestAutomaticHole = 0.25f;     // as a fraction of the image's area
static constexpr float kTrianglesPerPixel = 5.f / 12288.f; // the target of automatic detail

void OutlineSet::Trace(std::span<const ColorRGBA32> pixels, int width, int height, const OutlineSettings& settings,
                       float offsetDistance) {
    const uint32_t extrude = std::clamp(settings.extrude, OutlineSettings::kMinExtrude, OutlineSettings::kMaxExtrude);
    const BitGrid solid = BuildCornerGrid(pixels, width, height, settings.alphaTolerance, extrude);
    const Vector2f size = {float(width), float(height)};
    const bool isAutomatic = settings.detail < 0;
    const bool keepsHoles = settings.holeFlags & OutlineSettings::kKeepHoles;
    const float smallestHole = isAutomatic ? kSmallestAutomaticHole * size.x * size.y : 0;

    paths.clear();
    float solidArea = 0;
    ContourTracer tracer(solid);
    for (Contour contour; tracer.NextContour(contour);) {
        if (contour.isHole && (!keepsHoles || contour.area < smallestHole)) continue;
        solidArea += contour.isHole ? -contour.area : contour.area;
        paths.emplace_back(ReduceAndOffsetContour(contour.points, offsetDistance), contour.isHole, size);
    }

    const float detail = isAutomatic ? ComputeAutomaticDetail(solidArea) : settings.detail;
    for (OutlinePath& path : paths) {
        path.Simplify(1 - detail);
        for (OutlinePoint& point : path.points) point.position = SnapToPixel(point.position);
    }
}

/// The fraction of vertices to keep, so that the solid area gets kTrianglesPerPixel.
float OutlineSet::ComputeAutomaticDetail(float solidArea) const {
    int triangles = 0;
    for (const OutlinePath& path : paths) triangles += path.isHole ? 2 : int(path.points.size()) - 2;
    return triangles > 0 ? kTrianglesPerPixel * solidArea / float(triangles) : 1;
}

bool OutlineSet::GetBounds(Rectf& bounds) const {
    if (paths.empty()) return false;
    Vector2f min = paths[0].boundsMin, max = paths[0].boundsMax;
    for (const OutlinePath& path : paths) {
        min = Min(min, path.boundsMin);
        max = Max(max, path.boundsMax);
    }
    bounds = {min.x, min.y, max.x - min.x, max.y - min.y};
    return true;
}
