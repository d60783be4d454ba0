/*
 * Builds the lighthouse on its rocks, with the keeper's house, a flag and a lantern.
 * MakeLighthouse stacks the tower from the bottom up, moving `top` and `radius` along as it goes,
 * so the order of those steps sets where each part lands. The lamp glass is a separate shape
 * because its material changes at night, when LightLamp also adds a turning light with a flare and
 * a visible beam. Only the tower's renderer is returned.
 */
#include "Samples/Levels/Harbour/Pieces.h"
#include "Samples/Scripts/Turntable.h"
#include "Samples/Workshop/Lights.h"
#include "Samples/Workshop/Shape.h"

using namespace Palette;

static PackedObject MakeFlare() {
    const Ref<Texture2D> glint = PaintTexture(128, [](float x, float y) {
        const float across = Mathf::Abs(2 * x - 1), up = Mathf::Abs(2 * y - 1);
        const float glow = Mathf::Clamp01(1 - Vector2(across, up).magnitude());
        // Bright only close to the two axes, which draws a thin cross: the rays are gone where
        // across * up reaches 1/160.
        const float rays = Mathf::Clamp01(1 - 160 * across * up);
        return Color::white() * (glow * glow * (glow * glow + 0.5f * rays));
    });
    const auto element = [](float towardCenter, float size, const Color& color) -> FieldValue {
        // The values are given by position, so their order has to match the fields of a flare
        // element.
        return {/* image */ 0,      towardCenter,   size, color, /* light's colour */ false,
                /* rotate */ false,
                /* zoom */ true,    /* fade */ true};
    };
    constexpr int kOneImage = 2;
    return MakeAsset(
        "Flare", "Lighthouse",
        {{"m_FlareTexture", glint},
         {"m_TextureLayout", kOneImage},
         {"m_UseFog", false},
         {"m_Elements",
          {element(0, 11, kWindowLight), element(0.35f, 2.5f, kTeal * 0.25f), element(0.6f, 4, kCoral * 0.15f)}}});
}

/// A spot light that sweeps over the town, and its beam in the haze.
static void LightLamp(const Ref<Transform>& lamp) {
    constexpr float kReach = 34;
    lamp->SetLocalRotation(Quaternion::Euler(11, -108, 0));
    AddScript<Turntable>(lamp)->degreesPerSecond = 20;
    // The light reaches 68, twice the length of the visible beam.
    SetFields(AddSpotLight(lamp, kWindowLight, 3, 2 * kReach, 24), {{"m_Flare", MakeFlare()}});

    Ref<Material> haze = MakeMaterial("Beam");
    haze->SetFloat("_Length", kReach);
    Ref<Transform> beam = Place(lamp, "Beam");
    // AddCone builds upwards along y; this tips the cone over to point along the lamp's forward
    // axis, so it turns with the lamp.
    beam->SetLocalRotation(Quaternion::Euler(90, 0, 0));
    Shape cone;
    cone.AddCone(kWindowLight * 0.6f, {}, 0.3f, 4, kReach, 32);
    cone.ShowAt(beam, haze);
}

PackedObject MakeLighthouse(const Ref<Transform>& place, bool isNight) {
    constexpr float kBase = 2, kBandHeight = 1.7f, kTaper = 0.13f;
    Shape tower;
    int rock = 0;
    for (const Vector3& foot : Shape::Circle({1.5f, 0, 0}, 3.6f, 9)) {
        const float size = 2.6f + 2 * Scatter(++rock, 5);
        tower.AddMound(kStone, foot, {size, size * 0.48f, size});
    }
    tower.AddCone(kSand, {}, 2.7f, 2.5f, kBase, 16);
    tower.AddCone(kSand, {3, 0, 0}, 2.9f, 2.7f, kBase - 0.2f, 16);
    tower.AddBox(kChalk, {2.9f, kBase - 0.2f, 0}, {2.6f, 1.7f, 3}); // the keeper's house
    tower.AddGable(kRed, {2.9f, kBase + 1.5f, 0}, {3, 1.2f, 3.3f});
    tower.AddBox(kNavy, {3.1f, kBase - 0.2f, -1.5f}, {0.7f, 1.3f, 0.1f});
    tower.AddCone(kChalk, {3.1f, kBase, 1.8f}, 0.07f, 0.05f, 5.6f, 6); // the flagpole
    MakeLantern(Place(place, "Lantern", {1.5f, kBase - 0.2f, -2.4f}), isNight);
    MakeFlag(Place(place, "Flag", {3.1f, kBase + 4.8f, 1.8f}));

    Vector3 top(0, kBase, 0);
    float radius = 1.65f;
    for (const Color& band : {kChalk, kRed, kChalk, kRed, kChalk}) {
        tower.AddCone(band, top, radius, radius - kTaper, kBandHeight, 16);
        // Chalk bands get a window towards -z. Its outer face lies at the band's bottom radius, so
        // it stands out a little where the wall has tapered.
        if (band == kChalk) tower.AddBox(kNavy, top + Vector3(0, 0.5f, 0.2f - radius), {0.36f, 0.65f, 0.4f});
        top.y += kBandHeight;
        radius -= kTaper;
    }
    // After five bands `top` is at 2 + 5 * 1.7 = 10.5 and the radius is 1.65 - 5 * 0.13 = 1, from
    // which the balcony flares out to 1.5.
    tower.AddCone(kNavy, top, radius, 1.5f, 0.35f, 16); // the balcony
    top.y += 0.35f;
    for (const Vector3& foot : Shape::Circle(top, 1.4f, 16)) tower.AddBox(kNavy, foot, {0.06f, 0.5f, 0.06f});
    tower.AddCone(kRed, top + Vector3(0, 1.4f, 0), 1.15f, 0, 1, 16);

    Shape glass;
    glass.AddCone(kWindowLight, top, 0.75f, 0.75f, 1.4f, 8);
    glass.ShowAt(Place(place, "Glass"), isNight ? MakeGlow(Color::white()) : MakePaint(Color::white()));
    // Halfway up or so inside the glass, which is 1.4 high.
    if (isNight) LightLamp(Place(place, "Lamp", top + Vector3(0, 0.8f, 0)));
    return tower.ShowAt(place);
}
