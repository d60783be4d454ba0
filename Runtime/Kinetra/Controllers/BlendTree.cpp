#include "Runtime/Kinetra/Controllers/BlendTree.h"
#include "Runtime/Kinetra/Blobs/Records.h"
#include <algorithm>
#include <cassert>
#include <optional>

namespace kinetra {

BlendTreeOutput* CreateBlendTreeOutput(uint32_t leafCapacity, Allocator& allocator) {
    auto* output = New<BlendTreeOutput>(allocator);
    if (!output) return nullptr;
    PartMaker make(allocator);
    output->leaves = make.Span<BlendTreeLeaf>(leafCapacity);
    return make.Finish(output, DestroyBlendTreeOutput);
}

void DestroyBlendTreeOutput(BlendTreeOutput* output, Allocator& allocator) {
    if (!output) return;
    DeallocateBlob(output->leaves.data(), allocator);
    DeallocateBlob(output, allocator);
}

BlendTreeWorkspace* CreateBlendTreeWorkspace(uint32_t nodeCapacity, Allocator& allocator) {
    auto* workspace = New<BlendTreeWorkspace>(allocator);
    if (!workspace) return nullptr;
    PartMaker make(allocator);
    workspace->nodeWeights = make.Span<float>(nodeCapacity);
    workspace->childWeights = make.Span<float>(nodeCapacity);
    workspace->polarOffsets = make.Span<Vector2f>(nodeCapacity);
    return make.Finish(workspace, DestroyBlendTreeWorkspace);
}

void DestroyBlendTreeWorkspace(BlendTreeWorkspace* workspace, Allocator& allocator) {
    if (!workspace) return;
    DeallocateBlob(workspace->nodeWeights.data(), allocator);
    DeallocateBlob(workspace->childWeights.data(), allocator);
    DeallocateBlob(workspace->polarOffsets.data(), allocator);
    DeallocateBlob(workspace, allocator);
}

static std::optional<float> ReadParameter(const BlendTreeInput& input, uint32_t id) {
    const ValueConstant* parameter = FindValue(input.layout, id);
    if (!parameter || parameter->m_Type != ValueType::Float) return std::nullopt;
    return input.parameters->m_FloatValues[parameter->m_Index];
}

static void WeighChildren(const BlendTreeNodeConstant& node, float weight, const BlendTreeInput& input,
                          BlendTreeWorkspace& workspace) {
    const std::span<float> shares = workspace.childWeights.first(node.m_ChildIndices.size());
    const std::optional<float> x = ReadParameter(input, node.m_BlendEventID);
    const std::optional<float> y =
        node.m_BlendType == BlendType::OneDimensional ? 0.f : ReadParameter(input, node.m_BlendEventYID);
    if (x && y)
        ComputeBlendNodeWeights(node, workspace, shares, {*x, *y});
    else
        std::ranges::fill(shares, 1.f / float(shares.size()));
    for (size_t i = 0; i < shares.size(); ++i) workspace.nodeWeights[node.m_ChildIndices[i]] = shares[i] * weight;
}

static float ClipLength(LeafClipTable clips, size_t slot) {
    return slot < clips.size() && clips[slot].constant ? clips[slot].constant->Length() : 0;
}

uint32_t EvaluateBlendTree(const BlendTreeConstant& tree, const BlendTreeInput& input, BlendTreeOutput& output,
                           BlendTreeWorkspace& workspace, LeafClipTable clips, uint32_t firstLeafSlot) {
    assert(workspace.nodeWeights.size() >= tree.m_NodeArray.size());
    for (BlendTreeLeaf& leaf : output.leaves) leaf.clipID = kNone;
    const std::span<float> weights = workspace.nodeWeights.first(tree.m_NodeArray.size());
    std::ranges::fill(weights, 0.f);
    if (!weights.empty()) weights[0] = 1;

    uint32_t written = 0;
    size_t leafSlot = firstLeafSlot;
    float duration = 0;
    for (size_t i = 0; i < weights.size(); ++i) {
        const BlendTreeNodeConstant& node = *tree.m_NodeArray[i];
        const float weight = weights[i];
        if (!node.IsLeaf()) {
            if (weight != 0 && !node.m_ChildIndices.empty()) WeighChildren(node, weight, input, workspace);
            continue;
        }
        const float length = ClipLength(clips, leafSlot++) * node.m_Duration;
        if (weight > 0 && written < output.leaves.size()) {
            output.leaves[written++] = {weight, node.m_ClipID, length < 0, node.m_Mirror, node.m_CycleOffset};
            duration += std::abs(length) * weight;
        }
    }
    output.duration = written ? duration : 1;
    return written;
}

} // namespace kinetra
