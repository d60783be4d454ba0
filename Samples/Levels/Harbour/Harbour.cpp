/*
 * Assembles the harbour and builds the day and night levels on it. MakeHarbour places the camera,
 * weather, sea and pieces under one parent; MakeDay and MakeNight call it first, because the
 * sounds and the signpost need the camera it returns. The weather's isNight is passed on to the
 * town, the pier and the lighthouse. Day also gets a regatta, and night a halo texture.
 */
#include "Samples/Levels/Harbour/Harbour.h"
#include "Samples/Levels/Harbour/Pieces.h"
#include "Samples/Levels/Harbour/Sounds.h"
#include "Samples/Scripts/Harbour/HarbourMaster.h"
#include "Samples/Workshop/Props.h"
#include "Samples/Workshop/Signs.h"

using namespace Palette;

static Ref<Transform> Turned(const Ref<Transform>& place, float degrees) {
    // Replaces the rotation of the given place and hands the same transform back, so that calls
    // can be nested.
    place->SetLocalRotation(Quaternion::Euler(0, degrees, 0));
    return place;
}

Harbour MakeHarbour(const Ref<Transform>& parent, const Weather& weather, const StoredFields& cameraFields) {
    const Vector3 eye(0, 6, -36), target(0, 4.4f, 0);
    Harbour harbour;
    harbour.camera = PlaceCamera(parent, eye, target, cameraFields);
    harbour.sun = SetWeather(parent, weather);
    // Lens flares show only through a camera with this component; the lighthouse lamp carries one
    // at night.
    AddComponent(harbour.camera, "FlareLayer");

    MakeSea(parent, eye, target);
    harbour.town = Turned(Place(parent, "Town", {1, 0, 13}), -16);
    // The same angle as the town, which keeps the pier parallel to the quay.
    harbour.pier = Turned(Place(parent, "Pier", {-4.6f, 0, -13.5f}), -16);
    harbour.scenery = {MakeHills(Place(parent, "Hills")), MakeTown(harbour.town, weather.isNight),
                       MakeLighthouse(Place(parent, "Lighthouse", {11.8f, 0, 9}), weather.isNight),
                       MakePier(harbour.pier, weather.isNight)};
    MakeBoat(Turned(Place(parent, "Boat", {2.4f, 0, -9}), 62), kRed, kChalk);
    MakeBoat(Turned(Place(parent, "Far boat", {8.5f, 0, 66}), -70), kNavy, kChalk);
    MakeBuoy(Place(parent, "Buoy", {8.6f, 0, -14}));
    if (!weather.isNight) MakeGulls(Place(parent, "Gulls", {4, 10.5f, 0}));
    return harbour;
}

/// The boats come from behind the town, round the harbour, and go back there.
static void MakeRegatta(const Ref<Transform>& scene) {
    const Vector3 home(-6, 0, 30);
    Ref<HarbourMaster> master = AddScript<HarbourMaster>(Turned(Place(scene, "Harbour master", home), 90));
    master->boats = {MakeBoatPrefab(kChalk, kOchre), MakeBoatPrefab(kNavy, kCoral)};
    master->nextLevel = "Night";
    // The marks hang under the scene, not under the turned master, so these are scene coordinates.
    // The last one is home, which closes the course.
    for (const Vector3& mark : {Vector3(3, 0, 27), {4, 0, 6}, {-3, 0, 0}, {2, 0, -3}, {6, 0, 3}, {6, 0, 30}, home})
        master->course.Add(Place(scene, "Mark", mark));

    master->timetable = ScriptableObject::CreateInstance<Timetable>();
    master->timetable->SetName("Summer");
    master->timetable->departures = {0, 7};
    master->timetable->speed = 3;
}

void MakeDay(const Ref<Transform>& scene) {
    const Ref<Transform> camera = MakeHarbour(scene, kAfternoon).camera;
    MakeHarbourSounds(scene, camera);
    AddSignpost(camera, "Day sign", "Night");
    MakeRegatta(scene);
}

static Color PaintHalo(float x, float y) {
    // Squaring softens the rim: halfway out, at x = 0.75 and y = 0.5, glow is 0.5 and alpha 0.25.
    const float glow = Mathf::Clamp01(1 - Vector2(2 * x - 1, 2 * y - 1).magnitude());
    return {1, 1, 1, glow * glow};
}

void MakeNight(const Ref<Transform>& scene) {
    SetFields(GetManager("RenderSettings"), {{"m_HaloTexture", PaintTexture(64, PaintHalo)}, {"m_HaloStrength", 0.9f}});
    const Ref<Transform> camera = MakeHarbour(scene, kMoonlight).camera;
    MakeHarbourSounds(scene, camera);
    AddSignpost(camera, "Night sign", "Gallery");
}
