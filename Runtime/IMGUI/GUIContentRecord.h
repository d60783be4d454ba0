#pragma once
#include "Runtime/Objects/PPtr.h"
#include <string_view>

class Texture;

/// Text, tooltip and image of a control. The texts are borrowed for one call.
struct GUIContentRecord {
    std::u16string_view text, tooltip;
    PPtr<Texture> image{0};
};
