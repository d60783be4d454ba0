#pragma once
#include "Runtime/Core/Memory.h"

/// One image that the worker made: all mip levels, in the upload format of its texture.
struct SubstanceOutputImage {
    Vector<uint8_t, MemLabel::Substance> pixels;
    uint16_t width = 0, height = 0;
    uint8_t mipCount = 0; // 0 means all levels down to 1x1
};
