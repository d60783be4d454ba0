/*
 * Adds particle systems to a moonlit harbour: three batteries of rockets, smoke over three
 * chimneys and spray at the pier. MakeFireworks builds the harbour first, because the smoke and
 * the spray hang on the town and the pier that it returns. The rockets and the spray share one
 * additive material, while the smoke has its own, painted here as a sheet of frames. Every system
 * gets a fixed seed, so the show does not rest on chance.
 */
#include "Samples/Levels/Fireworks/Fireworks.h"
#include "Packer/Particles/ParticleEffects.h"
#include "Samples/Levels/Harbour/Harbour.h"
#include "Samples/Workshop/Props.h"
#include "Samples/Workshop/Signs.h"

using namespace ParticleValues;

// Values of the enumerations that particle systems store
constexpr int kSphereShell = 1, kCone = 4, kBox = 5;
constexpr int kStretched = 1, kOldestFirst = 3, kWorldCollision = 1, kMediumQuality = 1;

// Turns the place by -90 degrees about x, which points its forward axis straight up. Cones emit
// along that axis, so rockets and smoke rise instead of drifting level.
static Ref<Transform> PlaceUpright(const Ref<Transform>& parent, const char* name, const Vector3& position) {
    const Ref<Transform> place = Place(parent, name, position);
    place->SetLocalRotation(Quaternion::Euler(-90, 0, 0));
    return place;
}

// ---- Rockets: each leaves embers while it climbs, and bursts into stars when it dies.

namespace {
// The seed does more than vary the sparks: it also sets when the battery fires in its cycle. Count
// from 1, since 0 would put the launch at -0.3 seconds.
struct Battery {
    Vector3 position;
    Color young, old; // colours of its stars
    float interval;   // seconds between rockets
    float speed;
    int seed;
};
} // namespace

// Embers stay in world space, so they hang behind as a trail while the rocket climbs on. The
// negative start speeds send them backwards from the emitter's direction. At 90 a second and a
// mean life of 0.55 seconds, about 50 are alight behind one rocket.
static PackedObject AddEmbers(const Ref<Transform>& to, const Ref<Material>& glow, int seed) {
    return AddParticleSystem(to, glow,
                             {{"randomSeed", seed},
                              {"moveWithTransform", false},
                              {"EmissionModule.rate", Constant(90)},
                              {"ShapeModule.radius", 0.04f},
                              {"InitialModule.startLifetime", Between(0.3f, 0.8f)},
                              {"InitialModule.startSpeed", Between(-1.5f, 0)},
                              {"InitialModule.startSize", Between(0.12f, 0.25f)},
                              {"ColorModule.enabled", true},
                              {"ColorModule.gradient", Fade({{0, Rgb(0xFFE8B0)}, {1, Rgb(0xFF5010, 0)}})}});
}

// With a rate of zero, all stars come from one burst of 260 at the start of the system, which is
// the moment the rocket dies. The strong start speed is soon braked by the velocity limit, so the
// shell opens fast and then hangs, and low gravity lets it sink slowly.
static PackedObject AddStars(const Ref<Transform>& to, const Ref<Material>& glow, const Battery& battery) {
    // The old colour with no alpha. Fading to it keeps the hue, where fading to a clear black
    // would also darken the stars.
    const Color spent(battery.old.r, battery.old.g, battery.old.b, 0);
    return AddParticleSystem(to, glow,
                             {{"randomSeed", battery.seed},
                              {"moveWithTransform", false},
                              {"EmissionModule.rate", Constant(0)},
                              {"EmissionModule.m_BurstCount", 1},
                              {"EmissionModule.cnt0", 260},
                              {"ShapeModule.type", kSphereShell},
                              {"ShapeModule.radius", 0.1f},
                              {"InitialModule.startLifetime", Between(1.5f, 2.2f)},
                              {"InitialModule.startSpeed", Between(8, 11)},
                              {"InitialModule.startSize", Between(0.18f, 0.28f)},
                              {"InitialModule.gravityModifier", 0.2f},
                              {"ClampVelocityModule.enabled", true}, // the air's drag
                              {"ClampVelocityModule.magnitude", Constant(0.6f)},
                              {"ClampVelocityModule.dampen", 0.04f},
                              {"SizeModule.enabled", true},
                              {"SizeModule.curve", Line({{0, 1}, {0.7f, 1}, {1, 0.3f}})},
                              {"ColorModule.enabled", true},
                              {"ColorModule.gradient",
                               Fade({{0, Color::white()}, {0.15f, battery.young}, {0.7f, battery.old}, {1, spent}})}},
                             {{"m_RenderMode", kStretched}, {"m_VelocityScale", 0.22f}, {"m_LengthScale", 1.5f}});
}

// One rocket is a single particle. The system's cycle lasts as long as the interval, and its one
// burst of one particle falls at a fixed time within it, so there is one launch per cycle.
static void MakeBattery(const Ref<Transform>& scene, const Ref<Material>& glow, const Battery& battery) {
    const Ref<Transform> place = PlaceUpright(scene, "Battery", battery.position);
    // The burst time is 0.3 * (seed - 1), so seeds 1, 2 and 3 fire at 0, 0.3 and 0.6 seconds. It
    // must stay below the interval, or the cycle would end before the launch. The embers and stars
    // are made while this list is built, so they exist when the rocket's system refers to them:
    // the embers run from its birth, the stars from its death.
    AddParticleSystem(place, glow,
                      {{"randomSeed", battery.seed},
                       {"moveWithTransform", false},
                       {"prewarm", true},
                       {"lengthInSec", battery.interval},
                       {"EmissionModule.rate", Constant(0)},
                       {"EmissionModule.m_BurstCount", 1},
                       {"EmissionModule.cnt0", 1},
                       {"EmissionModule.time0", 0.3f * float(battery.seed - 1)},
                       {"ShapeModule.type", kCone},
                       {"ShapeModule.angle", 9},
                       {"InitialModule.startLifetime", Between(1.1f, 1.3f)},
                       {"InitialModule.startSpeed", Constant(battery.speed)},
                       {"InitialModule.startSize", Constant(0.4f)},
                       {"InitialModule.gravityModifier", 1},
                       {"SubModule.enabled", true},
                       {"SubModule.subEmitterBirth", AddEmbers(Place(place, "Embers"), glow, battery.seed)},
                       {"SubModule.subEmitterDeath", AddStars(Place(place, "Stars"), glow, battery)}});
}

// ---- Smoke: a puff comes apart through the frames of a sheet.

constexpr int kSheetTiles = 4; // in a row and in a column

// Paints all 16 frames of the sheet at once: x and y span the whole texture, and the tile that
// they fall in decides the puff's age. The colour is plain white, so the particle's gradient can
// tint it, and the shape lies in the alpha.
static Color PaintPuffs(float x, float y) {
    // Frames count from the top left, while y grows upward, hence 1 - y. For x = 0.3 and y = 0.9
    // the column is floor(1.2) = 1 and the row floor(0.4) = 0, which gives an age of 1/16.
    const float column = Mathf::Floor(x * kSheetTiles), row = Mathf::Floor((1 - y) * kSheetTiles);
    const float age = (row * kSheetTiles + column) / (kSheetTiles * kSheetTiles);
    // The place within the tile, from -1 to 1 on both axes. The same point, (0.3, 0.9), becomes
    // (-0.6, -0.2).
    const Vector2 place(2 * (x * kSheetTiles - column) - 1, 2 * ((1 - y) * kSheetTiles - row) - 1);
    // Stays between 0 and 1, as both waves have an amplitude of 0.25. Age shifts their phases, so
    // the billows move a little from frame to frame.
    const float billows = 0.5f + 0.25f * Mathf::Sin(5 * place.x + 4 * age + 2 * Mathf::Sin(3 * place.y)) +
                          0.25f * Mathf::Sin(6 * place.y - 3 * age + 2 * Mathf::Sin(4 * place.x));
    // Falls to zero at the circle that touches the tile's sides, so a puff is never cut off there
    // and does not run into the next frame.
    const float body = Mathf::Clamp01(1 - place.sqrMagnitude());
    // The billows bite deeper with age: their factor grows from 0.3 in the first frame to about
    // 0.96 in the last, which leaves a full puff at first and shreds at the end.
    return {1, 1, 1, body * Mathf::Clamp01(body - (0.3f + 0.7f * age) * billows)};
}

// Seven puffs a second that live 4.5 seconds make about 32 at a time. Each plays the sheet through
// once in its life, about 0.28 seconds a frame, while it grows from half size to 2.6 times. Alpha
// blending depends on the order of drawing, so the renderer is given a sort mode.
static void MakeSmoke(const Ref<Transform>& place, const Ref<Material>& puffs, int seed) {
    // Puffs start and end with no alpha, so none pops in or out; fading in takes 0.08 of a life,
    // or 0.36 seconds.
    const Color grey = Rgb(0x8C96B4, 0.55f), clear = Rgb(0x6C7698, 0);
    AddParticleSystem(place, puffs,
                      {{"randomSeed", seed},
                       {"prewarm", true},
                       {"EmissionModule.rate", Constant(7)},
                       {"ShapeModule.radius", 0.1f},
                       {"ShapeModule.angle", 10},
                       {"InitialModule.startLifetime", Constant(4.5f)},
                       {"InitialModule.startSpeed", Between(0.6f, 0.9f)},
                       {"InitialModule.startRotation", Between(0, 6.3f)},
                       {"RotationModule.enabled", true},
                       {"RotationModule.curve", Between(-0.5f, 0.5f)},
                       {"ForceModule.enabled", true}, // the breeze
                       {"ForceModule.inWorldSpace", true},
                       {"ForceModule.x", Between(0.2f, 0.35f)},
                       {"ForceModule.y", Constant(0)},
                       {"ForceModule.z", Constant(0)},
                       {"SizeModule.enabled", true},
                       {"SizeModule.curve", Line({{0, 0.5f}, {1, 2.6f}})},
                       {"ColorModule.enabled", true},
                       {"ColorModule.gradient", Fade({{0, clear}, {0.08f, grey}, {1, clear}})},
                       {"UVModule.enabled", true},
                       {"UVModule.tilesX", kSheetTiles},
                       {"UVModule.tilesY", kSheetTiles},
                       {"UVModule.frameOverTime", Line({{0, 0}, {1, 1}})}},
                      {{"m_SortMode", kOldestFirst}});
}

static void MakeChimneys(const Ref<Transform>& town) {
    const Ref<Material> puffs = MakeParticleMaterial(ParticleBlend::AlphaBlended, PaintTexture(128, PaintPuffs));
    int seed = 0;
    // The tops are in the town's space, and the seeds run 1, 2, 3, so that the three plumes do not
    // move alike.
    for (const Vector3& top : {Vector3(-2.3f, 5.4f, 2.4f), {-5.5f, 7.2f, 2}, {-12.2f, 7.1f, 2}})
        MakeSmoke(PlaceUpright(town, "Smoke", top), puffs, ++seed);
}

// ---- Spray: the swell breaks at the pier's head, and bounces along its deck.

static void MakeSpray(const Ref<Transform>& pier, const Ref<Material>& glow) {
    // The drops collide with the world, so the deck needs a collider to bounce on. Its top is at
    // 0.8 + 0.1 = 0.9, and it ends at x = 0.25, just short of the spray's place at x = 1.
    AddComponent(Place(pier, "Deck", {-5.75f, 0.8f, 0}), "BoxCollider", {{"m_Size", Vector3(12, 0.2f, 3.4f)}});
    const Ref<Transform> place = Place(pier, "Spray", {1, 0, -0.8f});
    // Points the spray 18 degrees off the vertical and towards negative x, back over the deck.
    // With another sign on the second angle it would fly out to sea.
    place->SetLocalRotation(Quaternion::Euler(-72, -90, 0));
    // A swell takes 2 seconds: the rate climbs from 40 to 420 drops a second in the first half
    // second, then dies away to nothing before the cycle repeats.
    AddParticleSystem(place, glow,
                      {{"randomSeed", 1},
                       {"moveWithTransform", false},
                       {"prewarm", true},
                       {"lengthInSec", 2},
                       {"EmissionModule.rate", Line({{0, 40}, {0.25f, 420}, {1, 0}})},
                       {"ShapeModule.type", kBox},
                       {"ShapeModule.boxX", 1.6f},
                       {"ShapeModule.boxY", 0.5f},
                       {"ShapeModule.boxZ", 0},
                       {"InitialModule.startLifetime", Between(1.4f, 2)},
                       {"InitialModule.startSpeed", Between(4.5f, 7.5f)},
                       {"InitialModule.startSize", Between(0.04f, 0.1f)},
                       {"InitialModule.gravityModifier", 1},
                       {"ColorModule.enabled", true},
                       {"ColorModule.gradient", Fade({{0.6f, Rgb(0xB8D4FF, 0.7f)}, {1, Rgb(0xB8D4FF, 0)}})},
                       {"CollisionModule.enabled", true},
                       {"CollisionModule.type", kWorldCollision},
                       {"CollisionModule.quality", kMediumQuality},
                       {"CollisionModule.dampen", 0.3f},
                       {"CollisionModule.bounce", 0.7f}},
                      {{"m_RenderMode", kStretched}, {"m_VelocityScale", 0.025f}, {"m_LengthScale", 1}});
}

void MakeFireworks(const Ref<Transform>& scene) {
    const Harbour harbour = MakeHarbour(scene, kMoonlight);
    AddSignpost(harbour.camera, "Fireworks sign", "Day");

    const Ref<Material> glow = MakeParticleMaterial(ParticleBlend::Additive, MakeSoftDot());
    // The intervals of 1.9, 2.3 and 2.9 seconds differ so that the batteries keep falling in and
    // out of step.
    const Battery batteries[] = {{{3.5f, 0, 8}, Rgb(0xFFD060), Rgb(0xFF6020), 1.9f, 16, 1},
                                 {{-9, 0, 24}, Rgb(0xFF70B0), Rgb(0xD02060), 2.3f, 19, 2},
                                 {{17, 0, 30}, Rgb(0x70FFC0), Rgb(0x2090FF), 2.9f, 20, 3}};
    for (const Battery& battery : batteries) MakeBattery(scene, glow, battery);
    MakeChimneys(harbour.town);
    MakeSpray(harbour.pier, glow);
}
