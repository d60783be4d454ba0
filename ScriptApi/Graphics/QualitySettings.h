#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine {

enum class ColorSpace { Uninitialized = -1, Gamma, Linear };

struct QualitySettings {
    static ColorSpace activeColorSpace(); ///< in which shaders calculate
};

} // namespace UlmarEngine
