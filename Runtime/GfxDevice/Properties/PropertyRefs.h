#pragma once
#include "Runtime/GfxDevice/Properties/FastPropertyName.h"
#include "Runtime/Math/Vector4.h"

// What a shader's render state can be given: a number, or the name of a property to take it from.

struct FloatPropertyRef {
    float value = 0;
    FastPropertyName name;
};
struct VectorPropertyRef {
    FloatPropertyRef x, y, z, w;
    FastPropertyName name; // in place of the four
};
