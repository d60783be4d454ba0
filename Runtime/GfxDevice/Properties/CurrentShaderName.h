#pragma once
#include <string>

/// Of the shader whose programs are being made, for messages. Whoever loads a shader sets it, and puts the old one
/// back. The graphics worker has its own.
inline thread_local std::string CurrentShaderName;
