#pragma once
#include "Platform/Tessellation/Tessellator.h"

namespace Tessellator {

/// Merges convex polygons by the Hertel-Mehlhorn algorithm: it removes every shared edge if the two polygons together
/// are convex and have at most the given number of vertices. Long edges go first, as those belong to slivers.
void MergeConvexPolygons(Result& mesh, size_t maxPolygonVertices);

} // namespace Tessellator
