#pragma once

/// Gives the shell's displays their OpenGL ES surfaces, of both versions.
void RegisterDisplaySurfacesGLES();
