#pragma once
#include "Runtime/Camera/Scene/TransformInfo.h"

class BaseRenderer;

/// A renderer that passed culling, with a copy of its transform so that the render loops read contiguous records.
struct VisibleNode : TransformInfo {
    BaseRenderer* renderer = nullptr;
    float lodFade = 0; // stays 0: while a LOD group changes levels, both are drawn in full
};
