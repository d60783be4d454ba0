/*
 * Paints one texture with four poses of a gull and sets five birds flying that share them.
 * PaintGull decides for each texel whether it belongs to the bird, MakeGulls cuts the sheet into
 * sprites, and each Gull script gets the full list along with its own radius and head start.
 */
#include "Samples/Levels/Harbour/Pieces.h"
#include "Samples/Scripts/Harbour/Gull.h"
#include "Samples/Workshop/Shape.h"

constexpr int kCellSize = 64; // texels; the sprite sheet has 2 by 2 cells

/// Seen from ahead. Both coordinates run from -1 to 1; `lift` is how far the wing tips are raised.
static Color PaintGull(float x, float y, float lift) {
    const float span = Mathf::Abs(x) / 0.9f;
    const float wing = lift * span + 0.22f * Mathf::Sin(3 * span);
    // The wing thins to nothing at span 1, which is x = 0.9, so the bird never touches the side of
    // its cell.
    const bool isBird = Mathf::Abs(y - wing) < 0.1f * (1 - span * span) || Vector2(x, y).magnitude() < 0.13f;
    Color feathers = span > 0.7f ? Palette::kSlate : Color::white();
    feathers.a = isBird ? 1 : 0;
    return feathers;
}

void MakeGulls(const Ref<Transform>& place) {
    const Ref<Texture2D> sheet = PaintTexture(2 * kCellSize, [](float x, float y) {
        constexpr float kLifts[2][2] = {{0.5f, 0.15f}, {-0.35f, 0.05f}};
        // Maps each half of the sheet to -1 to 1: x = 0.75 gives 3, then 1, then 0, the middle of
        // the right cell.
        return PaintGull(Mathf::Repeat(4 * x, 2) - 1, Mathf::Repeat(4 * y, 2) - 1, kLifts[y > 0.5f][x > 0.5f]);
    });
    List<Ref<Sprite>> wingBeat;
    // x runs fastest, so the sprites keep the order in which kLifts lists the poses.
    for (const float y : {0, kCellSize})
        for (const float x : {0, kCellSize})
            wingBeat.Add(Sprite::Create(sheet, {x, y, kCellSize, kCellSize}, {0.5f, 0.5f}, kCellSize / 1.4f));

    for (int i = 0; i < 5; ++i) {
        Ref<Transform> bird = Place(place, "Gull");
        AddComponent(bird, "SpriteRenderer",
                     {{"m_Sprite", wingBeat[0]}, {"m_Materials", {GetBuiltin("Material", "Sprites-Default.mat")}}});
        Ref<Gull> gull = AddScript<Gull>(bird);
        gull->wingBeat = wingBeat;
        gull->radius = 3 + 1.3f * float(i);
        gull->headStart = 4.7f * float(i);
    }
}
