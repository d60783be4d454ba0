#pragma once
#include "Runtime/GfxDevice/GraphicsCaps.h"

/// OpenGL ES 2 doesn't say which textures can be drawn into: tries them all. For after the rest of caps is filled.
void ProbeRenderTextureFormats(GraphicsCaps& caps);
