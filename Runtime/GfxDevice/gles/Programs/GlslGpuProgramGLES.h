#pragma once
#include "Runtime/Core/MemberList.h"
#include "Runtime/GfxDevice/Programs/GpuProgram.h"
#include "Runtime/GfxDevice/gles/Programs/BoundProgramGLES.h"
#include "Runtime/GfxDevice/gles/State/UniformValueCache.h"

/// A shader's program in GLSL: one text with a VERTEX and a FRAGMENT block. OpenGL ES has no fog, so fog is patched
/// into the text: each fog mode is a GL program of its own, linked on first use. All of them take values that were
/// prepared for the output's parameters.
class GlslGpuProgramGLES : public GpuProgramGL {
public:
    /// The text comes without the name of its dialect ("!!GLES"). An empty text is valid, and draws nothing.
    GlslGpuProgramGLES(std::string_view text, CreateGpuProgramOutput& output);
    ~GlslGpuProgramGLES() override;

    void ApplyGpuProgram(const GpuProgramParameters&, const uint8_t*) override {} // draw calls use ApplyProgram

    /// Makes the program for the fog mode current, and sets its uniforms and textures. constantBuffers is null on
    /// OpenGL ES 2.
    BoundProgramGLES ApplyProgram(const GpuProgramParameters& parameters, const uint8_t* values,
                                  const GfxFogParams& fog, ConstantBuffersGLES30* constantBuffers);

    /// Links the program for a fog mode unless that is done. Returns the mode to draw with: kFogDisabled if it failed.
    FogMode PrepareFogVariant(FogMode fogMode, const GpuProgramParameters& parameters);

    static void ForgetAll(); // after a context loss: drops the names without deleting them

private:
    struct Variant {
        uint32_t program = 0;
        UniformValueCache uniforms;
        std::unique_ptr<GpuProgramParameters> parameters; // null for kFogDisabled, as the output has them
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

/// Has the OpenGL ES devices create programs from "!!GLES" and "!!GLES3" texts.
void RegisterGlslPrograms();
