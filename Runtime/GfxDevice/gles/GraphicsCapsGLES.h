#pragma once
#include "Runtime/GfxDevice/GraphicsCaps.h"

// Ask the current context what it can do, and load its functions. Devices call this before they are made.
void InitGLES20Caps(GraphicsCaps& caps);
void InitGLES30Caps(GraphicsCaps& caps);

/// The part of GL_VERSION that names the driver; "n/a" when there is none.
std::string GetDriverVersionGLES(const std::string& version);
