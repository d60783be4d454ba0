#pragma once
#include "Runtime/GfxDevice/Properties/FastPropertyName.h"

bool AreGrabPassesSupported();

/// Copies what the current camera has drawn into a temporary render texture, and shows that to all shaders. Without a
/// name it is "_GrabTexture" and copied every time; a named one is copied once until the next release.
void GrabScreenTexture(FastPropertyName name);

/// Gives all grabbed textures back to the pool. Called after each camera.
void ReleaseGrabTextures();
void ForgetGrabTextures(); // when the engine ends, and the pool with it
