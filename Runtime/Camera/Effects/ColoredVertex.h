#pragma once
#include "Runtime/GfxDevice/Geometry/VertexChannels.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Math/Vector3.h"

/// The vertex format of flares, halos and GUI textures, for chunks of the dynamic vertex buffer.
struct ColoredVertex {
    static constexpr uint32_t kChannels =
        1u << kShaderChannelVertex | 1u << kShaderChannelColor | 1u << kShaderChannelTexCoord0;
    Vector3f position;
    ColorRGBA32 color;
    Vector2f uv;
};
