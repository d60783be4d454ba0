#pragma once

namespace Script {
class NativeBinder;
}

/// Textures and render textures, for scripts.
void BindTextures();

void BindTextureNatives(Script::NativeBinder& binder);
