#pragma once
#include <string>
#include <vector>

class DefaultResources;

/// Adds every shader of Resources/Shaders under its file's name, and the material of sprites.
void AddBuiltinShaders(DefaultResources& resources);

std::vector<std::string> ListBuiltinShaders(); // "Diffuse.shader", ...; sorted
std::string ExpandBuiltinShader(const std::string& fileName);
