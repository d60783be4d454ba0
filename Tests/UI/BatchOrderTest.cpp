/*
 * Checks the order in which CanvasBatchBuilder lays out quads against a plain quadratic sort. Each
 * random quad carries its index in a texture coordinate, which is read back from the built mesh to
 * recover the order.
 */
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/UI/CanvasBatchBuilder.h"
#include "Tests/Support/PackedGame.h"
#include <gtest/gtest.h>
#include <numeric>
#include <random>

using namespace UI;

static bool Overlap(const MinMaxAABB& a, const MinMaxAABB& b) {
    // Rectangles that merely touch count as overlapping.
    return a.max.x >= b.min.x && b.max.x >= a.min.x && a.max.y >= b.min.y && b.max.y >= a.min.y;
}

/// Reference implementation that compares all pairs of elements.
static std::vector<size_t> SortPlainly(std::span<const CanvasRenderElement> elements) {
    // An element lies one deeper than what it covers with another texture, but may share the depth
    // of its own texture. Textures 1, 2, 1 stacked on one spot get the depths 0, 1, 2.
    std::vector<int> depths(elements.size());
    for (size_t i = 0; i < elements.size(); ++i)
        for (size_t below = 0; below < i; ++below)
            if (Overlap(elements[i].bounds, elements[below].bounds))
                depths[i] = std::max(depths[i], depths[below] + (elements[i].textureID != elements[below].textureID));
    std::vector<size_t> order(elements.size());
    std::iota(order.begin(), order.end(), 0);
    // The sort must be stable, so that equal depth and texture keep the order of the list.
    std::ranges::stable_sort(order, {}, [&](size_t i) { return std::pair(depths[i], elements[i].textureID); });
    return order;
}

TEST(CanvasBatches, MatchTheOrderOfABruteForceSort) {
    constexpr size_t kElementCount = 500;
    PackedGame game({{"Empty", [](auto&) {}}});
    CanvasBatchBuilder builder;
    std::mt19937 random(7);
    const struct {
        unsigned screenSize, largestSize, textureCount;
    } cases[] = {{20, 20, 1}, {20, 20, 3}, {100, 20, 2}, {100, 20, 9}, {400, 20, 2}, {2000, 20, 3}, {400, 400, 4}};
    for (auto [screenSize, largestSize, textureCount] : cases) {
        std::vector<CanvasRenderElement> elements(kElementCount);
        std::vector<std::array<UIVertex, kVerticesPerQuad>> quads(kElementCount);
        for (size_t i = 0; i < kElementCount; ++i) {
            const Vector3f corner{float(random() % screenSize), float(random() % screenSize), 0};
            const Vector3f size{float(random() % largestSize), float(random() % largestSize), 0};
            quads[i][0].uv0.x = float(i);
            elements[i].materialID = 1;
            elements[i].textureID = InstanceID(1 + random() % textureCount);
            elements[i].vertices = quads[i];
            elements[i].bounds = {corner, corner + size};
        }
        builder.BuildBatches(elements, 1);

        std::vector<size_t> order;
        // The first batch's mesh is read for the whole list, so this relies on the batches sharing
        // one mesh. 500 quads are only 2000 vertices.
        const Mesh* mesh = builder.GetBatches()[0].mesh;
        const auto* vertices = reinterpret_cast<const UIVertex*>(mesh->GetVertexData().GetData());
        for (size_t i = 0; i < kElementCount; ++i) order.push_back(size_t(vertices[i * kVerticesPerQuad].uv0.x));
        EXPECT_EQ(order, SortPlainly(elements)) << textureCount << " textures on a screen of " << screenSize;
    }
    builder.ClearBatchMeshes();
}
