#pragma once

void BindAnimation();  // clips, animation events, and the legacy Animation component with its states
void BindAnimator();   // the Animator component
void BindClipMotion(); // what the clips of both do to a transform
