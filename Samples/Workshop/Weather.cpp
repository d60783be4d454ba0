/*
 * Turns a set of colours and a sun direction into a sky material, the level's render settings and
 * a light.
 */
#include "Samples/Workshop/Weather.h"
#include "Samples/Workshop/Lights.h"
#include "Samples/Workshop/Props.h"

// toSun points from the scene to the sun and needn't have length 1. Here the sun stands about 33
// degrees high.
const Weather kAfternoon = {.zenith = Rgb(0x3F8FD0),
                            .horizon = Rgb(0xF6E3CC),
                            .clouds = Rgb(0xFFF8EE),
                            .ambient = Rgb(0x7C86A3),
                            .sunlight = Rgb(0xFFD9A0),
                            .sunIntensity = 0.40f,
                            .toSun = {0.7f, 0.55f, -0.45f},
                            .isNight = false};

// The moon is about 11 degrees above the horizon, nearly straight along z.
const Weather kMoonlight = {.zenith = Rgb(0x070C26),
                            .horizon = Rgb(0x33406E),
                            .clouds = Rgb(0x3A4774),
                            .ambient = Rgb(0x1E2748),
                            .sunlight = Rgb(0x9DB8FF),
                            .sunIntensity = 0.25f,
                            .toSun = {0.08f, 0.2f, 1},
                            .isNight = true};

constexpr int kLinearFog = 1;
// No fog up to the start, half at 187.5 metres, and full from the end on.
constexpr float kFogStart = 45, kFogEnd = 330;

static Ref<Material> MakeSky(const Weather& weather) {
    // The sky gets a direction of length 1, whatever the length in the preset.
    const Vector3 toSun = weather.toSun.normalized();
    Ref<Material> sky = MakeMaterial("Sky");
    sky->SetColor("_Zenith", weather.zenith);
    sky->SetColor("_Horizon", weather.horizon);
    sky->SetColor("_Clouds", weather.clouds);
    sky->SetColor("_Sunlight", weather.sunlight);
    sky->SetVector("_ToSun", {toSun.x, toSun.y, toSun.z, 0});
    sky->SetFloat("_Stars", weather.isNight ? 1 : 0);
    return sky;
}

// The settings belong to the whole level: a second call overwrites them, but places another sun.
// With fog in the horizon's colour, distant things fade into the sky.
PackedObject SetWeather(const Ref<Transform>& scene, const Weather& weather) {
    SetFields(GetManager("RenderSettings"), {{"m_SkyboxMaterial", MakeSky(weather)},
                                             {"m_AmbientLight", weather.ambient},
                                             {"m_Fog", true},
                                             {"m_FogMode", kLinearFog},
                                             {"m_FogColor", weather.horizon},
                                             {"m_LinearFogStart", kFogStart},
                                             {"m_LinearFogEnd", kFogEnd}});
    return AddSunlight(PlaceAimed(scene, "Sun", weather.toSun, {}), weather.sunlight, weather.sunIntensity);
}
