#pragma once
#include "Runtime/GfxDevice/Geometry/VertexChannelBindings.h"

// Where programs find their vertices. Attributes have fixed places: position, colour, normal, and then eight texture
// coordinates. What the library knows already isn't told again, so everything that sets attributes goes through here.

constexpr int kVertexAttributeCount = 11;
constexpr int kFirstTexCoordAttribute = 3;

/// A channel of the geometry that is to be drawn.
struct VertexSourceGLES {
    uint32_t buffer = 0;    // 0: client memory
    uintptr_t position = 0; // in the buffer, or in memory
    int stride = 0;
    VertexFormat format = kVertexFormatFloat;
    uint8_t dimension = 0; // components; 0 when there is no such channel

    bool operator==(const VertexSourceGLES&) const = default;
};

struct VertexAttributeGLES {
    uint32_t buffer = 0;
    uintptr_t position = 0;
    int stride = 0;
    uint32_t type = 0; // the library's; 0 when nothing feeds this attribute
    int count = 0;
    bool isNormalized = false;

    bool operator==(const VertexAttributeGLES&) const = default;
};
void SetVertexAttributesGLES(const VertexAttributeGLES attributes[kVertexAttributeCount]);

/// Feeds the inputs of the program from the channels that are there, and generated texture coordinates from positions
/// and normals.
void SetVertexSourcesGLES(const VertexChannelBindings& channels, const VertexSourceGLES sources[kShaderChannelCount]);

void DisableAllVertexAttributesGLES(); // after others had set some
void ForgetVertexAttributesGLES();     // a buffer was deleted: its name may come back
