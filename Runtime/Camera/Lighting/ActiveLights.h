#pragma once
#include "Runtime/Camera/Lighting/LightTypes.h"
#include "Runtime/Core/Memory.h"
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/Math/Geometry/Rect.h"

class Light;

/// A light as one camera sees it in one frame.
struct ActiveLight {
    Light* light = nullptr;
    const int32_t* shadowedLightSlot = nullptr; // its entry in the cull's list of shadowed lights, if it has one
    bool hasShadows = false;                    // its shadows, if it casts any, can reach the camera's shadow range
    bool onScreen = false;                      // it lights pixels within screenRect
    bool offScreen = false; // it is in one of the off-screen groups; a spot light beyond the far plane is neither
    bool intersectsNear = false, intersectsFar = false; // its volume reaches that clip plane
    bool hasCookie = false;
    LightType type = kLightPoint;
    LightRenderMode renderMode = kRenderModeAuto;
    LightmappingMode lightmapMode = kLightmappingRealtimeOnly;
    uint32_t cullingMask = 0;
    AABB bounds;      // bounds of its volume, in world space
    Rectf screenRect; // in fractions of the viewport
    float fade = 1;   // falls to 0 as it moves away from the view
};

/// The lights that can affect what a camera sees, in groups: directional ones (the main light first), on-screen spot
/// lights, on-screen point lights, off-screen spot lights, off-screen point lights. CullLights fills it.
struct ActiveLights {
    Vector<ActiveLight, MemLabel::Culling> lights;
    bool hasMainLight = false;
    size_t numDirLights = 0;
    size_t numOnScreenSpotLights = 0, numOnScreenPointLights = 0;
    size_t numOffScreenSpotLights = 0, numOffScreenPointLights = 0;

    size_t GetOnScreenCount() const { return numDirLights + numOnScreenSpotLights + numOnScreenPointLights; }
    void Clear() { // keeps the storage
        lights.clear();
        hasMainLight = false;
        numDirLights = numOnScreenSpotLights = numOnScreenPointLights = 0;
        numOffScreenSpotLights = numOffScreenPointLights = 0;
    }
};
