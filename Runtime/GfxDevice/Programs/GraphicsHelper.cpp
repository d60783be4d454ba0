#include "Runtime/GfxDevice/Programs/GraphicsHelper.h"
#include "Runtime/GfxDevice/GfxThreadableDevice.h"
#include "Runtime/GfxDevice/Properties/CompiledPassProgram.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"

void GraphicsHelper::SetShaders(GfxDevice& device, CompiledPassProgram* const programs[kShaderStageCount],
                                const ShadeWork::PropertySheet* sheet) {
    GfxThreadableDevice* threadable = device.GetThreadableDevice();
    if (!threadable) return device.SetShadersMainThread(programs, sheet);

    // OpenGL devices select the program's fog variant when they draw, and its parameters are those without fog.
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

void GraphicsHelper::SetBlendState(GfxDevice& device, const DeviceBlendState* state, const FloatPropertyRef& alphaRef,
                                   const ShadeWork::PropertySheet& sheet) {
    if (device.IsRecording()) return device.RecordSetBlendState(state, alphaRef, &sheet);
    device.SetBlendState(state, sheet.Resolve(alphaRef));
}

void GraphicsHelper::SetMaterial(GfxDevice& device, const VectorPropertyRef& ambient, const VectorPropertyRef& diffuse,
                                 const VectorPropertyRef& specular, const VectorPropertyRef& emissive,
                                 const FloatPropertyRef& shininess, const ShadeWork::PropertySheet& sheet) {
    if (device.IsRecording()) return device.RecordSetMaterial(ambient, diffuse, specular, emissive, shininess, &sheet);
    device.SetMaterial(sheet.Resolve(ambient), sheet.Resolve(diffuse), sheet.Resolve(specular), sheet.Resolve(emissive),
                       sheet.Resolve(shininess));
}

void GraphicsHelper::SetColor(GfxDevice& device, const VectorPropertyRef& color,
                              const ShadeWork::PropertySheet& sheet) {
    if (device.IsRecording()) return device.RecordSetColor(color, &sheet);
    device.SetColor(sheet.Resolve(color));
}

void GraphicsHelper::EnableFog(GfxDevice& device, FogMode mode, const FloatPropertyRef& start,
                               const FloatPropertyRef& end, const FloatPropertyRef& density,
                               const VectorPropertyRef& color, const ShadeWork::PropertySheet& sheet) {
    if (device.IsRecording()) return device.RecordEnableFog(mode, start, end, density, color, &sheet);
    device.EnableFog({mode, sheet.Resolve(color), sheet.Resolve(density), sheet.Resolve(start), sheet.Resolve(end)});
}
