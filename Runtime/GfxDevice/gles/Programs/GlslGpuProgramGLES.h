#pragma once
#include "Runtime/Core/MemberList.h"
#include "Runtime/GfxDevice/Programs/GpuProgram.h"
#include "Runtime/GfxDevice/gles/Programs/BoundProgramGLES.h"
#include "Runtime/GfxDevice/gles/State/UniformValueCache.h"

/// A program of a shader, written in GLSL: one text with a VERTEX and a FRAGMENT block. OpenGL ES has no fog, so fog is
/// written into the text; each fog mode is a program of the driver's, made when something is first drawn with it.
/// Values that were prepared for the parameters of the output fit them all.
class GlslGpuProgramGLES : public GpuProgramGL {
public:
    /// The text comes without the name of its dialect. An empty one is supported, and draws nothing.
    GlslGpuProgramGLES(std::string_view text, CreateGpuProgramOutput& output);
    ~GlslGpuProgramGLES() override;

    void ApplyGpuProgram(const GpuProgramParameters&, const uint8_t*) override {} // draw calls use ApplyProgram

    /// Makes the program for the fog current, and sets its values and textures. constantBuffers: null on devices
    /// without.
    BoundProgramGLES ApplyProgram(const GpuProgramParameters& parameters, const uint8_t* values,
                                  const GfxFogParams& fog, ConstantBuffersGLES30* constantBuffers);

    /// Makes the program for a fog mode, unless it is there. The mode to draw with: without fog when that failed.
    FogMode PrepareFogVariant(FogMode fogMode, const GpuProgramParameters& parameters);

    static void ForgetAll(); // the context is lost, and with it all programs

private:
    struct Variant {
        uint32_t program = 0;
        UniformValueCache uniforms;
        std::unique_ptr<GpuProgramParameters> parameters; // null without fog: the output has them
        int fogColorLocation = -1, fogParamsLocation = -1;
        bool failed = false;
    };
    bool Create(std::string text, VertexChannelBindings& channels);
    bool CompileAndLinkGlslProgram(Variant& variant, const std::string& vertexText, std::string fragmentText,
                                   VertexChannelBindings* channels);
    static void FillParams(uint32_t program, GpuProgramParameters& parameters, PropertyUsage* usage);

    std::string m_VertexText;
    Variant m_Variants[kFogModeCount];
    MemberList<GlslGpuProgramGLES>::Node m_Node{this};
};

/// "!!GLES" and "!!GLES3": what OpenGL ES devices make programs from.
void RegisterGlslPrograms();
