#pragma once
#include "Packer/FieldValue.h"

/// Bakes the level's occlusion data: cameras skip those of the renderers, which must not move, that the walls hide from
/// them. The boxes are in world space.
void BakeOcclusion(const std::vector<UlmarEngine::Bounds>& walls, const std::vector<PackedObject>& renderers,
                   const UlmarEngine::Bounds& whereCamerasAre);
