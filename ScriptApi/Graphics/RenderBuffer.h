#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine {

/// The colour or depth buffer of a render target.
struct RenderBuffer {
    int32_t m_RenderTextureInstanceID = 0; ///< 0 if the buffer belongs to no texture
    void* m_BufferPtr = nullptr;           ///< the engine's handle
};

} // namespace UlmarEngine
