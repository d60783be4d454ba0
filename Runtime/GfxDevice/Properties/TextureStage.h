#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/Properties/PropertyRefs.h"

namespace ShadeWork {
/// One texture of a pass that has no programs, and how it mixes with what was drawn before it.
struct TextureStage {
    FastPropertyName texture;
    FastPropertyName matrix; // in place of the texture's own
    uint32_t colorCombiner = 0, alphaCombiner = 0;
    VectorPropertyRef constantColor;
    bool hasConstantColor = false;
};
} // namespace ShadeWork

/// All stages of a pass, as a device keeps them: see GfxDevice::CreateTextureCombiners. Devices may derive from it.
struct TextureCombiners : Labeled<MemLabel::GfxDevice> {
    int count = 0;
    const ShadeWork::TextureStage* stages = nullptr; // the pass's

    TextureCombiners(int stageCount, const ShadeWork::TextureStage passStages[])
        : count(stageCount),
          stages(passStages) {}
};
