#pragma once
#include "Runtime/GfxDevice/GfxDevice.h"

/// A device that can run on a thread of its own: what needs the engine's objects comes to it ready to use.
class GfxThreadableDevice : public GfxDevice {
public:
    GfxThreadableDevice* GetThreadableDevice() final { return this; }
    void SetShadersMainThread(CompiledPassProgram* const programs[kShaderStageCount],
                              const ShadeWork::PropertySheet* sheet) final; // an error: see GraphicsHelper::SetShaders
    void DestroySubProgram(CompiledPassProgram* program) override;

    // What a client in front of it takes over.
    int GetDeviceModeValue() const { return m_DeviceModeValue; }
    DepthBufferFormat GetTargetDepthFormat() const { return m_TargetDepthFormat; }
    bool TracksSurfaceContents() const { return m_TracksSurfaceContents; }

    virtual void SetRunsOnWorkerThread(bool) {}
    virtual bool IsCombinerSupported(const ShadeWork::TextureStage&) { return true; }
    /// As SetTextureCombiners, with a binding and a constant colour for each stage.
    virtual void SetTextureCombinersThreadable(TextureCombinersHandle combiners, const TextureStageBinding bindings[],
                                               const Vector4f colors[]) = 0;
    /// For each stage a program or null, its parameters, and their values as PrepareValues wrote them. Without a vertex
    /// program, materials without programs are drawn. channels: null when the caller doesn't know.
    virtual void SetShadersThreadable(const VertexChannelBindings* channels,
                                      GpuProgram* const programs[kShaderStageCount],
                                      const GpuProgramParameters* const parameters[kShaderStageCount],
                                      const uint8_t* const values[kShaderStageCount]) = 0;
    /// Completes the parameters of one fog mode.
    virtual void CreateShaderParameters(CompiledPassProgram*, FogMode) {}
    virtual void RegisterNativeTexture(TextureID, NativeTexture) {}
};
