#pragma once
#include "Runtime/Camera/Lighting/LightSelection.h"
#include "Runtime/Camera/Loops/PassList.h"
#include "Runtime/Camera/Loops/Scratch.h"
#include "Runtime/Camera/Scene/BatchRenderer.h"
#include "Runtime/Math/Vector4.h"

class GfxDevice;
class LightmapSettings;
struct RenderLoop;

/// What a loop has decided about one render object.
struct LitObject {
    LightSelectionBuffer::Index lights = 0;
    int16_t subShaderIndex = 0;
    bool receivesShadows = false;
};

/// All that the forward or the vertex-lit loop has collected for one list of render objects.
struct DrawPlan : ScratchMemory {
    Vector<LitObject, MemLabel::Renderer> objects; // one for each object of that list
    LightSelectionBuffer lights;
    PassList passes;
    BatchRenderer batch;

    void Reset(size_t objectCount, PassList::Loop loop, bool opaque);
};

/// Submits the sorted passes of the forward and the vertex-lit loop: it draws the camera renderables between the
/// queues, tells when a draw needs a new set-up, and batches the draws that don't. For each entry:
///     if (submitter.Begin(entry, mayBatch)) { ...set lights up...; submitter.ActivatePass(); }
///     submitter.Submit();
class PassSubmitter {
public:
    PassSubmitter(RenderLoop& loop, std::span<const RenderObjectData> objects, DrawPlan& plan);

    void SetUpTarget(bool clear); // the camera's view matrix, sRGB writing and ambient light
    /// True when the entry's state differs from the last one's. Nothing is left in the batch then.
    bool Begin(const PassEntry& entry, bool mayBatch);
    void ForgetState() { m_State.material = nullptr; } // the next entry is set up, whatever it is
    void SetUpLightmap(bool alsoMatrix) const;
    void SetUpFixedFunctionLighting() const;
    void ActivatePass();
    void Submit();
    void DrawAtOnce() const; // in place of Submit, for a pass that is activated anew for each draw
    void Flush() { m_Plan.batch.Flush(); }
    void DrawRemainingRenderables();
    void RestoreDevice() const; // sRGB writing off, the camera's view matrix

private:
    /// Consecutive draws in the same state share one activation of their pass.
    struct DrawState {
        const Material* material = nullptr;
        const Shader* shader = nullptr;
        LitObject lit;
        int rendererType = 0, transformType = 0, passIndex = 0, lightmapIndex = 0;
        float inverseScale = 0, lodFade = 0;
        uint32_t customPropertiesHash = 0;
        Vector4f lightmapTilingOffset;
    };
    DrawState GetState(const PassEntry& entry) const;
    bool IsCurrent(const DrawState& state) const;
    void DrawRenderablesBelow(int endQueue);

    RenderLoop& m_Loop;
    const std::span<const RenderObjectData> m_Objects;
    DrawPlan& m_Plan;
    GfxDevice& m_Device;
    const LightmapSettings& m_Lightmaps;
    int m_Queue;                 // the highest render queue so far
    size_t m_NextRenderable = 0; // index in the render manager's list
    const RenderObjectData* m_Object = nullptr;
    DrawState m_State;
    const VertexChannelBindings* m_Channels = nullptr; // those of the active pass; null if it draws nothing
};
