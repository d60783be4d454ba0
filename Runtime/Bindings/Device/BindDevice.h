#pragma once

namespace Script {
class NativeBinder;
}

/// Gives scripts touches and the on-screen keyboard.
void BindDevice();

void BindTouchNatives(Script::NativeBinder& binder);
void BindKeyboardNatives(Script::NativeBinder& binder);
