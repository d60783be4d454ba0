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
    kGpuProgramGLES = 6, // one object for both stages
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

/// Keeps its text, so that fog can be written into it later.
class GpuProgramGL : public GpuProgram {
protected:
    std::string m_FragmentText;
};

/// Results of creating a program, besides the program itself.
struct CreateGpuProgramOutput {
    bool perFogModeParameters = false; // each fog mode has a variant of the program, with its own parameters
    std::unique_ptr<GpuProgramParameters> params;
    std::unique_ptr<VertexChannelBindings> channelBindings;
    ShaderErrors errors;
    PropertyUsage* propertyUsage = nullptr; // filled if the caller sets it

    GpuProgramParameters& CreateParams();
    VertexChannelBindings& CreateChannelBindings();
};

/// Whether the device can use a program text, which begins with the name of its dialect.
bool IsGpuProgramSourceSupported(std::string_view source);
/// Returns null if the device can't use the text. The output has an error only if its dialect is unknown.
GpuProgram* CreateGpuProgramFromSource(const std::string& source, CreateGpuProgramOutput& output);

/// Back-ends register at start-up how their programs are created. The prefixes "!!GLES" and "!!GLES3" are removed from
/// the text, but "metal_vs" and "metal_fs" stay, as they tell the stage.
using GpuProgramFactory = GpuProgram* (*)(std::string_view text, CreateGpuProgramOutput& output);
void RegisterGpuProgramKind(GfxRenderer renderer, GpuProgramFactory create);
