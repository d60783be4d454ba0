#pragma once
#include "Runtime/GfxDevice/Geometry/VertexChannelBindings.h"

// Vertex attribute state. Redundant calls are skipped, so all code that sets attributes has to go through here.

// Attributes have the same locations in all programs. Eight texture coordinates come last.
constexpr int kPositionAttribute = 0, kColorAttribute = 1, kNormalAttribute = 2, kFirstTexCoordAttribute = 3;
constexpr int kVertexAttributeCount = kFirstTexCoordAttribute + 8;

/// The input of VertexChannelBindings that feeds an attribute.
constexpr int GetVertexInput(int attribute) {
    constexpr int kInputs[] = {kVertexInputPosition, kVertexInputColor, kVertexInputNormal};
    return attribute < kFirstTexCoordAttribute ? kInputs[attribute]
                                               : kVertexInputTexCoord0 + attribute - kFirstTexCoordAttribute;
}

/// Where the data of a vertex channel lies.
struct VertexSourceGLES {
    uint32_t buffer = 0;    // 0 means client memory
    uintptr_t position = 0; // offset into the buffer, or address in client memory
    int stride = 0;
    VertexFormat format = kVertexFormatFloat;
    uint8_t dimension = 0; // number of components; 0 means that the geometry lacks the channel

    bool operator==(const VertexSourceGLES&) const = default;
};

struct VertexAttributeGLES {
    uint32_t buffer = 0;
    uintptr_t position = 0;
    int stride = 0;
    uint32_t type = 0; // GL type; 0 disables the attribute
    int count = 0;
    bool isNormalized = false;

    bool operator==(const VertexAttributeGLES&) const = default;
};
void SetVertexAttributesGLES(const VertexAttributeGLES attributes[kVertexAttributeCount]);

/// Sets the attributes from the geometry's channels. Generated texture coordinates get positions or normals instead.
void SetVertexSourcesGLES(const VertexChannelBindings& channels, const VertexSourceGLES sources[kShaderChannelCount]);

void DisableAllVertexAttributesGLES(); // call it after foreign code may have set attributes
void ForgetVertexAttributesGLES();     // call it when a buffer is deleted: its name may be reused
