#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/Programs/GlslCompiler.h"
#include "Runtime/GfxDevice/gles/State/VertexAttributesGLES.h"

namespace {
struct Attribute {
    const char* name;
    int location;
    ShaderChannel channel = kShaderChannelNone; // none: no mesh has these texture coordinates
};
} // namespace

static constexpr Attribute kAttributes[] = {
    {"_glesVertex", kPositionAttribute, kShaderChannelVertex},
    {"_glesColor", kColorAttribute, kShaderChannelColor},
    {"_glesNormal", kNormalAttribute, kShaderChannelNormal},
    {"_glesMultiTexCoord0", kFirstTexCoordAttribute, kShaderChannelTexCoord0},
    {"_glesMultiTexCoord1", kFirstTexCoordAttribute + 1, kShaderChannelTexCoord1},
    {"_glesMultiTexCoord2", kFirstTexCoordAttribute + 2},
    {"_glesMultiTexCoord3", kFirstTexCoordAttribute + 3},
    {"_glesMultiTexCoord4", kFirstTexCoordAttribute + 4},
    {"_glesMultiTexCoord5", kFirstTexCoordAttribute + 5},
    {"_glesMultiTexCoord6", kFirstTexCoordAttribute + 6},
    {"_glesMultiTexCoord7", kFirstTexCoordAttribute + 7},
};

/// Tangents have no location of their own: they take one of the texture coordinates that no mesh has.
static void BindTangent(VertexChannelBindings& channels, uint32_t program) {
    for (int location = kFirstTexCoordAttribute + 2; location <= kFirstTexCoordAttribute + 6; ++location) {
        if (channels.GetSource(GetVertexInput(location)) != kShaderChannelNone) continue;
        channels.Bind(kShaderChannelTangent, GetVertexInput(location));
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
        if (attribute.channel != kShaderChannelNone)
            channels.Bind(attribute.channel, GetVertexInput(attribute.location));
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
