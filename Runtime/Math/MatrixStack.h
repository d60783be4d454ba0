#pragma once
#include "Runtime/Math/Matrix4x4.h"

/// For immediate-mode drawing. It begins with the identity alone; whoever pushes and pops keeps the depth from 1 to the
/// capacity.
struct MatrixStack {
    static constexpr int kCapacity = 16;
    Matrix4x4f matrices[kCapacity];
    int depth = 1; // the top is matrices[depth - 1]
};
