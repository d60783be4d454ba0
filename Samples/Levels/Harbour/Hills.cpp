/*
 * Builds the wooded hill behind the town and the ranges beyond it as a single Shape, so that
 * MakeHills can return one renderer for all of it.
 */
#include "Samples/Levels/Harbour/Pieces.h"
#include "Samples/Workshop/Shape.h"

using namespace Palette;

static void AddPine(Shape& shape, const Vector3& foot, float height) {
    // The trunk ends at `foot`, where the lowest tier begins. For a height of 4 the tiers start 0,
    // 1 and 2 up with radii 1.2, 0.9 and 0.6, and the top one ends at 4.
    shape.AddCone(kTar, foot - Vector3(0, height, 0), 0.25f, 0.2f, height, 5);
    for (const float tier : {0.f, 0.25f, 0.5f})
        shape.AddCone(kPine, foot + Vector3(0, height * tier, 0), height * 0.3f * (1 - tier), 0, height / 2, 7);
}

PackedObject MakeHills(const Ref<Transform>& place) {
    Shape hills;
    hills.AddMound(kGrass, {-34, 0, 52}, {56, 13, 34});
    for (int i = 0; i < 16; ++i) { // up the slope that shows over the roofs
        const float along = float(i) / 16;
        const Vector3 foot(-15 - 22 * along, 5.2f + 7 * along - Scatter(i, 1), 44 + 7 * Scatter(i, 2));
        AddPine(hills, foot, 3.5f + 2.5f * Scatter(i, 3));
    }

    // The far shore, which the fog thins range by range.
    hills.AddMound(kPine, {62, 0, 120}, {80, 11, 40});
    hills.AddMound(kBlue, {-45, 0, 170}, {110, 27, 50});
    hills.AddMound(kBlue, {85, 0, 205}, {130, 26, 50});
    hills.AddMound(kBlue, {5, 0, 250}, {120, 17, 40});
    return hills.ShowAt(place);
}
