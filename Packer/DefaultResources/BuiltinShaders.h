#pragma once
#include <string>
#include <vector>

class DefaultResources;

/// Adds every shader of Resources/Shaders under its file's name, the clipping variants of the widget toolkit's, and the
/// material of sprites.
void AddBuiltinShaders(DefaultResources& resources);

std::vector<std::string> ListBuiltinShaders(); // "Diffuse.shader", ...; sorted
std::string ExpandBuiltinShader(const std::string& fileName);
