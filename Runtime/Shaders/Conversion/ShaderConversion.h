#pragma once
#include <memory>
#include <string_view>

class ShaderErrors;
struct ShaderLookup;

namespace ShadeWork {
class RuntimeShader;

/// Parses a shader's text and builds what the current device can run of it, with its fallback's sub-shaders appended.
/// Null when the text has errors or no sub-shader can run; `errors` then says why. The caller chooses among the
/// sub-shaders. Leaves the shader's name in CurrentShaderName. Main thread only.
std::unique_ptr<RuntimeShader> CreateShaderFromText(std::string_view text, ShaderLookup& lookup, ShaderErrors& errors);
} // namespace ShadeWork
