#pragma once
#include "Runtime/GfxDevice/Geometry/VertexChannelBindings.h"
#include "Runtime/GfxDevice/Programs/GpuProgramParameters.h"
#include "Runtime/GfxDevice/Properties/ShaderErrors.h"
#include <memory>
#include <string>

enum GpuProgramType : int {
    kGpuProgramNone = -1,
    kGpuProgramVertex = kShaderStageVertex,
    kGpuProgramFragment = kShaderStageFragment,
    kGpuProgramGLES = 6, // both in one
};

/// A program of the graphics processor.
class GpuProgram : public Labeled<MemLabel::Shader> {
public:
    virtual ~GpuProgram() = default;

    virtual void ApplyGpuProgram(const GpuProgramParameters& parameters, const uint8_t* values) = 0;
    virtual bool IsSupported() const { return !m_NotSupported; }

    GpuProgramType GetType() const { return m_Type; }
    void SetNotSupported() { m_NotSupported = true; }

protected:
    GpuProgramType m_Type = kGpuProgramNone;
    bool m_NotSupported = false;
};

/// Keeps its text, to write fog into it later.
class GpuProgramGL : public GpuProgram {
protected:
    std::string m_FragmentText;
};

/// What creating a program gives besides the program.
struct CreateGpuProgramOutput {
    bool perFogModeParameters = false; // each fog mode is a program of its own, with its own parameters
    std::unique_ptr<GpuProgramParameters> params;
    std::unique_ptr<VertexChannelBindings> channelBindings;
    ShaderErrors errors;
    PropertyUsage* propertyUsage = nullptr; // the caller's, or null

    GpuProgramParameters& CreateParams();
    VertexChannelBindings& CreateChannelBindings();
};

/// Whether the device can use a shader's text, which begins with the name of its dialect.
bool IsGpuProgramSourceSupported(std::string_view source);
/// Null when the device can't use it; the output then has an error if nobody can.
GpuProgram* CreateGpuProgramFromSource(const std::string& source, CreateGpuProgramOutput& output);

/// Each back-end says at start-up how its programs are made. Texts come without "!!GLES" or "!!GLES3", but with
/// "metal_vs" and "metal_fs", which tell the stage.
using GpuProgramFactory = GpuProgram* (*)(std::string_view text, CreateGpuProgramOutput& output);
void RegisterGpuProgramKind(GfxRenderer renderer, GpuProgramFactory create);
