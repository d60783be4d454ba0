#pragma once
#include <string>
#include <string_view>

// OpenGL ES 2 and 3 have no fog of their own: these functions write it into the text of a GLSL program.

/// Whether the device has room for two more varyings: then the fog colour is weighted by vertex, not by pixel.
bool CanUseVertexFogColor(std::string_view vertexSource, int maximumVaryings);

/// Fog modes: 1 linear, 2 exponential, 3 exponential squared. False when the program has no place for fog: its texts
/// are half edited then, and useless.
bool PatchShaderFogGLES(std::string& vertexSource, std::string& fragmentSource, int fogMode, bool vertexFogColor);

/// The number of a "#version" line that comes first; 0 without one.
int GetGLSLVersion(std::string_view source, size_t start = 0);
size_t SkipGLSLDirectives(std::string_view source, size_t start = 0); // to the first line of code
bool SkipPastStatement(std::string_view source, size_t& position);    // and its line break; whether text remains
