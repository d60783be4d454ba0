#pragma once

namespace Script {
class NativeBinder;
}

/// Gives scripts the time, their preferences and the active colour space.
void BindSettings();

void BindSettingsNatives(Script::NativeBinder& binder);
