#pragma once

// How the OpenGL ES devices come to their context, which is the shell's.

/// Lets the shell set up the main display, and makes its context current. False when there is none.
bool InitializeGLESContext();

// The calling thread takes the context, or gives it up.
void MakeGLESContextCurrent();
void ClearCurrentGLESContext();

constexpr bool IsGLESContextValid() { return true; } // it is never lost here
constexpr bool HandleGLESContextLoss(bool& reset) {
    reset = false;
    return true;
}
