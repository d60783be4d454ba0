#pragma once

// The OpenGL ES devices draw with a context that belongs to the shell.

/// Lets the shell set up the main display, and makes its context current. Returns false when there is no context.
bool InitializeGLESContext();

// Make the context current on the calling thread, or release it from that thread.
void MakeGLESContextCurrent();
void ClearCurrentGLESContext();

constexpr bool IsGLESContextValid() { return true; } // contexts are never lost on this platform
constexpr bool HandleGLESContextLoss(bool& reset) {
    reset = false;
    return true;
}
