#pragma once
#include "Runtime/Shaders/Passes/LightMode.h"

class Material;
namespace ShadeWork {
class RuntimeShader;
}

/// Which of a sub-shader's passes an object is drawn with.
struct PassFilter {
    uint32_t lightModes = 0;       // a bit for each ShadeWork::LightMode
    uint32_t availableOptions = 0; // ShadeWork::PassOptions

    static PassFilter ForForward(uint32_t availableOptions, bool hasPixelLights);
    static PassFilter ForVertexLit(uint32_t availableOptions, bool lightmapped);

    bool Accepts(ShadeWork::LightMode mode, uint32_t requiredOptions) const {
        return lightModes >> mode & 1 && !(requiredOptions & ~availableOptions);
    }
};

int FindVertexLitSubShader(const ShadeWork::RuntimeShader& shader, bool lightmapped); // -1 when it has none

uint32_t GetQualityPassOptions(); // those that the current quality level has
/// For a pass of the material's active sub-shader; false when there is no such pass.
bool PassAllowedByQuality(int passIndex, const Material& material);
