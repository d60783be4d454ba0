#pragma once
#include "Runtime/Kinetra/Clips/AnimationSetClip.h"
#include "Runtime/Kinetra/Controllers/BlendTreeConstant.h"

// From the controller's parameters to the leaves of a blend tree that have weight, in one pass over its nodes.
namespace kinetra {

struct BlendTreeInput {
    const ValueArrayConstant* layout = nullptr;
    const ValueArray* parameters = nullptr;
};

struct BlendTreeLeaf {
    float weight = 0;
    uint32_t clipID = kNone; // kNone in the entries that were not written
    bool reversed = false;
    bool mirror = false;
    float cycleOffset = 0;
};

struct BlendTreeOutput {
    std::span<BlendTreeLeaf> leaves;
    float duration = 0; // seconds; 1 when no leaf has weight
};

struct BlendTreeWorkspace {
    std::span<float> nodeWeights;
    std::span<float> childWeights;
    std::span<Vector2f> polarOffsets; // from each child to the input: the angle, and the difference in length
};

BlendTreeOutput* CreateBlendTreeOutput(uint32_t leafCapacity, Allocator& allocator);
void DestroyBlendTreeOutput(BlendTreeOutput* output, Allocator& allocator);
BlendTreeWorkspace* CreateBlendTreeWorkspace(uint32_t nodeCapacity, Allocator& allocator);
void DestroyBlendTreeWorkspace(BlendTreeWorkspace* workspace, Allocator& allocator);

/// Returns the number of leaves written, never more than the output holds. If a node's parameter is missing or no
/// float, its children get equal weights.
uint32_t EvaluateBlendTree(const BlendTreeConstant& tree, const BlendTreeInput& input, BlendTreeOutput& output,
                           BlendTreeWorkspace& workspace, LeafClipTable clips, uint32_t firstLeafSlot);

/// Writes one weight for each child of an inner node, at a point of parameter space. An unknown blend type gives equal
/// weights.
void ComputeBlendNodeWeights(const BlendTreeNodeConstant& node, BlendTreeWorkspace& workspace, std::span<float> weights,
                             Vector2f point);

} // namespace kinetra
