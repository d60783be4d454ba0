#pragma once

namespace Script {
class NativeBinder;
}

/// Gives scripts the basics: objects, game objects, transforms, math, the log, the application and the screen.
void BindCore();

void BindObjectNatives(Script::NativeBinder& binder);
void BindObjectSearchNatives(Script::NativeBinder& binder);
void BindScriptableObjectNatives(Script::NativeBinder& binder);
void BindGameObjectNatives(Script::NativeBinder& binder);
void BindComponentNatives(Script::NativeBinder& binder);
void BindScriptBehaviourNatives(Script::NativeBinder& binder);
void BindAsyncOperationNatives(Script::NativeBinder& binder);
void BindTransformNatives(Script::NativeBinder& binder);
void BindLayerMaskNatives(Script::NativeBinder& binder);
void BindMathNatives(Script::NativeBinder& binder);
void BindDebugNatives(Script::NativeBinder& binder);
void BindApplicationNatives(Script::NativeBinder& binder);
void BindSystemInfoNatives(Script::NativeBinder& binder);
void BindScreenNatives(Script::NativeBinder& binder);
void BindGradientNatives(Script::NativeBinder& binder);
void BindAnimationCurveNatives(Script::NativeBinder& binder);
