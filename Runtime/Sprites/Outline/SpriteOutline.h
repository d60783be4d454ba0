#pragma once
#include "Runtime/Math/Geometry/Rect.h"
#include "Runtime/Meshes/Polygons/Polygon2D.h"
#include "Runtime/Sprites/Outline/OutlineSettings.h"

class Texture2D;
struct SpriteRenderData;

/// Outer boundaries run counter-clockwise and holes clockwise.
using SpriteOutlinePaths = Vector<Polygon2D::Path>;

struct SpriteOutlineSource {
    const Texture2D* texture; // may be null
    Rectf rect;               // in pixels; what lies outside the texture is cut off
    Vector2f offset;          // from the rectangle's centre to the pivot
    float pixelsPerUnit;
};

/// Traces the alpha and fills the outputs that are given, in units around the pivot. Of the mesh it sets the
/// vertices and indices (unless nothing is solid), uvTransform, and textureRect, relative to the source's rectangle.
/// No output changes when the texture is missing or, with a report, unreadable.
void GenerateSpriteOutline(const SpriteOutlineSource& source, const OutlineSettings& settings,
                           SpriteOutlinePaths* paths, SpriteRenderData* mesh);
