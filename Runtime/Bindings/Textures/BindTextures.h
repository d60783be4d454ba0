#pragma once

namespace Script {
class NativeBinder;
}

/// Gives scripts textures and render textures.
void BindTextures();

void BindTextureNatives(Script::NativeBinder& binder);
