#pragma once
#include "Runtime/GfxDevice/GraphicsCaps.h"

/// Finds out which texture formats can be rendered into: OpenGL ES 2 can't be asked, so each is tried. Reads the other
/// capabilities, so call it last.
void ProbeRenderTextureFormats(GraphicsCaps& caps);
