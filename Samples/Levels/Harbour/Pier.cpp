/*
 * Builds the pier from its place towards negative x: planks, posts, cargo and a lantern. All but
 * the lantern goes into one Shape, whose renderer is returned.
 */
#include "Samples/Levels/Harbour/Pieces.h"
#include "Samples/Workshop/Shape.h"

using namespace Palette;

PackedObject MakePier(const Ref<Transform>& place, bool isNight) {
    constexpr float kLength = 12, kWidth = 3.4f, kDeck = 0.9f, kPlank = 0.5f;
    Shape pier;
    // 12 / 0.5 gives 24 planks. Each is 0.05 narrower than its step, which leaves a gap, and its
    // top is level with kDeck.
    for (int i = 0; i < kLength / kPlank; ++i) {
        const Color wood = Color::Lerp(kWood, kSand, 0.5f * Scatter(i, 0));
        pier.AddBox(wood, {-kPlank * float(i), kDeck - 0.12f, 0.15f * Scatter(i, 1)}, {kPlank - 0.05f, 0.12f, kWidth});
    }
    for (float x = 0; x > -kLength; x -= 2.5f)
        for (const float z : {-kWidth / 2, kWidth / 2}) pier.AddCone(kTar, {x, 0, z}, 0.15f, 0.14f, kDeck + 0.45f, 7);

    // Cargo
    pier.AddBox(kTeal, {-3.9f, kDeck, 0.5f}, {0.9f, 0.8f, 0.9f});
    pier.AddBox(kOchre, {-4.9f, kDeck, 0.3f}, {0.9f, 0.8f, 0.9f});
    pier.AddBox(kCoral, {-4.4f, kDeck + 0.8f, 0.4f}, {0.7f, 0.6f, 0.7f});
    for (const Vector3& foot : {Vector3(-3.1f, kDeck, -0.8f), Vector3(-0.9f, kDeck, -0.5f)}) {
        // Two cones, widest where they meet, make a barrel.
        pier.AddCone(kTile, foot, 0.26f, 0.33f, 0.38f);
        pier.AddCone(kTile, foot + Vector3(0, 0.38f, 0), 0.33f, 0.26f, 0.38f);
    }
    MakeLantern(Place(place, "Lantern", {-2, kDeck, 0.9f}), isNight);
    return pier.ShowAt(place);
}
