#pragma once

namespace Script {
class NativeBinder;
}

/// Shaders and materials, for scripts.
void BindShaders();

void BindShaderNatives(Script::NativeBinder& binder);
