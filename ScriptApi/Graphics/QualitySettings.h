#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine {

enum class ColorSpace { Uninitialized = -1, Gamma, Linear };

struct QualitySettings {
    static ColorSpace activeColorSpace(); ///< the colour space that shaders calculate in
};

} // namespace UlmarEngine
