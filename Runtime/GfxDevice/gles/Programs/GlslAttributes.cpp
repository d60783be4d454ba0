#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/Programs/GlslCompiler.h"
#include "Runtime/GfxDevice/gles/State/VertexAttributesGLES.h"

namespace {
struct Attribute {
    const char* name;
    int location;
    const char* channel;
    int input; // VertexInput
};
} // namespace

// Meshes have no texture coordinates from the third on, so tangents take one of those locations.
static constexpr Attribute kAttributes[] = {
    {"_glesVertex", kPositionAttribute, "Vertex", kVertexInputPosition},
    {"_glesColor", kColorAttribute, "Color", kVertexInputColor},
    {"_glesNormal", kNormalAttribute, "Normal", kVertexInputNormal},
    {"_glesMultiTexCoord0", kFirstTexCoordAttribute, "TexCoord", kVertexInputTexCoord0},
    {"_glesMultiTexCoord1", kFirstTexCoordAttribute + 1, "TexCoord1", kVertexInputTexCoord0 + 1},
    {"_glesMultiTexCoord2", kFirstTexCoordAttribute + 2, "TexCoord2", kVertexInputTexCoord0 + 2},
    {"_glesMultiTexCoord3", kFirstTexCoordAttribute + 3, "TexCoord3", kVertexInputTexCoord0 + 3},
    {"_glesMultiTexCoord4", kFirstTexCoordAttribute + 4, "TexCoord4", kVertexInputTexCoord0 + 4},
    {"_glesMultiTexCoord5", kFirstTexCoordAttribute + 5, "TexCoord5", kVertexInputTexCoord0 + 5},
    {"_glesMultiTexCoord6", kFirstTexCoordAttribute + 6, "TexCoord6", kVertexInputTexCoord0 + 6},
    {"_glesMultiTexCoord7", kFirstTexCoordAttribute + 7, "TexCoord7", kVertexInputTexCoord0 + 7},
};

static void BindTangent(VertexChannelBindings& channels, uint32_t program) {
    for (int input = kVertexInputTexCoord0 + 2; input <= kVertexInputTexCoord0 + 6; ++input) {
        if (channels.GetSource(input) != kShaderChannelNone) continue;
        channels.Bind(kShaderChannelTangent, input);
        const int location = kFirstTexCoordAttribute + input - kVertexInputTexCoord0;
        gl.BindAttribLocation(program, GLuint(location), "_glesTANGENT");
        return;
    }
}

bool BindGlslAttribLocations(std::string_view vertexText, VertexChannelBindings& channels, uint32_t program) {
    for (const Attribute& attribute : kAttributes) {
        if (vertexText.find(attribute.name) == vertexText.npos) continue;
        if (attribute.location >= gGraphicsCaps.maxAttributes) {
            ReportError("Shader uses too many vertex attributes for this platform");
            return false;
        }
        gl.BindAttribLocation(program, GLuint(attribute.location), attribute.name);
        ShaderChannel channel = ShaderChannelFromName(attribute.channel);
        if (channel != kShaderChannelNone) channels.Bind(channel, attribute.input);
    }
    static constexpr std::string_view kTangent = "TANGENT"; // counts if it occurs twice: declared and used
    size_t first = vertexText.find(kTangent);
    if (first != vertexText.npos && vertexText.find(kTangent, first + 1) != vertexText.npos)
        BindTangent(channels, program);
    return true;
}

void BindAllGlslAttribLocations(uint32_t program) {
    for (const Attribute& attribute : kAttributes)
        if (attribute.location < gGraphicsCaps.maxAttributes)
            gl.BindAttribLocation(program, GLuint(attribute.location), attribute.name);
}

void CopyAttribLocations(uint32_t to, uint32_t from) {
    GLint count = 0;
    gl.GetProgramiv(from, GL_ACTIVE_ATTRIBUTES, &count);
    for (GLuint i = 0; i < GLuint(count); ++i) {
        char name[256] = "";
        GLint size;
        GLenum type;
        gl.GetActiveAttrib(from, i, sizeof name, nullptr, &size, &type, name);
        if (GLint location = gl.GetAttribLocation(from, name); location != -1)
            gl.BindAttribLocation(to, GLuint(location), name);
    }
}
