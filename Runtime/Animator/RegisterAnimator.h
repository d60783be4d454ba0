#pragma once

/// Avatars, controllers and the Animator component. Their clips come with RegisterAnimation.
void RegisterAnimator();
