/*
 * Builds a row of houses on a quay, running from its place towards negative x with the fronts
 * facing -z. MakeTown walks along the row with `edge`, and Town collects the geometry in two
 * shapes: lit windows have a glowing material and so need a renderer of their own, while
 * everything else is in `walls`, whose renderer is returned. The quay comes after the houses
 * because its length is where they end.
 */
#include "Samples/Levels/Harbour/Pieces.h"
#include "Samples/Workshop/Shape.h"

using namespace Palette;

constexpr float kQuayHeight = 1.2f, kHouseDepth = 6, kStoreyHeight = 1.7f;
constexpr float kStreetWidth = 4; // between the water and the houses

namespace {
struct House {
    Color wall, roof;
    float width;
    int storeys;
};

struct Town {
    bool isNight;
    Shape walls, litWindows;
    int windowCount = 0;

    void AddWindow(const Vector3& sill) {
        walls.AddBox(kChalk, sill - Vector3(0, 0.09f, 0), {0.72f, 1.08f, 0.1f});
        const Vector3 pane(0.54f, 0.9f, 0.14f);
        // The count gives each window a Scatter value of its own. By day && stops at isNight, so
        // the count stays 0 and all panes are dark.
        if (isNight && Scatter(++windowCount, 0) < 0.55f)
            litWindows.AddBox(kWindowLight, sill, pane);
        else
            walls.AddBox(kNavy, sill, pane);
    }

    void AddHouse(const House& house, const Vector3& doorstep) {
        const Vector3 foot = doorstep + Vector3(0, 0, kHouseDepth / 2);
        // Three storeys give 3 * 1.7 + 0.3 = 5.4 up to the eaves.
        const Vector3 height(0, float(house.storeys) * kStoreyHeight + 0.3f, 0);
        const float rise = house.width * 0.6f;
        walls.AddBox(house.wall, foot, {house.width, height.y, kHouseDepth});
        walls.AddGable(house.wall, foot + height, {house.width, rise, kHouseDepth});
        for (const float side : {-1.f, 1.f}) { // the two slopes of the roof
            // Each slope is a loft from a strip just outside the wall, slightly below its top, to
            // one above the ridge; the 0.6 of extra depth overhangs front and back.
            const Vector3 eaves(side * (house.width / 2 + 0.05f), -0.1f, 0), ridge(0, rise + 0.15f, 0);
            walls.AddLoft(house.roof, Shape::Rectangle(foot + height + eaves, 0.3f, kHouseDepth + 0.6f),
                          Shape::Rectangle(foot + height + ridge, 0.1f, kHouseDepth + 0.6f));
        }
        walls.AddBox(kTile, foot + height + Vector3(0.7f, 0, -1), {0.45f, rise + 0.4f, 0.6f}); // the chimney

        const Vector3 column(house.width * 0.22f, 0, 0);
        walls.AddBox(kTar, doorstep - column, {0.75f, 1.45f, 0.14f});
        for (int storey = 0; storey < house.storeys; ++storey) {
            const Vector3 sill = doorstep + Vector3(0, float(storey) * kStoreyHeight + 0.6f, 0);
            AddWindow(sill + column);
            // The door takes this side of the ground floor.
            if (storey > 0) AddWindow(sill - column);
        }
        // The attic window, in the gable above the top storey.
        AddWindow(doorstep + height + Vector3(0, 0.1f, 0));
    }

    void AddQuay(float length) {
        constexpr float kDepth = kStreetWidth + kHouseDepth + 1, kCoping = 0.25f;
        // Houses start at z = 0, so the quay spans the street in front, from -4, to 7, which is 1
        // behind a house of depth 6.
        const Vector3 middle(-length / 2, 0, kDepth / 2 - kStreetWidth);
        walls.AddBox(kStone, middle, {length, kQuayHeight - kCoping, kDepth});
        walls.AddBox(kSand, middle + Vector3(0, kQuayHeight - kCoping, 0), {length + 0.3f, kCoping, kDepth + 0.3f});
        for (float x = -0.6f; x > -length; x -= 2.4f)
            walls.AddCone(kTar, {x, 0, -kStreetWidth - 0.3f}, 0.16f, 0.16f, kQuayHeight + 0.4f, 6);
    }
};
} // namespace

PackedObject MakeTown(const Ref<Transform>& place, bool isNight) {
    const House houses[] = {{kChalk, kTile, 3, 1},    {kRed, kSlate, 3.2f, 2},   {kOchre, kTile, 3.4f, 3},
                            {kTeal, kSlate, 3, 2},    {kCoral, kSlate, 3.4f, 3}, {kBlue, kTile, 3.2f, 2},
                            {kChalk, kTile, 3.4f, 3}, {kRed, kSlate, 3.2f, 2},   {kOchre, kTile, 3.4f, 2}};
    Town town = {isNight, {}, {}};
    float edge = -1.5f;
    for (const House& house : houses) {
        // Houses with an odd number of storeys stand 0.4 further back, which breaks up the line of
        // fronts.
        town.AddHouse(house, {edge - house.width / 2, kQuayHeight, 0.4f * float(house.storeys % 2)});
        edge -= house.width + 0.1f;
    }
    // The widths add up to 29.2 and the nine gaps to 0.9, so `edge` ends at -31.6 and the quay is
    // 31.6 long.
    town.AddQuay(-edge);

    for (const float x : {-4.6f, -14.3f}) MakeLantern(Place(place, "Lantern", {x, kQuayHeight, -3}), isNight);
    if (isNight) town.litWindows.ShowAt(Place(place, "Lit windows"), MakeGlow(Color::white()));
    return town.walls.ShowAt(place);
}
