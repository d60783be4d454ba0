#pragma once
#include "ScriptApi/Graphics/Texture.h"

namespace UlmarEngine {

/// A texture that cameras draw into.
class RenderTexture : public Texture {
public:
    static void Describe(Description<RenderTexture>& type);
    int32_t width() const override;
    int32_t height() const override;
};

} // namespace UlmarEngine
