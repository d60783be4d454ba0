#pragma once
#include "Platform/Metal/Descriptors.h"
#include "Platform/Metal/ValueType.h"
#include <vector>

// Metal source to GLSL ES 3.00, word by word. It knows what the packer and the fixed-function generator write:
// - Structures, free functions, macros, and entry functions whose parameters are a stage_in structure, constant
//   buffers, textures, samplers and built-in inputs.
// - A structure with member functions may have one instance, made in the entry function from a list of values. Its
//   members become globals. A texture or sampler member has the name of the parameter that it is made from, and no
//   other member has that of a parameter.
// - A texture is read with the sampler of its own index, and a depth texture with sample_compare only.
// Halves are computed as floats. Expressions are not parsed: they must be valid in both languages, and the driver
// finds their mistakes.

namespace Mtl {
struct TranslatedShader {
    /// A member of a constant buffer, or one element of it.
    struct Value {
        std::string glslName;
        int buffer, offset;
        ValueType type;
    };
    struct TextureInput {
        std::string glslName;
        int index;
        TextureType type;
        bool isDepth;
    };

    std::string name; // entry function
    Stage stage = Stage::Vertex;
    std::string glsl; // draws upside down, since row 0 is OpenGL's lowest, and maps depths to -1..1
    uint32_t attributeMask = 0;
    std::vector<Value> values;
    int bufferSizes[kMaxBuffers] = {}; // bytes that are read of each buffer
    std::vector<TextureInput> textures;
};

/// One shader for each entry function. None, with the error set, for a source that isn't understood.
std::vector<TranslatedShader> TranslateToGlsl(std::string_view source, std::string& error);
} // namespace Mtl
