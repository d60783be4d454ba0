#pragma once

struct FastPropertyName;
namespace Script {
class NativeBinder;
class String;
} // namespace Script

/// Shaders and materials, for scripts.
void BindShaders();

void BindShaderNatives(Script::NativeBinder& binder);
void BindMaterialNatives(Script::NativeBinder& binder);

FastPropertyName ShaderPropertyIDFromScriptingString(const Script::String& name); // invalid for null
