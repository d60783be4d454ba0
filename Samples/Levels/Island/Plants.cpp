/*
 * Models the island's trees and ground cover in code, for use by the terrains. Trees are stacks of
 * cones that MakeTree turns into prefabs with a collider, grass and flowers are pictures painted
 * through IsOnBlade, and pebbles are copies of one solid prefab. The functions for ground cover
 * take the density field by value and move it into the detail they return.
 */
#include "Samples/Levels/Island/Plants.h"
#include "Samples/Levels/Harbour/Palette.h"
#include "Samples/Workshop/Shape.h"
#include "ScriptApi/Graphics/Shader.h"

using namespace Palette;

static PackedObject MakeTree(const char* name, const Shape& shape, float height) {
    const Ref<Transform> prefab = MakePrefab(name);
    shape.ShowAt(prefab, New<Material>(Shader::Find("Nature/Soft Occlusion")));
    // Centred at half its height, the capsule stands on the prefab's origin. The trunks start 0.5
    // lower, so that they still reach into the soil on a slope.
    AddComponent(prefab, "CapsuleCollider",
                 {{"m_Radius", 0.25f}, {"m_Height", height}, {"m_Center", Vector3(0, height / 2, 0)}});
    return prefab;
}

PackedObject MakePine() {
    Shape pine;
    pine.AddCone(kTar, {0, -0.5f, 0}, 0.22f, 0.16f, 1.8f, 5);
    pine.AddCone(kPine, {0, 0.9f, 0}, 1.5f, 0.55f, 1.7f, 7);
    pine.AddCone(Rgb(0x3F7C55), {0, 2.3f, 0}, 1.15f, 0.35f, 1.5f, 7);
    pine.AddCone(Rgb(0x4A8A5B), {0, 3.5f, 0}, 0.78f, 0, 1.9f, 7);
    return MakeTree("Pine", pine, 5);
}

PackedObject MakeOak() {
    Shape oak;
    oak.AddCone(kTar, {0, -0.5f, 0}, 0.28f, 0.18f, 2.3f, 5);
    // Each tier of the crown starts at the height and radius where the one below ends, such as 2.3
    // and 1.7, so there are no steps between them.
    oak.AddCone(Rgb(0x5C923F), {0, 1.4f, 0}, 0.7f, 1.7f, 0.9f, 7);
    oak.AddCone(Rgb(0x6CA448), {0, 2.3f, 0}, 1.7f, 1.35f, 1, 7);
    oak.AddCone(Rgb(0x7DB350), {0, 3.3f, 0}, 1.35f, 0.3f, 0.8f, 7);
    return MakeTree("Oak", oak, 4);
}

/// Whether a place of the picture lies on one of a tuft's blades, which fan out from the foot.
static bool IsOnBlade(float x, float y, int bladeCount, float top) {
    for (int blade = 0; blade < bladeCount; ++blade) {
        const float side = (float(blade) + 0.5f) / float(bladeCount) - 0.5f;
        // This is 0 at the foot and 1 at the blade's tip. Above the tip, 1 - along is negative and
        // the test below fails, so the height needs no check of its own. With 7 blades the
        // outermost leans from 0.21 off the middle to 0.41.
        const float along = y / (top * (0.6f + 0.4f * Scatter(blade, bladeCount)));
        if (std::abs(x - 0.5f - side * (0.5f + 0.45f * along * along)) < 0.05f * (1 - along)) return true;
    }
    return false;
}

TerrainPlan::Detail MakeGrass(TerrainPlan::Field density) {
    // The picture is white even where it is transparent, so the dry and lush colours alone tint
    // the grass and blurred edges don't darken.
    return {.texture = PaintTexture(64, [](float x, float y) { return Color(1, 1, 1, IsOnBlade(x, y, 7, 0.98f)); }),
            .dryScale = {0.7f, 0.65f},
            .lushScale = {1.1f, 1.2f},
            .dryColor = Rgb(0xD5E58A),
            .lushColor = Rgb(0xA8E070),
            .density = std::move(density)};
}

TerrainPlan::Detail MakeFlowers(TerrainPlan::Field density) {
    const Painter paint = [](float x, float y) {
        const float fromHeart = std::min(std::hypot(x - 0.3f, y - 0.6f), std::hypot(x - 0.68f, y - 0.8f));
        // Flowers are tested before blades, so they cover their stems.
        if (fromHeart < 0.15f) return fromHeart < 0.06f ? kOchre : Color::white();
        return Color(kGrass.r, kGrass.g, kGrass.b, IsOnBlade(x, y, 2, 0.9f));
    };
    return {.look = TerrainPlan::Detail::kWaving,
            .texture = PaintTexture(64, paint),
            .dryScale = {0.35f, 0.35f},
            .lushScale = {0.5f, 0.5f},
            .dryColor = Rgb(0xFFD8A0),
            .density = std::move(density)};
}

TerrainPlan::Detail MakePebbles(TerrainPlan::Field density) {
    Shape pebble;
    pebble.AddMound(kStone, {0, -0.1f, 0}, {1, 0.6f, 0.8f});
    const Ref<Transform> prefab = MakePrefab("Pebble");
    pebble.ShowAt(prefab, MakePaint(Color::white()));
    return {.look = TerrainPlan::Detail::kStill,
            .prefab = prefab,
            .dryScale = {0.2f, 0.2f},
            .lushScale = {0.9f, 0.8f},
            .noiseSpread = 3,
            .density = std::move(density)};
}
