#include "Runtime/GfxDevice/Properties/CompiledPassProgram.h"
#include "Runtime/GfxDevice/GfxDevice.h"

CompiledPassProgram::CompiledPassProgram(const std::string& source, ShaderErrors& errors, PropertyUsage* usage) {
    CreateGpuProgramOutput output;
    output.propertyUsage = usage;
    gpuProgram = GetGfxDevice().CreateGpuProgram(source, output);
    m_Parameters[0] = output.params ? std::move(output.params) : std::make_unique<GpuProgramParameters>();
    if (output.perFogModeParameters)
        for (int fogMode = 1; fogMode < kFogModeCount; ++fogMode)
            m_Parameters[fogMode] = std::make_unique<GpuProgramParameters>();
    if (output.channelBindings) channels = *output.channelBindings;
    if (output.errors.begin() != output.errors.end()) errors = std::move(output.errors);
}

CompiledPassProgram::~CompiledPassProgram() {
    if (gpuProgram) GetGfxDevice().DestroyGpuProgram(gpuProgram);
}
