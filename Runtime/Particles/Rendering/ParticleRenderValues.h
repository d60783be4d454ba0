#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Math/Color.h"

/// The particles' colours, sizes and texture sheet frames for one draw, after the modules have changed them.
struct ParticleRenderValues {
    template <class T> using Array = Vector<T, MemLabel::Renderer>;

    Array<ColorRGBA32> colors;
    Array<float> sizes;
    Array<float> frames; // frame values as in UVModule; empty unless a drawn system has a texture sheet

    void Clear() { // keeps the memory
        colors.clear();
        sizes.clear();
        frames.clear();
    }
};
