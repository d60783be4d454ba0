#pragma once

namespace Script {
class NativeBinder;
}

/// Keys, buttons and axes, for scripts.
void BindInput();

void BindInputNatives(Script::NativeBinder& binder);
