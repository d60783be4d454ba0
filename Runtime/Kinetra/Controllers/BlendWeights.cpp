#include "Runtime/Kinetra/Controllers/BlendTree.h"
#include <algorithm>
#include <numeric>

// The four ways in which an inner node weighs its children. Each starts from weights of 0.
namespace kinetra {

static constexpr Vector2f kOrigin;

static float PerpDot(Vector2f a, Vector2f b) { return a.x * b.y - a.y * b.x; }
static void ShareEqually(std::span<float> weights, float amount) {
    for (float& weight : weights) weight += amount / float(weights.size());
}

static void NormalizeWeights(std::span<float> weights) {
    const float sum = std::accumulate(weights.begin(), weights.end(), 0.f);
    for (float& weight : weights) weight = sum > 0 ? weight / sum : 1.f / float(weights.size());
}

static void WeighAlongLine(const float* thresholds, std::span<float> weights, float x) {
    x = std::max(thresholds[0], x);
    size_t below = 0; // the last child at or below x, so that of equal thresholds the last one takes the weight
    while (below + 1 < weights.size() && thresholds[below + 1] <= x) ++below;
    if (below + 1 == weights.size()) {
        weights[below] = 1;
        return;
    }
    const float share = (x - thresholds[below]) / (thresholds[below + 1] - thresholds[below]);
    weights[below] = 1 - share;
    weights[below + 1] = share;
}

namespace {
/// The child on one side of the input's direction that comes closest to it.
struct Side {
    static constexpr float kLowestScore = -100000;
    int child = -1;
    float score = kLowestScore;
};
} // namespace

/// Writes the input as a sum of two children, and returns the weight that is left for the centre.
static float WeighPair(const Vector2f* positions, int a, int b, std::span<float> weights, Vector2f input) {
    constexpr float kCollinearSine = 1e-6f;
    if (a < 0 || b < 0) return 1;
    const float determinant = PerpDot(positions[a], positions[b]);
    if (std::abs(determinant) <= kCollinearSine * Magnitude(positions[a]) * Magnitude(positions[b])) return 1;

    const float weightA = PerpDot(input, positions[b]) / determinant;
    const float weightB = PerpDot(positions[a], input) / determinant;
    const float sum = weightA + weightB;
    if (sum < 0) return 1;
    weights[a] = weightA / std::max(sum, 1.f);
    weights[b] = weightB / std::max(sum, 1.f);
    return std::max(1 - sum, 0.f);
}

static void WeighSimpleDirectional(const Vector2f* positions, std::span<float> weights, Vector2f input) {
    if (weights.size() == 1) return ShareEqually(weights, 1);

    int centre = -1;
    Side left, right;
    for (int i = 0; i < int(weights.size()); ++i) {
        if (positions[i] == kOrigin) {
            if (centre >= 0) return; // two centres: nothing plays
            centre = i;
            if (input == kOrigin) break;
        } else if (input != kOrigin) {
            Side& side = PerpDot(positions[i], input) > 0 ? right : left;
            const float score = Dot(positions[i], input) / Magnitude(positions[i]);
            if (score > side.score) side = {i, score};
        }
    }

    const float centreWeight = WeighPair(positions, right.child, left.child, weights, input);
    if (centre >= 0)
        weights[centre] = centreWeight;
    else
        ShareEqually(weights, centreWeight);
}

/// Gradient band interpolation. band(i, j) falls from 1 at child i to 0 at child j, and a child's weight is the lowest
/// of its bands, at most ceiling(i).
template <class Ceiling, class Band>
static void WeighByBands(const Blend2dDataConstant& data, std::span<float> weights, Ceiling ceiling, Band band) {
    for (uint32_t i = 0; i < weights.size(); ++i) {
        float weight = ceiling(i);
        for (const uint32_t j : data.m_ChildNeighborListArray[i].m_NeighborArray) {
            if (j != i) weight = std::min(weight, band(i, j, i + j * weights.size()));
            if (weight <= 0) break;
        }
        weights[i] = std::isinf(weight) && weight > 0 ? 1 : std::max(weight, 0.f);
    }
    NormalizeWeights(weights);
}

static void WeighFreeformDirectional(const Blend2dDataConstant& data, std::span<Vector2f> polarOffsets,
                                     std::span<float> weights, Vector2f input) {
    const Vector2f* positions = data.m_ChildPositionArray.data();
    for (size_t i = 0; i < weights.size(); ++i) {
        float angle = 0;
        if (input != kOrigin && positions[i] != kOrigin) {
            const float sine = PerpDot(positions[i], input);
            // With a sine of -0, the angle of a point straight behind would be -pi instead of +pi.
            angle = std::atan2(sine == 0 ? 0 : sine, Dot(positions[i], input));
        }
        polarOffsets[i] = {angle, Magnitude(input) - data.m_ChildMagnitudeArray[i]};
    }

    const auto ceiling = [&](uint32_t i) { return 1 - std::abs(polarOffsets[i].x) / kPi; };
    const auto band = [&](uint32_t i, uint32_t j, size_t pair) {
        Vector2f toNeighbour = data.m_ChildPairVectorArray[pair];
        Vector2f toInput{polarOffsets[i].x, polarOffsets[i].y * data.m_ChildPairAvgMagInvArray[pair]};
        // A child at the origin has no direction of its own: it takes that of the input.
        if (positions[i] == kOrigin)
            toNeighbour.x = polarOffsets[j].x;
        else if (positions[j] == kOrigin)
            toNeighbour.x = polarOffsets[i].x;
        else if (toNeighbour.x == 0 || input == kOrigin)
            toInput.x = toNeighbour.x;
        return 1 - Dot(toNeighbour, toInput) / Dot(toNeighbour, toNeighbour);
    };
    WeighByBands(data, weights, ceiling, band);
}

static void WeighFreeformCartesian(const Blend2dDataConstant& data, std::span<float> weights, Vector2f input) {
    const auto noCeiling = [](uint32_t) { return std::numeric_limits<float>::infinity(); };
    const auto band = [&](uint32_t i, uint32_t, size_t pair) {
        const Vector2f toInput = input - data.m_ChildPositionArray[i];
        return 1 - data.m_ChildPairAvgMagInvArray[pair] * Dot(toInput, data.m_ChildPairVectorArray[pair]);
    };
    WeighByBands(data, weights, noCeiling, band);
}

void ComputeBlendNodeWeights(const BlendTreeNodeConstant& node, BlendTreeWorkspace& workspace, std::span<float> weights,
                             Vector2f point) {
    if (weights.empty()) return;
    std::ranges::fill(weights, 0.f);
    switch (node.m_BlendType) {
    case BlendType::OneDimensional:
        return WeighAlongLine(node.m_Blend1dData->m_ChildThresholdArray.data(), weights, point.x);
    case BlendType::SimpleDirectional:
        return WeighSimpleDirectional(node.m_Blend2dData->m_ChildPositionArray.data(), weights, point);
    case BlendType::FreeformDirectional:
        return WeighFreeformDirectional(*node.m_Blend2dData, workspace.polarOffsets, weights, point);
    case BlendType::FreeformCartesian: return WeighFreeformCartesian(*node.m_Blend2dData, weights, point);
    default: return ShareEqually(weights, 1);
    }
}

} // namespace kinetra
