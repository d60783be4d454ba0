#pragma once
#include "Runtime/Terrain/Details/DetailPatchRenderer.h"
#include "Runtime/Terrain/Ground/HeightmapRenderer.h"
#include "Runtime/Terrain/TerrainData.h"
#include "Runtime/Terrain/Trees/TerrainTreeRenderer.h"

/// Draws one terrain for one camera. It is replaced when the terrain's asset or position changes.
struct TerrainCameraRenderers : Labeled<MemLabel::Terrain> {
    TerrainCameraRenderers(InstanceID cameraID, TerrainData& source, const Vector3f& position, int lightmapIndex)
        : camera(cameraID),
          data(&source),
          heightmap(source, position, lightmapIndex),
          trees(source.GetTreeDatabase(), position, lightmapIndex),
          details(source, position, lightmapIndex) {}

    const InstanceID camera;
    const TerrainData* const data; // only compared, as the asset may be gone
    HeightmapRenderer heightmap;
    TerrainTreeRenderer trees;
    DetailPatchRenderer details;
    uint32_t lastUsedFrame = 0;
};
