#pragma once
#include "Runtime/Math/Vector3.h"

struct Sphere {
    Vector3f center;
    float radius = 0;
};
