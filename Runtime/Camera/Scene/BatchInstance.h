#pragma once
#include "Runtime/Math/Matrix4x4.h"

class Renderer;

/// One of the draws that Renderer::RenderMultiple may merge.
struct BatchInstance {
    Matrix4x4f worldMatrix;
    Renderer* renderer;
    int subsetIndex;
    int transformType; // TransformType
};
