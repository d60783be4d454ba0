#pragma once
#include "Packer/Navigation/TileWriter.h"

/// A tile joins whole edges only. So a polygon that has others' corners on its edges, as a room has its door's, is cut
/// into pieces whose edges end there. Points nearer than the tolerance count as one.
std::vector<NavMeshPlan::Polygon> CutWhereEdgesMeetInPart(const std::vector<NavMeshPlan::Polygon>& polygons,
                                                          float tolerance);

Vector3f MiddleOf(const std::vector<Vector3f>& corners);
