#pragma once
#include "Runtime/GfxDevice/GraphicsCaps.h"

// Load the GL functions of the current context and query its capabilities. Call one before creating the device.
void InitGLES20Caps(GraphicsCaps& caps);
void InitGLES30Caps(GraphicsCaps& caps);

/// The part of GL_VERSION that names the driver; "n/a" when there is none.
std::string GetDriverVersionGLES(const std::string& version);
