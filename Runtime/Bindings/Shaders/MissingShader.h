#pragma once
#include <string>

/// Shader::Find reports nothing, since a script may do without the shader: it only notes the missing name. Code that
/// then needs a shader explains its failure with that name.
void NoteMissingShader(std::string name);
std::string ExplainMissingShader(); // also suggests similar names
