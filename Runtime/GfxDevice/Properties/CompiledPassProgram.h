#pragma once
#include "Runtime/GfxDevice/Programs/GpuProgram.h"

/// A program of a pass, compiled for one set of keywords. Once it has been bound, delete it only with
/// GfxDevice::DestroySubProgram, since pending commands of a threaded client may still refer to its parameters.
struct CompiledPassProgram : Labeled<MemLabel::Shader> {
    GpuProgram* gpuProgram = nullptr; // null if the device couldn't create it
    VertexChannelBindings channels;

    /// If the program has errors, they replace those in `errors`.
    CompiledPassProgram(const std::string& source, ShaderErrors& errors, PropertyUsage* usage);
    ~CompiledPassProgram();
    CompiledPassProgram(const CompiledPassProgram&) = delete;

    bool IsSupported() const { return gpuProgram && gpuProgram->IsSupported(); }
    GpuProgramParameters& GetParameters(int fogMode) {
        return m_Parameters[fogMode] ? *m_Parameters[fogMode] : *m_Parameters[0];
    }

private:
    std::unique_ptr<GpuProgramParameters> m_Parameters[kFogModeCount]; // only the first, if it fits all fog modes
};
