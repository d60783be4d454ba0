#include "Runtime/Camera/Scene/BaseRenderer.h"
#include "Runtime/Core/Hash/MurmurHash.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Passes/RuntimeShader.h"
#include "Runtime/Shaders/PropertyBlock.h"

void BaseRenderer::SetLightmapIndex(int index) {
    const bool fits = index >= 0 && index <= kNoLightmap;
    if (!fits && index != -1) ReportError("Lightmap index must be less than 256");
    lightmapIndex = fits ? uint8_t(index) : kNoLightmap;
}

void BaseRenderer::UpdateCustomPropertiesHash() {
    constexpr uint32_t kSeed = 0x9747b28c;
    customPropertiesHash = 0;
    if (!customProperties) return;
    const std::span<const float> values = customProperties->GetView().values;
    customPropertiesHash = ComputeMurmurHash2A(values.data(), values.size_bytes(), kSeed);
}

void BaseRenderer::SendCustomPropertiesToDevice() const {
    if (customProperties) GetGfxDevice().SetMaterialProperties(customProperties->GetView());
}

void BaseRenderer::CopyCustomProperties(Material& material, Shader& shader, int subShaderIndex) const {
    const ShadeWork::RuntimeShader* runtime = shader.GetRuntimeShader();
    if (!runtime || size_t(subShaderIndex) >= runtime->subShaders.size()) return;
    const ShadeWork::SubShader& subShader = runtime->GetSubShader(subShaderIndex);
    const MaterialPropertyBlock block = customProperties->GetView();
    for (const PropertyBlockProperty& property : block.properties) {
        if (property.textureDimension || !subShader.ReferencesProperty(property.name)) continue;
        const float* values = &block.values[size_t(property.offset)];
        if (property.rows == 1 && property.columns == 1)
            material.SetFloat(property.name, values[0]);
        else if (property.rows == 1 && property.columns == 4)
            material.SetColor(property.name, {values[0], values[1], values[2], values[3]});
        else if (property.rows == 4 && property.columns == 4) {
            Matrix4x4f matrix;
            std::copy_n(values, std::size(matrix.m), matrix.m);
            material.SetMatrix(property.name, matrix);
        }
    }
}
