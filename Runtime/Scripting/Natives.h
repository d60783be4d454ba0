#pragma once
#include "ScriptCore/Native.h"

/// Hands the engine's binder to a function that binds natives, from an area's function in Runtime/Bindings:
///     void BindCameras() { BindNatives(BindCameraNatives); }
/// Call it after RegisterScripting. Without that, the engine has no scripts, and nothing is bound.
using BindFunction = void (*)(Script::NativeBinder& binder);
void BindNatives(BindFunction bind);
