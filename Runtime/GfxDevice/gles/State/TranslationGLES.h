#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"
#include "Runtime/GfxDevice/RenderStates.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"

// Translates the engine's enumerations to those of OpenGL ES.

constexpr GLenum ToGL(CompareFunction function) {
    constexpr GLenum values[] = {GL_ALWAYS,  GL_NEVER,    GL_LESS,   GL_EQUAL, GL_LEQUAL,
                                 GL_GREATER, GL_NOTEQUAL, GL_GEQUAL, GL_ALWAYS};
    return values[int(function)];
}
constexpr GLenum ToGL(StencilOp operation) {
    constexpr GLenum values[] = {GL_KEEP, GL_ZERO, GL_REPLACE, GL_INCR, GL_DECR, GL_INVERT, GL_INCR_WRAP, GL_DECR_WRAP};
    return values[int(operation)];
}
constexpr GLenum ToGL(BlendMode mode) {
    constexpr GLenum values[] = {GL_ZERO,
                                 GL_ONE,
                                 GL_DST_COLOR,
                                 GL_SRC_COLOR,
                                 GL_ONE_MINUS_DST_COLOR,
                                 GL_SRC_ALPHA,
                                 GL_ONE_MINUS_SRC_COLOR,
                                 GL_DST_ALPHA,
                                 GL_ONE_MINUS_DST_ALPHA,
                                 GL_SRC_ALPHA_SATURATE,
                                 GL_ONE_MINUS_SRC_ALPHA};
    return values[int(mode)];
}
constexpr GLenum ToGL(BlendOp operation) {
    constexpr GLenum values[] = {GL_FUNC_ADD, GL_FUNC_SUBTRACT, GL_FUNC_REVERSE_SUBTRACT, GL_MIN_EXT, GL_MAX_EXT};
    return values[int(operation)];
}

/// 0 for dimensions that can't be bound.
constexpr GLenum GetTextureTargetGLES(TextureDimension dimension) {
    switch (dimension) {
    case kTexDim2D: return GL_TEXTURE_2D;
    case kTexDim3D: return GL_TEXTURE_3D;
    case kTexDimCube: return GL_TEXTURE_CUBE_MAP;
    default: return 0;
    }
}
