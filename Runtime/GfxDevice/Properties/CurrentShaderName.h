#pragma once
#include <string>

/// The name of the shader whose programs are being compiled, for messages. Code that loads a shader sets it, and
/// restores the old name afterwards.
inline thread_local std::string CurrentShaderName;
