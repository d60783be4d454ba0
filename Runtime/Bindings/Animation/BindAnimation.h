#pragma once

void BindAnimation(); // clips, their events, and the legacy component with its states
void BindAnimator();
