#pragma once
#include "Runtime/Math/Matrix4x4.h"

/// The matrix stack of immediate-mode drawing. It begins with one identity matrix. The code that pushes and pops keeps
/// the depth between 1 and the capacity.
struct MatrixStack {
    static constexpr int kCapacity = 16;
    Matrix4x4f matrices[kCapacity];
    int depth = 1; // matrices[depth - 1] is the top
};
