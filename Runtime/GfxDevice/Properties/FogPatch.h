#pragma once
#include <string>
#include <string_view>

// OpenGL ES 2 and 3 have no fixed-function fog: these functions write it into the text of GLSL programs.

/// Whether two more varyings fit. Then the fog colour is multiplied by the fog factor per vertex instead of per pixel.
bool CanUseVertexFogColor(std::string_view vertexSource, int maximumVaryings);

/// Adds fog of a FogMode other than kFogDisabled. Returns false if the program has no place for it; its texts are then
/// incomplete and must not be used.
bool PatchShaderFogGLES(std::string& vertexSource, std::string& fragmentSource, int fogMode, bool vertexFogColor);

/// The number of the "#version" line if the text starts with one, else 0.
int GetGLSLVersion(std::string_view source, size_t start = 0);
/// The position of the first line of code after preprocessor directives.
size_t SkipGLSLDirectives(std::string_view source, size_t start = 0);
/// Moves the position past the next semicolon and its line break. Returns false at the end of the text.
bool SkipPastStatement(std::string_view source, size_t& position);
