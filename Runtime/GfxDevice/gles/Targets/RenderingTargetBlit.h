#pragma once
#include <cstdint>

/// Stretches a texture over the whole of the bound framebuffer, which has this size. Changes the context's state: a
/// device that uses the context has to invalidate its own.
void BlitRenderingTargetGLES(uint32_t texture, int width, int height);
void ForgetRenderingTargetBlitGLES(); // call it when the device, and with it the context, is another
