#pragma once
#include "Runtime/GfxDevice/GfxDevice.h"

/// A real device, which can run on a worker thread behind a client. It reads no objects of the engine: callers look up
/// the values of properties and pass them on.
class GfxThreadableDevice : public GfxDevice {
public:
    GfxThreadableDevice* GetThreadableDevice() final { return this; }
    void SetShadersMainThread(
        CompiledPassProgram* const programs[kShaderStageCount],
        const ShadeWork::PropertySheet* sheet) final; // reports an error: use GraphicsHelper::SetShaders
    void DestroySubProgram(CompiledPassProgram* program) override;

    // State that a client copies when it starts.
    int GetDeviceModeValue() const { return m_DeviceModeValue; }
    DepthBufferFormat GetTargetDepthFormat() const { return m_TargetDepthFormat; }
    bool TracksSurfaceContents() const { return m_TracksSurfaceContents; }

    virtual void SetRunsOnWorkerThread(bool) {}
    virtual bool IsCombinerSupported(const ShadeWork::TextureStage&) { return true; }
    /// SetTextureCombiners with values in place of a property sheet: a binding and a constant colour for each stage.
    virtual void SetTextureCombinersThreadable(TextureCombinersHandle combiners, const TextureStageBinding bindings[],
                                               const Vector4f colors[]) = 0;
    /// Binds for each stage a program or null, its parameters, and their values as GpuProgramParameters::PrepareValues
    /// wrote them. Without a vertex program the device draws fixed-function materials. Channels may be null.
    virtual void SetShadersThreadable(const VertexChannelBindings* channels,
                                      GpuProgram* const programs[kShaderStageCount],
                                      const GpuProgramParameters* const parameters[kShaderStageCount],
                                      const uint8_t* const values[kShaderStageCount]) = 0;
    /// Fills in the parameters of a program's variant for one fog mode.
    virtual void CreateShaderParameters(CompiledPassProgram*, FogMode) {}
    virtual void RegisterNativeTexture(TextureID, NativeTexture) {}
};
