#pragma once
#include "ScriptCore/Native.h"

// Each area has one function that binds the natives it implements, in Natives/. RegisterScripting calls those of the
// object model; the others are called in their area's function:
//     BindNatives(BindCameraNatives);
// RegisterScripting comes before them; in an engine without scripts nothing is bound.
using BindFunction = void (*)(Script::NativeBinder& binder);
void BindNatives(BindFunction bind);

void BindObjectNatives(Script::NativeBinder& binder);
void BindGameObjectNatives(Script::NativeBinder& binder);
void BindScriptBehaviourNatives(Script::NativeBinder& binder);
void BindAsyncOperationNatives(Script::NativeBinder& binder);
void BindTransformNatives(Script::NativeBinder& binder);
void BindMathNatives(Script::NativeBinder& binder);
void BindDebugNatives(Script::NativeBinder& binder);
void BindApplicationNatives(Script::NativeBinder& binder);
void BindSystemInfoNatives(Script::NativeBinder& binder);

void BindSettingsNatives(Script::NativeBinder& binder);
void BindInputNatives(Script::NativeBinder& binder);
void BindPlayerNatives(Script::NativeBinder& binder);
