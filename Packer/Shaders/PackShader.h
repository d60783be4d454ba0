#pragma once
#include "Packer/FieldValue.h"

// A game's own shaders, while it is packed. ExpandShader.h says how their sources are written, and Resources/Shaders
// has examples:
//
//     PackedObject water = MakeAsset("Material", "Water", {{"m_Shader", PackShaderFile("Shaders/Water.shader")}});
//
// The shader is compiled at once, so that a mistake is reported while packing, and Shader::Find knows it in the player.
// Make a shader before those that name it in a Fallback, UsePass or Dependency statement.

/// Its programs may include the engine's files, those of Resources/Shaders/Include.
PackedObject PackShader(std::string_view source);
/// Its programs may also include files that lie beside it.
PackedObject PackShaderFile(const std::string& path);

/// The text to store, and no asset. Empty, with a report, when the file can't be read or expanded.
std::string ExpandShaderFile(const std::string& path);
std::string ExpandShaderSource(std::string_view source);
