#pragma once
#include "Runtime/GfxDevice/Properties/FastPropertyName.h"
#include "Runtime/Math/Vector4.h"

// A value in a shader's render state: a literal, or the name of the property to read it from.

struct FloatPropertyRef {
    float value = 0;
    FastPropertyName name;
};
struct VectorPropertyRef {
    FloatPropertyRef x, y, z, w;
    FastPropertyName name; // if valid, a vector property that replaces the four components
};
