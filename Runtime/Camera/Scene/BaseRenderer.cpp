#include "Runtime/Camera/Scene/BaseRenderer.h"
#include "Runtime/Core/Hash/MurmurHash.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Shaders/PropertyBlock.h"

void BaseRenderer::SetLightmapIndex(int index) {
    const bool fits = index >= 0 && index <= kNoLightmap;
    if (!fits && index != -1) ReportError("Lightmap index must be less than 256");
    lightmapIndex = fits ? uint8_t(index) : kNoLightmap;
}

void BaseRenderer::ShiftLightmapIndex(int offset) {
    if (!IsLightmapped()) return;
    const int index = lightmapIndex + offset;
    SetLightmapIndex(index < kNotBakedLightmap ? index : -1);
}

void BaseRenderer::UpdateCustomPropertiesHash() {
    constexpr uint32_t kSeed = 0x9747b28c;
    customPropertiesHash = 0;
    if (!customProperties) return;
    const MaterialPropertyBlock block = customProperties->GetView();
    MurmurHash2A hash(kSeed);
    for (const PropertyBlockProperty& property : block.properties) hash.Add(&property.name, sizeof property.name);
    hash.Add(block.values.data(), block.values.size_bytes());
    customPropertiesHash = hash.Finish();
}

void BaseRenderer::SendCustomPropertiesToDevice() const {
    if (customProperties) GetGfxDevice().SetMaterialProperties(customProperties->GetView());
}
