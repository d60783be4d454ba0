#pragma once

namespace Script {
class NativeBinder;
}

/// Time, quality, preferences and the player's settings, for scripts.
void BindSettings();

void BindSettingsNatives(Script::NativeBinder& binder);
