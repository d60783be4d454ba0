#include "Runtime/GfxDevice/GraphicsHelper.h"
#include "Runtime/GfxDevice/GfxThreadableDevice.h"
#include "Runtime/GfxDevice/Properties/CompiledPassProgram.h"

void GraphicsHelper::SetShaders(GfxDevice& device, CompiledPassProgram* const programs[kShaderStageCount],
                                const ShadeWork::PropertySheet* sheet) {
    GfxThreadableDevice* threadable = device.GetThreadableDevice();
    if (!threadable) return device.SetShadersMainThread(programs, sheet);

    // The OpenGL devices choose a program for the fog when they draw; its parameters are those without fog.
    FogMode fogMode = device.GetRenderer() == kGfxRendererMetal ? device.GetFogParams().mode : kFogDisabled;
    if (fogMode < 0) fogMode = kFogDisabled;

    GpuProgram* gpuPrograms[kShaderStageCount] = {};
    GpuProgramParameters* parameters[kShaderStageCount] = {};
    size_t size = 0;
    for (int stage = 0; stage < kShaderStageCount; ++stage) {
        if (!programs[stage]) continue;
        gpuPrograms[stage] = programs[stage]->gpuProgram;
        parameters[stage] = &programs[stage]->GetParameters(fogMode);
        if (!parameters[stage]->IsReady()) {
            threadable->CreateShaderParameters(programs[stage], fogMode);
            parameters[stage]->MakeReady();
        }
        size += size_t(parameters[stage]->GetValueBufferSize());
    }
    TempVector<uint8_t> buffer(size);
    uint8_t *values[kShaderStageCount] = {}, *end = buffer.data();
    for (int stage = 0; stage < kShaderStageCount; ++stage) {
        if (!parameters[stage] || !parameters[stage]->GetValueBufferSize()) continue;
        values[stage] = end;
        end = parameters[stage]->PrepareValues(sheet, end);
    }
    CompiledPassProgram* vertexProgram = programs[kShaderStageVertex];
    threadable->SetShadersThreadable(vertexProgram ? &vertexProgram->channels : nullptr, gpuPrograms, parameters,
                                     values);
}
