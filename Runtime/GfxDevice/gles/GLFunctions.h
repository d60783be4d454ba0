#pragma once
#define GL_GLES_PROTOTYPES 0 // all calls go through the table below
#include "Runtime/GfxDevice/gles/GLFunctionList.h"
#include <GLES3/gl3.h>
// gl2ext.h needs the types of gl3.h, so it comes second.
#include <GLES2/gl2ext.h>

/// The functions of OpenGL ES: gl.Enable(GL_BLEND). A test may put its own in their place (Tests/Support/GLTesting.h).
///
/// Those of OpenGL ES 2 are always there. Those of OpenGL ES 3 are null on OpenGL ES 2, except where an extension has
/// the same: queries, mapped buffers, program binaries and multisampled renderbuffers. Extension functions are null
/// without their extension.
struct GLFunctions {
#define GL_DECLARE(name, NAME) PFNGL##NAME##PROC name;
    GL_ES2_FUNCTIONS(GL_DECLARE)
    GL_ES3_FUNCTIONS(GL_DECLARE)
    GL_EXTENSION_FUNCTIONS(GL_DECLARE)
#undef GL_DECLARE
};
extern GLFunctions gl;

/// Fill the table for the current context. Call one of them before any GL function.
void LoadGLES20EntryPoints();
void LoadGLES30EntryPoints();

/// For tests: the hook runs on each load, after the core functions are loaded and before the first of them is called.
/// Null removes it.
void SetGLLoadHook(void (*hook)());
