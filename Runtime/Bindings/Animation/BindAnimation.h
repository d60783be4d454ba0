#pragma once

namespace Script {
class NativeBinder;
}

/// Animations and animators, for scripts.
void BindAnimation();

void BindAnimatorNatives(Script::NativeBinder& binder);
