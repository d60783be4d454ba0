#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Math/Color.h"

/// What the modules make of each particle for one draw.
struct ParticleRenderValues {
    template <class T> using Array = Vector<T, MemLabel::Renderer>;

    Array<ColorRGBA32> colors;
    Array<float> sizes;
    Array<float> frames; // places in the texture sheet; none unless a drawn system has one

    void Clear() { // the memory stays
        colors.clear();
        sizes.clear();
        frames.clear();
    }
};
