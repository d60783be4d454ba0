#include "Runtime/Camera/Loops/ReplacementLoop.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Loops/ShaderReplacement.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Camera/Scene/CustomPropertiesScope.h"
#include "Runtime/Camera/Scene/VisibleNode.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Passes/RuntimeShader.h"

namespace {
struct ReplacementRenderEntry {
    const VisibleNode* node;
    Material* material;
    float viewZ; // negative in front of the camera
    int subShaderIndex;
    int materialIndex;
    uint32_t sortingKey;
    uint16_t distanceSortingOrder;

    auto GetOrder() const {
        return std::tuple(GetSortingKeyLayer(sortingKey), GetSortingKeyOrder(sortingKey), subShaderIndex, -viewZ,
                          -distanceSortingOrder);
    }
};

class ReplacementPass {
public:
    ReplacementPass(Shader& shader, const char* tag, size_t expectedCount) : m_Replacement(&shader, tag) {
        const Camera* camera = GetRenderManager().GetCurrentCamera();
        m_View = camera ? camera->GetWorldToCameraMatrix() : GetGfxDevice().GetViewMatrix();
        m_Entries.reserve(expectedCount);
    }

    float GetViewZ(const VisibleNode& node) const { return m_View.TransformPoint(node.worldAABB.center).z; }

    void Add(const VisibleNode& node, Material& material, int materialIndex, float viewZ) {
        Shader* original = material.GetShader();
        const int subShader = original ? m_Replacement.FindSubShaderFor(*original) : -1;
        if (subShader < 0) return;
        m_Entries.push_back({.node = &node,
                             .material = &material,
                             .viewZ = std::isnan(viewZ) ? 0 : viewZ,
                             .subShaderIndex = subShader,
                             .materialIndex = materialIndex,
                             .sortingKey = node.renderer->sortingKey,
                             .distanceSortingOrder = node.renderer->GetDistanceSortingOrder()});
    }

    void SortAndDraw() {
        std::ranges::sort(m_Entries, {}, &ReplacementRenderEntry::GetOrder);
        GetGfxDevice().SetViewMatrix(m_View);
        for (const ReplacementRenderEntry& entry : m_Entries) Draw(entry);
    }

private:
    void Draw(const ReplacementRenderEntry& entry) const {
        GfxDevice& device = GetGfxDevice();
        Shader& shader = *m_Replacement.shader;
        BaseRenderer& renderer = *entry.node->renderer;
        device.SetInverseScale(1);
        const CustomPropertiesScope scope(renderer, *entry.material, shader, entry.subShaderIndex);
        const int passCount = shader.GetRuntimeShader()->GetSubShader(entry.subShaderIndex).passCount;
        for (int pass = 0; pass < passCount; ++pass) {
            const VertexChannelBindings* channels =
                entry.material->SetPassWithShader(pass, &shader, entry.subShaderIndex);
            if (!channels) continue;
            device.SetWorldMatrixAndType(entry.node->worldMatrix, entry.node->transformType);
            renderer.Render(renderer.GetSubsetIndex(entry.materialIndex), *channels);
        }
    }

    const ShaderReplacement m_Replacement;
    Matrix4x4f m_View;
    TempVector<ReplacementRenderEntry> m_Entries;
};
} // namespace

void RenderSceneShaderReplacement(std::span<const VisibleNode> nodes, Shader& replacement, const char* tag) {
    ReplacementPass pass(replacement, tag, nodes.size());
    for (const VisibleNode& node : nodes) {
        if (node.renderer->isRemoved) continue;
        for (int i = 0, count = node.renderer->GetMaterialCount(); i < count; ++i) {
            Material* material = node.renderer->GetMaterial(i);
            pass.Add(node, material ? *material : *Material::GetDefaultMaterial(), i, pass.GetViewZ(node));
        }
    }
    pass.SortAndDraw();
}

void RenderSceneShaderReplacement(std::span<const RenderObjectData> objects, Shader& replacement, const char* tag) {
    ReplacementPass pass(replacement, tag, objects.size());
    for (const RenderObjectData& object : objects) {
        const BaseRenderer& renderer = *object.visibleNode->renderer;
        if (!renderer.isRemoved && object.materialIndex < renderer.GetMaterialCount())
            pass.Add(*object.visibleNode, *object.material, object.materialIndex, object.sortDistance);
    }
    pass.SortAndDraw();
}
