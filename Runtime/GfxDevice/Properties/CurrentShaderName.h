#pragma once
#include <string>

/// Of the shader whose programs are being made, for messages. Whoever loads a shader sets it, and puts the old one
/// back.
inline std::string CurrentShaderName;
