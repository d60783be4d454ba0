#pragma once
#include "Runtime/GfxDevice/Geometry/VertexChannelBindings.h"
#include <string>

// From GLSL text to programs of the driver. What goes wrong is reported with the name of the current shader.

enum GlslObjectKind : int { kGlslVertexShader, kGlslFragmentShader, kGlslProgram };

/// Cuts "#ifdef name ... #endif" out of a text, and gives what was inside; empty when there is no such block.
std::string ExtractDefineBlock(std::string_view name, std::string& text);
/// Fragment shaders have no precision of their own. The line comes after the directives at the start.
void InsertDefaultPrecision(std::string& fragmentText);

bool CompileGlslShader(uint32_t shader, GlslObjectKind stage, const std::string& text);
/// The program's attributes have to be bound.
bool LinkGlslProgram(uint32_t program, uint32_t vertexShader, uint32_t fragmentShader);
bool LinkGlslProgram(uint32_t program, const std::string& vertexText, const std::string& fragmentText);
/// False when the log is empty. The text is what didn't compile; null for none.
bool ReportGlslInfoLog(uint32_t object, GlslObjectKind kind, const std::string* text = nullptr);

/// Gives the attributes that a vertex shader's text mentions their fixed places, and the channels that feed them. False
/// when the device has too few places.
bool BindGlslAttribLocations(std::string_view vertexText, VertexChannelBindings& channels, uint32_t program);
/// For generated programs, which may use them all.
void BindAllGlslAttribLocations(uint32_t program);
void CopyAttribLocations(uint32_t to, uint32_t from);
