#include "Packer/StoredFields.h"
#include "Runtime/Meshes/Polygons/Polygon2D.h"
#include "Runtime/Sprites/Outline/OutlinePath.h"
#include "Tests/Sprites/SpriteWorld.h"
#include <random>

using testing::ElementsAre;
using testing::Gt;
using testing::HasSubstr;
using testing::Lt;
using SpriteOutline = SpriteWorld;

static std::vector<float> GetSignedAreas(std::span<const Polygon2D::Path> paths) {
    std::vector<float> areas;
    for (const Polygon2D::Path& path : paths) {
        float& area = areas.emplace_back();
        for (size_t i = 0; i < path.size(); ++i) area += Cross(path[i], path[(i + 1) % path.size()]) / 2;
    }
    return areas;
}

/// Whether the centre of pixel (x, y) lies in a clockwise triangle of the sprite's mesh.
static bool IsCovered(const Sprite& sprite, int x, int y) {
    const SpriteRenderData& mesh = sprite.GetRenderData();
    auto getCorner = [&](size_t i) {
        const Vector3f position = mesh.vertices[mesh.indices[i]].position;
        return Vector2f{position.x - float(x) - 0.5f, position.y - float(y) - 0.5f};
    };
    for (size_t i = 0; i < mesh.indices.size(); i += 3) {
        const Vector2f a = getCorner(i), b = getCorner(i + 1), c = getCorner(i + 2);
        if (Cross(a, b) <= 0 && Cross(b, c) <= 0 && Cross(c, a) <= 0) return true;
    }
    return false;
}

TEST_F(SpriteOutline, ARingHasAHoleWithAnIslandInIt) {
    Sprite& sprite = MakeSprite(MakeRingTexture());
    EXPECT_TRUE(IsCovered(sprite, 64, 64));
    EXPECT_FALSE(IsCovered(sprite, 64, 88));
    EXPECT_TRUE(IsCovered(sprite, 64, 115));
    EXPECT_LT(sprite.GetRenderData().vertices.size(), 40);

    Polygon2D polygon;
    polygon.GenerateFromSprite(sprite, {1000, 0}, 200, OutlineSettings::kKeepHoles, 0.25f);
    EXPECT_THAT(GetSignedAreas(polygon.GetPaths()), ElementsAre(Gt(10500), Lt(-4500), Gt(310)));
    EXPECT_GT(polygon.GetPaths()[2][0].x, 1040);
    polygon.GenerateFromSprite(sprite, {}, 200, 0, 0.25f);
    EXPECT_THAT(GetSignedAreas(polygon.GetPaths()), ElementsAre(Lt(13000), Lt(800)));
    polygon.GenerateFromSprite(sprite, {}, 255, 0, 0.25f);
    EXPECT_TRUE(polygon.GetPaths().empty());
}

TEST_F(SpriteOutline, TheMeshCoversEverySolidPixelOfAnyShape) {
    std::mt19937 random(7);
    for (int shape = 0; shape < 60; ++shape) {
        struct Disc {
            int x, y, radius;
        };
        std::vector<Disc> discs(1 + random() % 12);
        for (Disc& disc : discs) disc = {int(random() % 128), int(random() % 96), int(1 + random() % 22)};
        auto isOpaque = [&](int x, int y) {
            return std::ranges::any_of(discs, [&](Disc d) { return std::hypot(x - d.x, y - d.y) < d.radius; });
        };
        const Sprite& sprite = MakeSprite(MakeMaskTexture(128, 96, isOpaque), SpriteMeshType::Tight, shape % 3);
        int uncovered = 0;
        for (int y = 0; y < 96; ++y)
            for (int x = 0; x < 128; ++x) uncovered += isOpaque(x, y) && !IsCovered(sprite, x, y);
        EXPECT_EQ(uncovered, 0) << "shape " << shape;
    }
}

TEST_F(SpriteOutline, TransparentUnreadableAndPartlyCoveredTextures) {
    const Sprite& clear = MakeSprite(MakeMaskTexture(40, 32, [](int, int) { return false; }));
    EXPECT_TRUE(clear.GetRenderData().indices.empty());
    EXPECT_EQ(clear.GetRenderData().textureRect, (Rectf{0, 0, 40, 32}));

    Texture2D& texture = MakeOpaque(32, 32);
    Sprite& sprite = MakeSprite(texture);
    SpriteOutlinePaths paths;
    SetFields(&sprite, {{"m_Rect", {-8, -8, 16, 1e30}}});
    sprite.GenerateOutline(0, 0, paths, -1, 1);
    EXPECT_THAT(GetSignedAreas(paths), ElementsAre(8 * 32));

    texture.Apply(false, true);
    sprite.GenerateOutline(0, 0, paths, -1, 1);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("could not read texture pixel data")));
    EXPECT_EQ(paths.size(), 1);
}

TEST(OutlinePath, ARemovalThatWouldCrossTheOutlineIsRefused) {
    // The cheapest vertex is the tip of a notch, (10, 9), into which another part of the outline reaches.
    Vector<OutlinePoint> points;
    for (Vector2f position : {Vector2f{0, 0},
                              {30, 0},
                              {30, 10},
                              {11, 10},
                              {10, 9},
                              {9, 10},
                              {5, 10},
                              {5, 20},
                              {9.5f, 20},
                              {10, 9.5f},
                              {12, 30},
                              {0, 30}})
        points.push_back({.position = position});
    OutlinePath path(points, true, {100, 100});
    path.Simplify(0);
    EXPECT_EQ(path.points.size(), points.size() - 1);
    EXPECT_EQ(std::ranges::count(path.points, Vector2f{10, 9}, &OutlinePoint::position), 1);
}
