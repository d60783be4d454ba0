/*
 * Describes blends as nested MotionPlans and compiles them into the flat node array of a blend
 * tree. Blend1D and Blend2D write each child's place into its position, from which BuildBlendTree
 * later derives thresholds or the tables of a 2D blend. Inner nodes refer to their children by
 * index, and leaves to clips in a list that the caller shares between trees. The parts are
 * allocated from the caller's arena.
 */
#include "Packer/Animation/BuildBlendTree.h"
#include "Packer/Animation/BlobParts.h"
#include <cmath>

using namespace kinetra;

MotionPlan Blend1D(std::string parameter, std::vector<std::pair<float, MotionPlan>> children) {
    // Thresholds end up ascending: children given at 1, 0 and 0.5 are stored as 0, 0.5 and 1.
    // Equal thresholds keep their given order.
    std::ranges::stable_sort(children, {}, [](const auto& child) { return child.first; });
    MotionPlan blend{.parameterX = std::move(parameter)};
    // The threshold travels in position.x, where StoreInnerNode reads it back.
    for (auto& [threshold, child] : children) blend.children.emplace_back(std::move(child)).position = {threshold, 0};
    return blend;
}

MotionPlan Blend2D(BlendType type, std::string parameterX, std::string parameterY,
                   std::vector<std::pair<Vector2f, MotionPlan>> children) {
    MotionPlan blend{.blendType = type, .parameterX = std::move(parameterX), .parameterY = std::move(parameterY)};
    for (auto& [position, child] : children) blend.children.emplace_back(std::move(child)).position = position;
    return blend;
}

static float LengthOf(Vector2f v) { return std::hypot(v.x, v.y); }

/// The vector between two children in the blend's space, and the inverse length that gradient bands scale it by.
static std::pair<Vector2f, float> MeasurePair(BlendType type, Vector2f from, Vector2f to) {
    // Equal positions, which include a child paired with itself, leave here, since both formulas
    // below would divide by zero.
    if (from == to) return {};
    // From (0, 0) to (2, 0) this gives the vector (2, 0) and the factor 1/4, the inverse of the
    // squared length.
    if (type == BlendType::FreeformCartesian) return {to - from, 1 / Dot(to - from, to - from)};

    // The directional case measures an angle and a relative difference in length. From (1, 0) to
    // (0, 3) the average length is 2, so the factor is 0.5, the angle is pi/2 and the second
    // component is 0.5 * (3 - 1) = 1.
    const float inverseAverage = 2 / (LengthOf(from) + LengthOf(to));
    const float sine = from.x * to.y - from.y * to.x, cosine = Dot(from, to);
    // A zero sine means parallel or opposite directions, or a child at the origin. Opposite ones
    // get +pi explicitly, because atan2 would give -pi for a sine of -0.
    const float angle = sine != 0 ? std::atan2(sine, cosine) : cosine < 0 ? kPi : 0;
    return {{angle, inverseAverage * (LengthOf(to) - LengthOf(from))}, inverseAverage};
}

static void Store2dData(const MotionPlan& blend, Blend2dDataConstant& data, Allocator& arena) {
    const size_t count = blend.children.size();
    const auto positions = MakeArray(data.m_ChildPositionArray, count, arena);
    std::ranges::transform(blend.children, positions.begin(), &MotionPlan::position);
    // Simple directional blends store positions alone; the tables below grow with the square of
    // the number of children.
    if (blend.blendType == BlendType::SimpleDirectional) return;

    std::ranges::transform(positions, MakeArray(data.m_ChildMagnitudeArray, count, arena).begin(), LengthOf);
    const auto steps = MakeArray(data.m_ChildPairVectorArray, count * count, arena);
    const auto factors = MakeArray(data.m_ChildPairAvgMagInvArray, count * count, arena);
    const auto neighbourLists = MakeArray(data.m_ChildNeighborListArray, count, arena);
    for (uint32_t i = 0; i < count; ++i) {
        std::vector<uint32_t> neighbours;
        for (uint32_t j = 0; j < count; ++j) {
            // The row is the target and the column the start: with 3 children, the step from child
            // 1 to child 2 is at 1 + 2 * 3 = 7.
            const size_t pair = i + j * count;
            std::tie(steps[pair], factors[pair]) = MeasurePair(blend.blendType, positions[i], positions[j]);
            // No child is pruned by distance: each one lists all the others as neighbours.
            if (j != i) neighbours.push_back(j);
        }
        CopyArray(neighbourLists[i].m_NeighborArray, neighbours, arena);
    }
}

static void StoreInnerNode(const MotionPlan& blend, BlendTreeNodeConstant& node, Allocator& arena) {
    node.m_BlendType = blend.blendType;
    node.m_BlendEventID = CRC32Name(blend.parameterX);
    if (blend.blendType == BlendType::OneDimensional) {
        auto& thresholds = MakePart(node.m_Blend1dData, arena).m_ChildThresholdArray;
        std::ranges::transform(blend.children, MakeArray(thresholds, blend.children.size(), arena).begin(),
                               [](const MotionPlan& child) { return child.position.x; });
    } else {
        node.m_BlendEventYID = CRC32Name(blend.parameterY);
        Store2dData(blend, MakePart(node.m_Blend2dData, arena), arena);
    }
}

void BuildBlendTree(const MotionPlan& motion, BlendTreeConstant& tree, LeafInfoConstant& leaves,
                    std::vector<int32_t>& clips, Allocator& arena) {
    // Breadth first, so that every node comes before its children, and those stand together.
    std::vector<const MotionPlan*> plans = {&motion};
    // Goes by index because push_back may reallocate the vector while it is being walked. The
    // stored pointers lead into the motion itself, so they stay valid.
    for (size_t i = 0; i < plans.size(); ++i)
        for (const MotionPlan& child : plans[i]->children) plans.push_back(&child);

    leaves.m_IndexOffset = uint32_t(clips.size());
    std::vector<uint32_t> clipIDs;
    // The root is node 0, so children are numbered from 1 in the same breadth-first order. If the
    // root has A and B, and A has C and D, the root gets 1 and 2, and A gets 3 and 4.
    uint32_t nextChild = 1;
    const auto nodes = MakeArray(tree.m_NodeArray, plans.size(), arena);
    // A leaf without a clip adds nothing to the clip lists, but its node still takes up an index,
    // which keeps the child numbers right.
    for (size_t i = 0; i < plans.size(); ++i) {
        const MotionPlan& plan = *plans[i];
        BlendTreeNodeConstant& node = MakePart(nodes[i], arena);
        if (!plan.children.empty()) {
            for (uint32_t& child : MakeArray(node.m_ChildIndices, plan.children.size(), arena)) child = nextChild++;
            StoreInnerNode(plan, node, arena);
        } else if (plan.clip) {
            // Counts across the trees that share `clips`: if 5 clips are already there, this
            // tree's first leaf gets 5, which is also m_IndexOffset.
            node.m_ClipID = node.m_ClipIndex = uint32_t(clips.size());
            // The duration is the inverse of the speed: speed 2 gives 0.5, and speed 0 gives
            // infinity without a division by zero.
            node.m_Duration = plan.speed == 0 ? std::numeric_limits<float>::infinity() : 1 / plan.speed;
            node.m_CycleOffset = plan.cycleOffset;
            node.m_Mirror = plan.mirror;
            clipIDs.push_back(node.m_ClipID);
            clips.push_back(plan.clip);
        }
    }
    CopyArray(leaves.m_IDArray, clipIDs, arena);
}
