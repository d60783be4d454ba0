#pragma once
#include "Runtime/Camera/Loops/Scratch.h"
#include "Runtime/Camera/Scene/BatchRenderer.h"
#include "Runtime/Camera/Scene/SceneCullingParameters.h"
#include "Runtime/Camera/Shadows/ShadowSortKey.h"

class Light;
struct CameraShadowSetup;
struct ShadowCascadeInfo;

struct ShadowCaster {
    BaseRenderer* renderer;
    AABB bounds;
    int cascadeMask; // bit i is set if it is drawn into cascade i
};

/// The renderers that cast shadows into one light's map, and their shadow-caster passes in drawing order.
class ShadowCasters : public ScratchMemory {
public:
    /// Culls the scene for the light, tells the casters that they are visible, and lists their passes. Scripts may run.
    void Collect(const Light& light, const CameraShadowSetup& setup);
    bool IsEmpty() const { return m_Casters.empty(); }
    std::span<const ShadowCaster> Get() const { return m_Casters; }
    /// For a directional light: the bounds of the casters that are within the shadow range themselves.
    const MinMaxAABB& GetBounds() const { return m_Bounds; }

    void AssignCastersToCascades(std::span<const ShadowCascadeInfo> cascades, const Light& light,
                                 const CameraShadowSetup& setup);
    void AssignCastersToVolume(std::span<const Plane> planes); // those that touch it make up cascade 0
    /// Draws with the device's current target and matrices, and leaves them as they are.
    void DrawShadowCasters(int cascadeIndex);

private:
    struct ShadowCasterPass {
        ShadowSortKey key;
        Material* material;
        Shader* shader;
        uint32_t casterIndex;
        int subsetIndex, subShaderIndex;
    };
    void CollectShadowCasterPasses(const Light& light, const CameraShadowSetup& setup);
    bool AddPasses(BaseRenderer& renderer, const CameraShadowSetup& setup);

    IndexLists m_Nodes;
    Vector<ShadowCaster, MemLabel::Shadow> m_Casters;
    Vector<ShadowCasterPass, MemLabel::Shadow> m_Passes;
    MinMaxAABB m_Bounds;
    BatchRenderer m_Batch;
};
