#pragma once
#include "Runtime/Settings/QualityChoices.h" // ShadowType

// Files hold these numbers. A damaged file may hold others.

enum LightType : int { kLightSpot, kLightDirectional, kLightPoint, kLightArea }; // area lights are only ever baked

enum LightRenderMode : int {
    kRenderModeAuto,
    kRenderModeImportant,    // always lit per pixel
    kRenderModeNotImportant, // never lit per pixel, and never the main light
};

enum LightmappingMode : int { kLightmappingRealtimeOnly, kLightmappingAuto, kLightmappingBakedOnly };
