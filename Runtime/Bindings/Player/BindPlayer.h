#pragma once

namespace Script {
class NativeBinder;
}

/// Loading levels and quitting, for scripts.
void BindPlayer();

void BindPlayerNatives(Script::NativeBinder& binder);
