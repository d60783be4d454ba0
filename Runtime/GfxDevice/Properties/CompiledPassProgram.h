#pragma once
#include "Runtime/GfxDevice/Programs/GpuProgram.h"

/// One program of a pass, compiled for one set of keywords. Once it was drawn with, GfxDevice::DestroySubProgram ends
/// it: commands that wait for the worker may name its parameters.
struct CompiledPassProgram : Labeled<MemLabel::Shader> {
    GpuProgram* gpuProgram = nullptr; // null when the device couldn't make it
    VertexChannelBindings channels;

    /// When the program has errors, they take the place of those in the list.
    CompiledPassProgram(const std::string& source, ShaderErrors& errors, PropertyUsage* usage);
    ~CompiledPassProgram();
    CompiledPassProgram(const CompiledPassProgram&) = delete;

    bool IsSupported() const { return gpuProgram && gpuProgram->IsSupported(); }
    GpuProgramParameters& GetParameters(int fogMode) {
        return m_Parameters[fogMode] ? *m_Parameters[fogMode] : *m_Parameters[0];
    }

private:
    std::unique_ptr<GpuProgramParameters> m_Parameters[kFogModeCount]; // the first alone when fog changes nothing
};
