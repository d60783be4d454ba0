#pragma once
#include "Runtime/Objects/ClassRegistry.h"

/// IDs of classes that areas below the class's own treat specially.
/// Tests/Load/KnownClassesTest compares them with the classes.
namespace KnownClasses {
constexpr ClassID kRigidbody2D = 50;
constexpr ClassID kRigidbody = 54;
constexpr ClassID kAnimator = 95;
constexpr ClassID kAnimation = 111;
constexpr ClassID kScriptBehaviour = 114;
constexpr ClassID kScriptAsset = 115;
constexpr ClassID kAssetBundle = 142;
constexpr ClassID kTerrainData = 156;
constexpr ClassID kLightmapSettings = 157;
constexpr ClassID kProceduralTexture = 186;
constexpr ClassID kCanvas = 223;
} // namespace KnownClasses
