#pragma once
#include <memory>
#include <string_view>

class ShaderErrors;
struct ShaderLookup;

namespace ShadeWork {
class RuntimeShader;

/// Parses a shader's text and builds the sub-shaders that the device can run, followed by those of its fallback.
/// Null when the text has errors or no sub-shader can run; `errors` then says why. The caller chooses among the
/// sub-shaders. Leaves the shader's name in CurrentShaderName. Main thread only.
std::unique_ptr<RuntimeShader> CreateShaderFromText(std::string_view text, ShaderLookup& lookup, ShaderErrors& errors);
} // namespace ShadeWork
