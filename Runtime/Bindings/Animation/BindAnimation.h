#pragma once

namespace Script {
class NativeBinder;
}

/// Gives scripts clips, animation events, and the legacy Animation component with its states.
void BindAnimation();
/// Gives scripts the Animator component, and ClipMotion, which covers both kinds of animation.
void BindAnimator();

void BindClipMotionNative(Script::NativeBinder& binder);
