#pragma once
#include <cstdint>

/// Stretches a texture over the whole of the bound framebuffer, which has this size. The state of the context is
/// another then.
void BlitRenderingTargetGLES(uint32_t texture, int width, int height);
void ForgetRenderingTargetBlitGLES(); // for another device: its context has other programs
