#pragma once
#include "Runtime/Objects/PPtr.h"
#include <string_view>

class Texture;

/// What a control shows. The texts are borrowed for one call: whoever keeps one copies it.
struct GUIContentRecord {
    std::u16string_view text, tooltip;
    PPtr<Texture> image{0};
};
