#pragma once
#include <span>

struct RenderLoop;
struct RenderObjectData;

/// Draws the objects with their vertex-lit sub-shaders, lit by fixed-function lights and lightmaps and without shadows,
/// and between them the camera renderables of the loop's queue range. The lights are those of the loop's cull results.
/// Leaves sRGB writing off and the camera's view matrix loaded.
void RenderVertexLitLoop(RenderLoop& loop, std::span<const RenderObjectData> objects, bool opaque, bool clearFirst);
