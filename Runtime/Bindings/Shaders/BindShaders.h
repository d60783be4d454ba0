#pragma once

struct FastPropertyName;
namespace Script {
class NativeBinder;
class String;
} // namespace Script

/// Gives scripts shaders and materials.
void BindShaders();

void BindShaderNatives(Script::NativeBinder& binder);
void BindMaterialNatives(Script::NativeBinder& binder);

FastPropertyName ShaderPropertyIDFromScriptingString(const Script::String& name); // an invalid name for null
