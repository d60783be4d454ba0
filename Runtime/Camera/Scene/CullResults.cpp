#include "Runtime/Camera/Scene/CullResults.h"
#include "Platform/Occlusion/Query.h"

CullResults::CullResults() = default;
CullResults::~CullResults() = default;

void CullResults::Clear() {
    sceneCullingParameters = {};
    isCulled = false;
    for (IndexList& indices : visibleIndices) indices.clear();
    visibleNodes.clear();
    shadowCullData = {};
    activeLights.Clear();
    shadowedLights.clear();
    objectLightIndices.clear();
    objectLightOffsets.clear();
    terrainNodes.Clear();
    terrainBounds.Clear();
    replacement = {};
}
