#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/Properties/PropertyRefs.h"

namespace ShadeWork {
/// A texture of a fixed-function pass, and how it is combined with the result of the stage before it.
struct TextureStage {
    FastPropertyName texture;
    FastPropertyName matrix; // if valid, a property that replaces the texture's own matrix
    uint32_t colorCombiner = 0, alphaCombiner = 0;
    VectorPropertyRef constantColor;
    bool hasConstantColor = false;
};
} // namespace ShadeWork

/// The stages of a pass: see GfxDevice::CreateTextureCombiners. Devices may derive from it.
struct TextureCombiners : Labeled<MemLabel::GfxDevice> {
    int count = 0;
    const ShadeWork::TextureStage* stages = nullptr; // not owned: they must outlive this object

    TextureCombiners(int stageCount, const ShadeWork::TextureStage passStages[])
        : count(stageCount),
          stages(passStages) {}
};
