#pragma once

/// Registers the routines that create and present the OpenGL ES surfaces of the shell's displays.
void RegisterDisplaySurfacesGLES();
