#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine {

/// The colours or the depth of something that can be drawn into.
struct RenderBuffer {
    int32_t m_RenderTextureInstanceID = 0; ///< 0 when it belongs to no texture
    void* m_BufferPtr = nullptr;           ///< the engine's
};

} // namespace UlmarEngine
