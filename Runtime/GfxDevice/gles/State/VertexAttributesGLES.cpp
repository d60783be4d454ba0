#include "Runtime/GfxDevice/gles/State/VertexAttributesGLES.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/gles/DrawGLES.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"

static uint32_t s_Enabled; // one bit for each attribute
static VertexAttributeGLES s_Known[kVertexAttributeCount];

/// The sources of the current attributes. Repeated draws of one mesh and pass needn't derive them again.
static struct {
    bool isValid = false, hasColor = false;
    VertexChannelBindings channels;
    VertexSourceGLES sources[kShaderChannelCount];
} s_Last;

void SetVertexAttributesGLES(const VertexAttributeGLES attributes[kVertexAttributeCount]) {
    s_Last.isValid = false;
    uint32_t boundBuffer = ~0u;
    for (int i = 0; i < std::min(kVertexAttributeCount, gGraphicsCaps.maxAttributes); ++i) {
        const VertexAttributeGLES& attribute = attributes[i];
        bool isEnabled = s_Enabled >> i & 1;
        if (isEnabled != (attribute.type != 0)) {
            (isEnabled ? gl.DisableVertexAttribArray : gl.EnableVertexAttribArray)(GLuint(i));
            s_Enabled ^= 1u << i;
        }
        if (!attribute.type || attribute == s_Known[i]) continue;
        if (attribute.buffer != boundBuffer) gl.BindBuffer(GL_ARRAY_BUFFER, attribute.buffer);
        boundBuffer = attribute.buffer;
        gl.VertexAttribPointer(GLuint(i), attribute.count, attribute.type, attribute.isNormalized, attribute.stride,
                               reinterpret_cast<const void*>(attribute.position));
        s_Known[i] = attribute;
    }
}

void ForgetVertexAttributesGLES() {
    std::fill(std::begin(s_Known), std::end(s_Known), VertexAttributeGLES());
    s_Last.isValid = false;
}

void DisableAllVertexAttributesGLES() {
    for (int i = 0; i < gGraphicsCaps.maxAttributes; ++i) gl.DisableVertexAttribArray(GLuint(i));
    gl.VertexAttrib4f(kNormalAttribute, 1, 1, 1, 1); // for meshes without normals: 0 can't be normalized
    s_Enabled = 0;
    ForgetVertexAttributesGLES();
}

static uint32_t GetType(VertexFormat format) {
    switch (format) {
    case kVertexFormatFloat: return GL_FLOAT;
    case kVertexFormatHalf: return gGraphicsCaps.halfFloatType;
    case kVertexFormatColor: return GL_UNSIGNED_BYTE;
    case kVertexFormatByte: return GL_BYTE;
    }
    ReportError("Vertex channel has invalid type for GLES");
    return 0;
}

static VertexAttributeGLES Feed(int attribute, const VertexSourceGLES& source) {
    if (!source.dimension) return {};
    bool isByte = source.format == kVertexFormatColor || source.format == kVertexFormatByte;
    return {source.buffer,
            source.position,
            source.stride,
            GetType(source.format),
            source.format == kVertexFormatColor ? 4 : source.dimension,
            attribute != kPositionAttribute && isByte};
}

/// Programs that generate texture coordinates get positions or normals in their place.
static void FeedTexGen(GfxDevice& device, const VertexSourceGLES sources[kShaderChannelCount],
                       VertexAttributeGLES attributes[kVertexAttributeCount]) {
    for (int i = kFirstTexCoordAttribute; i < kVertexAttributeCount; ++i) {
        const int unit = i - kFirstTexCoordAttribute;
        if (device.IsPositionRequiredForTexGen(unit) && sources[kShaderChannelVertex].dimension)
            attributes[i] = Feed(i, sources[kShaderChannelVertex]);
        if (device.IsNormalRequiredForTexGen(unit) && sources[kShaderChannelNormal].dimension)
            attributes[i] = Feed(i, sources[kShaderChannelNormal]);
    }
}

void SetVertexSourcesGLES(const VertexChannelBindings& channels, const VertexSourceGLES sources[kShaderChannelCount]) {
    GfxDevice& device = GetExecutingGfxDevice();
    const bool hasTexGen = device.IsPositionRequiredForAnyTexGen() || device.IsNormalRequiredForAnyTexGen();
    if (s_Last.isValid && !hasTexGen && s_Last.channels == channels &&
        std::equal(sources, sources + kShaderChannelCount, s_Last.sources))
        return SetVertexColorPresent(s_Last.hasColor);

    VertexAttributeGLES attributes[kVertexAttributeCount];
    for (int i = 0; i < kVertexAttributeCount; ++i)
        if (ShaderChannel source = channels.GetSource(GetVertexInput(i)); source != kShaderChannelNone)
            attributes[i] = Feed(i, sources[source]);
    s_Last.hasColor = attributes[kColorAttribute].type && channels.GetSource(kVertexInputColor) == kShaderChannelColor;
    SetVertexColorPresent(s_Last.hasColor);

    if (hasTexGen) FeedTexGen(device, sources, attributes);
    SetVertexAttributesGLES(attributes);
    s_Last.isValid = !hasTexGen;
    s_Last.channels = channels;
    std::copy_n(sources, kShaderChannelCount, s_Last.sources);
}
