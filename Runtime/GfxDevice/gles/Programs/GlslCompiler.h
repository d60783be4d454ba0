#pragma once
#include "Runtime/GfxDevice/Geometry/VertexChannelBindings.h"
#include <string>

// Compiles and links GLSL. Errors are reported with the name of the current shader.

enum GlslObjectKind : int { kGlslVertexShader, kGlslFragmentShader, kGlslProgram };

/// Cuts "#ifdef name ... #endif" out of a text, and returns what was inside; empty when there is no such block.
std::string ExtractDefineBlock(std::string_view name, std::string& text);
/// Adds the default float precision, which GLSL ES lacks in fragment shaders, behind the directives at the start.
void InsertDefaultPrecision(std::string& fragmentText);

bool CompileGlslShader(uint32_t shader, GlslObjectKind stage, const std::string& text);
/// Bind the program's attribute locations first.
bool LinkGlslProgram(uint32_t program, uint32_t vertexShader, uint32_t fragmentShader);
bool LinkGlslProgram(uint32_t program, const std::string& vertexText, const std::string& fragmentText);
/// Returns false if the log is empty. The text is that of the shader, which is printed too; null for programs.
bool ReportGlslInfoLog(uint32_t object, GlslObjectKind kind, const std::string* text = nullptr);

/// Binds the attributes that a vertex shader's text mentions to their fixed locations, and adds the vertex channels
/// that feed them to channels. Returns false if the device has too few locations.
bool BindGlslAttribLocations(std::string_view vertexText, VertexChannelBindings& channels, uint32_t program);
/// For generated programs, which may use them all.
void BindAllGlslAttribLocations(uint32_t program);
void CopyAttribLocations(uint32_t to, uint32_t from);
