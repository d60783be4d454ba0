#pragma once
#include "Runtime/Camera/Scene/SceneCullingParameters.h"

struct Sphere;

/// CullSceneFrustum, less what the level's occlusion data hides. Where the data can't tell, as for a camera outside all
/// of its cells, it is a plain frustum cull and the three useOcclusion flags of the parameters are cleared.
void CullSceneWithOcclusion(CullResults& results);

/// While useOcclusionForShadows: the nodes inside the planes whose shadow, cast along lightDirection, can fall on
/// something that the camera sees.
void CullShadowCastersWithOcclusion(const SceneCullingParameters& parameters, IndexLists& casters);

/// While useOcclusionForLights: whether a light with this bounding sphere can reach anything that the camera sees.
bool IsLightVisibleWithOcclusion(const SceneCullingParameters& parameters, const Sphere& bounds);
