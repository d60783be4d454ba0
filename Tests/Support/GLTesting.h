#pragma once
#include "Runtime/GfxDevice/gles/Targets/OffScreenGLES.h"
#include <memory>
#include <string>
#include <vector>

// For tests of code that calls OpenGL ES.

/// A context that is current, with a screen to draw on: a framebuffer of its own with colours, depth and stencil. It is
/// bound, as the shell binds its own before it creates a device.
///
///     GLScreen screen(2);
///     ... draw ...
///     EXPECT_EQ(screen.GetPixel(0, 0), 0xFF0000FF); // red, as 0xAABBGGRR
class GLScreen : public OffScreenSurfaceGLES {
public:
    explicit GLScreen(int api, int width = 64, int height = 64);
    ~GLScreen();

    std::vector<uint32_t> GetPixels(); // the lowest row first
    uint32_t GetPixel(int x, int y);
    void SavePNG(const char* path); // to look at it
};

/// While it lives, contexts whose functions are loaded lack these extensions.
class WithoutGLExtensions {
public:
    explicit WithoutGLExtensions(std::vector<std::string> names);
    ~WithoutGLExtensions();
};

/// While it lives, the calls of a steady frame do nothing, so that a benchmark measures our code and not the driver:
/// draws, clears, uploads, uniforms, bindings and render states. Programs are still compiled. Make it after the first
/// frame, which asks the driver what it can do.
class WithoutGLWork {
public:
    WithoutGLWork();
    ~WithoutGLWork();
};

/// For long runs, until the functions are loaded again: things are still made and bound, but nothing is drawn or
/// cleared. The software driver compiles as it draws, which would take most of the time, and keeps what it compiled.
void SkipDrawCalls();

/// Counts the calls of OpenGL functions while it lives. Make it after the functions were loaded.
class GLCallCounter {
public:
    GLCallCounter();
    ~GLCallCounter();
    int Count(const char* name) const; // "DrawElements"
    int CountAll() const;
    void Reset();
    std::string Describe() const; // each function that was called, and how often
};
