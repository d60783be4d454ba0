/*
 * Models the boat and the buoy from simple shapes and sets both rocking. Each is gathered in one
 * Shape, then shown on a child that carries the Afloat script. MakeBoat serves a boat in a scene
 * as well as the prefab, which adds a horn and the Boat script.
 */
#include "Samples/Levels/Harbour/Pieces.h"
#include "Samples/Levels/Harbour/Sounds.h"
#include "Samples/Scripts/Harbour/Afloat.h"
#include "Samples/Scripts/Harbour/Boat.h"
#include "Samples/Workshop/Shape.h"

using namespace Palette;

// The rocking script sits on a child, so that it leaves the place itself free for others to move
// or turn.
static PackedObject SetAfloat(const Shape& shape, const Ref<Transform>& place, float rollDegrees) {
    Ref<Transform> body = Place(place, "Body", {0, -0.08f, 0});
    AddScript<Afloat>(body)->degrees = rollDegrees;
    return shape.ShowAt(body);
}

/// A level cut through the hull, which widens upward.
static Shape::Outline HullAt(float height) {
    Shape::Outline outline = {{0, 0, 1.9f},      {0.42f, 0, 0.9f},   {0.55f, 0, -0.3f}, {0.4f, 0, -1.5f},
                              {-0.4f, 0, -1.5f}, {-0.55f, 0, -0.3f}, {-0.42f, 0, 0.9f}};
    // Width grows by the full height and length by half of it: at 0.52 the half width goes from
    // 0.55 to 0.836 and the bow from 1.9 to 2.394.
    for (Vector3& corner : outline) corner = {corner.x * (1 + height), height, corner.z * (1 + height / 2)};
    return outline;
}

PackedObject MakeBoat(const Ref<Transform>& place, const Color& hull, const Color& sail) {
    Shape boat;
    boat.AddLoft(hull, HullAt(0), HullAt(0.52f));
    boat.AddLoft(kChalk, HullAt(0.52f), HullAt(0.64f));
    boat.AddFace(kWood, HullAt(0.65f));
    boat.AddBox(kChalk, {0, 0.65f, -0.3f}, {0.8f, 0.3f, 1.1f});
    boat.AddCone(kTar, {0, 0.65f, 0.5f}, 0.055f, 0.035f, 4.5f, 6);

    // Each sail is folded once, for its belly.
    const Vector3 head(0, 5, 0.45f), belly(-0.35f, 1.3f, -0.5f), jibHead(0, 4.5f, 0.6f), jibBelly(-0.3f, 1, 1.4f);
    // Both halves share the edge from head to belly. Move that point for both, or the sail tears
    // open.
    boat.AddSheet(sail, {head, {0, 1.25f, 0.45f}, belly});
    boat.AddSheet(sail, {head, belly, {-0.2f, 1.3f, -1.9f}});
    boat.AddSheet(kChalk, {jibHead, {0, 0.75f, 2.45f}, jibBelly});
    boat.AddSheet(kChalk, {jibHead, jibBelly, {-0.25f, 1.1f, 0.7f}});
    return SetAfloat(boat, place, 3);
}

Ref<Boat> MakeBoatPrefab(const Color& hull, const Color& sail) {
    Ref<Transform> prefab = MakePrefab("Boat");
    MakeBoat(prefab, hull, sail);
    AddHorn(prefab);
    return AddScript<Boat>(prefab);
}

void MakeBuoy(const Ref<Transform>& place) {
    Shape buoy;
    buoy.AddCone(kNavy, {}, 0.5f, 0.55f, 0.3f);
    buoy.AddCone(kOchre, {0, 0.3f, 0}, 0.42f, 0.1f, 1);
    buoy.AddCone(kRed, {0, 1.3f, 0}, 0.22f, 0, 0.35f);
    SetAfloat(buoy, place, 9);
}
