#pragma once
#include "Platform/Tessellation/Tessellator.h"

namespace Tessellator {

/// Hertel-Mehlhorn: removes every shared edge whose two polygons together are convex and have no more vertices than
/// allowed. The longest edges go first, since they are those of slivers.
void MergeConvexPolygons(Result& mesh, size_t maxPolygonVertices);

} // namespace Tessellator
