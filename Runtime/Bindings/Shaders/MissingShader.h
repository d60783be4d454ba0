#pragma once
#include <string>

/// A script that looks for a shader may do without it, so Shader::Find only notes the name of one that isn't there. Who
/// can't go on without a shader says it with this text.
void NoteMissingShader(std::string name);
std::string ExplainMissingShader(); // with the names that are near
