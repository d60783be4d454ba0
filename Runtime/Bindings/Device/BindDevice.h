#pragma once

namespace Script {
class NativeBinder;
}

/// Touches and the on-screen keyboard, for scripts.
void BindDevice();

void BindTouchNatives(Script::NativeBinder& binder);
void BindKeyboardNatives(Script::NativeBinder& binder);
