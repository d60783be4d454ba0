#pragma once
#include "Samples/Workshop/Workshop.h"

/// The sky over a level, and the light that comes from it.
struct Weather {
    Color zenith, horizon; // the fog has the horizon's colour
    Color clouds, ambient;
    Color sunlight; // or moonlight
    float sunIntensity;
    Vector3 toSun;
    bool isNight;
};

extern const Weather kAfternoon, kMoonlight;

/// Sets the level's sky, fog and ambient light, and places the sun. Returns the sun's light.
PackedObject SetWeather(const Ref<Transform>& scene, const Weather& weather);
