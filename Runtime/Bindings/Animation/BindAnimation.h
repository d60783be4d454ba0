#pragma once

/// Gives scripts clips, animation events, and the legacy Animation component with its states.
void BindAnimation();
/// Gives scripts the Animator component.
void BindAnimator();
