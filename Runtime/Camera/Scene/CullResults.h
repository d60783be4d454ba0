#pragma once
#include "Runtime/Camera/Lighting/ActiveLights.h"
#include "Runtime/Camera/Loops/ShaderReplacement.h"
#include "Runtime/Camera/Scene/SceneCullingParameters.h"
#include "Runtime/Camera/Scene/VisibleNode.h"
#include "Runtime/Camera/Shadows/CameraShadowSetup.h"
#include "Runtime/Core/Containers/DynamicArray.h"
#include <cassert>
#include <memory>

namespace Occlusion {
struct Visibility;
}

/// What one camera sees, from its cull to the end of its render. A record that is used again keeps its memory, so a
/// steady frame allocates nothing.
struct CullResults : Labeled<MemLabel::Culling> {
    CullResults();
    ~CullResults();
    CullResults(const CullResults&) = delete;
    void Clear();

    SceneCullingParameters sceneCullingParameters;
    bool isCulled = false;

    IndexLists visibleIndices;
    Vector<VisibleNode, MemLabel::Culling> visibleNodes;
    std::unique_ptr<Occlusion::Visibility> occlusionVisibility; // filled while the parameters say useOcclusion

    // These are filled when the parameters say cullLightsAndShadows. Lights are indices into activeLights.
    CameraShadowSetup shadowCullData;
    ActiveLights activeLights;
    Vector<int, MemLabel::Culling> shadowedLights;
    Vector<int, MemLabel::Culling> objectLightIndices;
    Vector<int, MemLabel::Culling> objectLightOffsets; // node i has the indices from offset i to offset i + 1

    Vector<uint8_t, MemLabel::Culling> lodMasks; // one mask and one fade for each LOD group
    Vector<float, MemLabel::Culling> lodFades;
    DynamicArray<SceneNode> terrainNodes{MemLabel::Culling};
    DynamicArray<AABB> terrainBounds{MemLabel::Culling};
    ShaderReplacement replacement;

    /// The lights that reach one of visibleNodes.
    std::span<const int> GetObjectLights(const VisibleNode& node) const {
        if (objectLightOffsets.empty()) return {};
        assert(&node >= visibleNodes.data() && &node < visibleNodes.data() + visibleNodes.size());
        const int* offsets = &objectLightOffsets[size_t(&node - visibleNodes.data())];
        return {objectLightIndices.data() + offsets[0], objectLightIndices.data() + offsets[1]};
    }
};
