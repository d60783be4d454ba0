#pragma once
#define GL_GLES_PROTOTYPES 0 // all calls go through the table below
#include "Runtime/GfxDevice/gles/GLFunctionList.h"
#include <GLES3/gl3.h>
// After it, because it builds on it:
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

/// With the context current, before anything else is called.
void LoadGLES20EntryPoints();
void LoadGLES30EntryPoints();

/// For tests: called on each load, once the functions of the library's own version are there and before anything is
/// asked of them. Null for none.
void SetGLLoadHook(void (*hook)());
