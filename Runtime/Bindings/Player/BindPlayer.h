#pragma once

namespace Script {
class NativeBinder;
}

/// Gives scripts the loading of levels.
void BindPlayer();

void BindPlayerNatives(Script::NativeBinder& binder);
