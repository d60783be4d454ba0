#pragma once

namespace Script {
class NativeBinder;
}

/// Gives scripts keys, buttons and axes.
void BindInput();

void BindInputNatives(Script::NativeBinder& binder);
