#pragma once
#include "Runtime/Camera/Loops/ForwardLoop.h"
#include "Runtime/Camera/Loops/PassSubmitter.h"
#include "Runtime/Camera/Shadows/ShadowCollection.h"

/// The shadows of one call of the forward loop. It is shown each object, and learns from them which lights need a
/// shadow map and how much of the world each map must cover. The maps go back to the pool when it ends.
class ForwardShadows {
public:
    ForwardShadows(const RenderLoop& loop, std::span<const RenderObjectData> objects,
                   const ForwardLoopOptions& options);
    ~ForwardShadows();

    /// True when the object can receive shadows. pixelLightShadows: its additive pass can show them too.
    bool AddObject(uint32_t objectIndex, const LitObject& lit, const LightSelectionBuffer& lights,
                   bool pixelLightShadows);
    bool HasShadowedLights() const { return m_Main.light || !m_Memory->pixelLights.empty(); }
    /// Leaves another target and other matrices set. Scripts may run, and destroy renderers and the camera.
    void RenderShadowMaps();
    bool HasMainShadowMap() const { return m_Main.shadowMap; }

    // For a receiver's pass: they bind the light's map and select the shadow keywords, if it has a map.
    void SetUpMainLight(const ActiveLight& light) const;
    void SetUpPixelLight(const ActiveLight& light) const;

private:
    struct ShadowedLight {
        const ActiveLight* light = nullptr;
        RenderTexture* shadowMap = nullptr;
        Matrix4x4f worldToShadow;
        MinMaxAABB receiverBounds;
    };
    struct Memory : ScratchMemory {
        Vector<ShadowedLight, MemLabel::Shadow> pixelLights;
        Vector<ShadowCollectorObject, MemLabel::Shadow> collectorObjects;
    };
    ShadowedLight* FindPixelLight(const ActiveLight& light) const;
    void AddPixelLightReceiver(const ActiveLight& light, const AABB& bounds);
    void RenderShadowMapForForwardLight(ShadowedLight& shadowed, bool dualLightmaps);
    void SetUpReceiver(const ShadowedLight& shadowed) const;

    const RenderLoop& m_Loop;
    const std::span<const RenderObjectData> m_Objects;
    const ForwardLoopOptions& m_Options;
    const bool m_AreOn, m_AreSoft;
    ShadowedLight m_Main; // objects' main lights may differ: the first one with shadows
    Scratch<Memory> m_Memory;
};
