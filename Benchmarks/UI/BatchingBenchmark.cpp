/*
 * Times how long a canvas takes to sort its elements into batches, against a bare loop with the
 * same core work. Both benchmarks take their input from Buttons, which lays out overlapping pairs
 * of quads with alternating textures. The baseline finds a depth for each element from those below
 * it, then transforms its vertices into one array. Bounds of whole groups let it skip most of the
 * overlap tests.
 */
#include "Runtime/UI/CanvasBatchBuilder.h"
#include "Tests/Support/PackedGame.h"
#include <benchmark/benchmark.h>

using namespace UI;

namespace {
constexpr size_t kElementCount = 5000, kGroupSize = 16;

/// Elements of buttons in rows of 50. Each button is a frame and an icon with another texture on top.
struct Buttons {
    Buttons() {
        // Gives the corners (0, 0), (0, 8), (8, 8) and (8, 0) in this order, which goes once
        // around the quad.
        for (size_t corner = 0; corner < kVerticesPerQuad; ++corner)
            quad[corner] = {{corner < 2 ? 0.f : 8.f, corner % 3 ? 8.f : 0.f, 0},
                            {0, 0, -1},
                            {255, 255, 255, 255},
                            {},
                            {},
                            {1, 0, 0, -1}};
        for (size_t i = 0; i < kElementCount; ++i) {
            // Two elements share a place and 100 fill a row. Elements 102 and 103 are both button
            // 51, so they lie at x = 10, y = 10.
            const Vector3f corner{float(i / 2 % 50 * 10), float(i / 100 * 10), 0};
            CanvasRenderElement& element = elements.emplace_back();
            element.materialID = 1;
            element.textureID = InstanceID(1 + i % 2);
            element.vertices = quad;
            element.bounds = {corner, corner + Vector3f{8, 8, 0}};
            element.matrix.SetTR(corner, {});
        }
    }
    UIVertex quad[kVerticesPerQuad];
    std::vector<CanvasRenderElement> elements;
};

// Edges that touch count as overlapping, and z is ignored. Neighbouring buttons are 8 wide and 10
// apart, so they never overlap.
bool Overlap(const MinMaxAABB& a, const MinMaxAABB& b) {
    return a.max.x >= b.min.x && b.max.x >= a.min.x && a.max.y >= b.min.y && b.max.y >= a.min.y;
}
} // namespace

// Target: at most twice the time of BuildBatchesBaseline.
static void BuildBatches(benchmark::State& state) {
    // Declared first, so it is destroyed last, after the builder.
    PackedGame game({{"Empty", [](auto&) {}}});
    const Buttons buttons;
    CanvasBatchBuilder builder;
    for (auto _ : state) builder.BuildBatches(buttons.elements, 1);
    // Read before ClearBatchMeshes, while the result of the last build is untouched.
    state.counters["batches"] = double(builder.GetBatches().size());
    builder.ClearBatchMeshes();
}
BENCHMARK(BuildBatches)->Unit(benchmark::kMicrosecond);

// The same overlap tests and vertex transforms, written to preallocated arrays, without sorting, batches and meshes.
static void BuildBatchesBaseline(benchmark::State& state) {
    const Buttons buttons;
    const auto& elements = buttons.elements;
    std::vector<int> depths(kElementCount);
    // 5000 / 16 rounds down to 312, so one more group takes the last 8 elements.
    std::vector<MinMaxAABB> groups(kElementCount / kGroupSize + 1);
    std::vector<UIVertex> vertices(kElementCount * kVerticesPerQuad);
    for (auto _ : state) {
        UIVertex* out = vertices.data();
        for (size_t i = 0; i < kElementCount; ++i) {
            const CanvasRenderElement& element = elements[i];
            int depth = 0;
            // An element lies one deeper than an overlapping one below it with another texture,
            // and equally deep if the texture is the same. A frame overlaps nothing earlier and
            // gets 0; its icon gets 0 + 1 = 1.
            for (size_t first = 0; first < i; first += kGroupSize) {
                if (!Overlap(groups[first / kGroupSize], element.bounds)) continue;
                // Stops at i, because the element's own group may be only partly filled and later
                // depths belong to the previous iteration.
                for (size_t k = first; k < std::min(first + kGroupSize, i); ++k)
                    if (Overlap(elements[k].bounds, element.bounds))
                        depth = std::max(depth, depths[k] + (elements[k].textureID != element.textureID));
            }
            depths[i] = depth;
            // Drops the bounds left from the previous iteration. The search above reads only
            // groups that start before i, so it never sees a group before its reset.
            if (i % kGroupSize == 0) groups[i / kGroupSize] = {};
            groups[i / kGroupSize].Encapsulate(element.bounds.min);
            groups[i / kGroupSize].Encapsulate(element.bounds.max);

            for (const UIVertex& in : element.vertices) {
                // Only x, y and z are a direction. The w is passed on unchanged.
                const Vector3f tangent = element.matrix.TransformVector({in.tangent.x, in.tangent.y, in.tangent.z});
                *out++ = {element.matrix.TransformPoint(in.position),
                          element.matrix.TransformVector(in.normal),
                          ColorRGBA32::FromColorRGBAf(in.color.ToColorRGBAf() * element.color),
                          in.uv0,
                          in.uv1,
                          {tangent.x, tangent.y, tangent.z, in.tangent.w}};
            }
        }
        // Nothing else reads the results, so without these calls the compiler could remove the
        // work.
        benchmark::DoNotOptimize(vertices.data());
        benchmark::DoNotOptimize(depths.data());
        benchmark::ClobberMemory();
    }
}
BENCHMARK(BuildBatchesBaseline)->Unit(benchmark::kMicrosecond);
