/*
 * Implements the parts that the OpenGL ES devices share: choosing the program of the coming draws,
 * preparing each draw call, and handling loss and handover of the context. Setters leave their
 * values in m_State, which other files reach through gDeviceStateGLES, and BeforeDrawCall passes
 * it on with constants, fog and material properties just before the library draws. InvalidateState
 * forgets what was recorded and has to run whenever the library's real state may differ from it.
 * It calls GL itself, so the functions have to be loaded and a context has to be current.
 */
#include "Runtime/GfxDevice/gles/GfxDeviceGLES.h"
#include "Platform/Gles/Context.h"
#include "Runtime/Core/Containers/AssignBytes.h"
#include "Runtime/GfxDevice/FramePresent.h"
#include "Runtime/GfxDevice/Properties/CompiledPassProgram.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/Programs/BeforeDrawCallGLES.h"
#include "Runtime/GfxDevice/gles/Programs/GlslGpuProgramGLES.h"
#include "Runtime/GfxDevice/gles/State/VertexAttributesGLES.h"
#include "Runtime/Screen/GlesContextGlue.h"
#include <cassert>

// The number selects the shader language for the generated programs: 300 for the OpenGL ES 3
// renderer, 200 for any other.
GfxDeviceGLES::GfxDeviceGLES(GfxRenderer renderer)
    : m_FixedFunctionPrograms(renderer == kGfxRendererOpenGLES30 ? 300 : 200) {
    assert(!gDeviceStateGLES); // there can be only one device at a time
    gDeviceStateGLES = &m_State;
    m_Renderer = renderer;
    m_TracksSurfaceContents = m_UsesOpenGLTextureCoords = true;
}
GfxDeviceGLES::~GfxDeviceGLES() { gDeviceStateGLES = nullptr; }

void GfxDeviceGLES::InvalidateState() {
    // Fog gets values that real settings don't have, so the next ones can't be mistaken for those
    // already in place.
    m_FogParams = {.mode = kFogUnknown, .color = {-1, -1, -1, -1}, .density = -1, .start = -1, .end = -1};
    m_State.fixedFunction = {};
    m_State.known = {};
    m_State.viewport = m_State.scissorRect = {};
    m_State.isWorldViewCurrent = false;
    m_State.gpuProgram = nullptr;
    m_State.parameters = nullptr;
    m_State.parameterValues.clear();
    m_ImmediateVertex = {};
    m_ImmediateVertices.clear();

    DisableAllVertexAttributesGLES();
    gl.FrontFace(GL_CW);
    SetDepthState(CreateDepthState({false, CompareFunction::Disabled}));

    // Both ends are included, hence the + 1 for std::fill: the same vector as first and last
    // writes exactly one.
    auto fill = [this](int first, int last, const Vector4f& value) {
        std::fill(m_BuiltinParamValues.vectors + first, m_BuiltinParamValues.vectors + last + 1, value);
    };
    // Relies on the order of the built-in vectors. It also zeroes _glesFFColor, the first of the
    // range, so the line that sets that to ones has to follow.
    fill(BuiltinVector("_glesFFColor"), BuiltinVector("_glesFogParams"), {0, 0, 0, 0});
    fill(BuiltinVector("_glesFFColor"), BuiltinVector("_glesFFColor"), {1, 1, 1, 1});
    fill(BuiltinVector("_glesFrontMaterial.emission"), BuiltinVector("_glesFrontMaterial.shininess"), {1, 1, 1, 1});
}

// Programs

void GfxDeviceGLES::SetShadersThreadable(const VertexChannelBindings*, GpuProgram* const programs[kShaderStageCount],
                                         const GpuProgramParameters* const parameters[kShaderStageCount],
                                         const uint8_t* const values[kShaderStageCount]) {
    // Only the vertex stage's entries are read; the other stages' are ignored. A program of
    // another type counts as none, and the material is then drawn with the generated programs.
    GpuProgram* program = programs[kShaderStageVertex];
    bool isGLSL = program && program->GetType() == kGpuProgramGLES;
    m_State.gpuProgram = isGLSL ? program : nullptr;
    m_State.parameters = isGLSL ? parameters[kShaderStageVertex] : nullptr;
    const uint8_t* source = values[kShaderStageVertex];
    // The values go into the state's own array, while program and parameters are only pointed to
    // and have to stay alive until they are replaced. A size of 0 empties the array.
    AssignBytes(m_State.parameterValues, source,
                isGLSL && source ? size_t(m_State.parameters->GetValueBufferSize()) : 0);
}

void GfxDeviceGLES::DestroySubProgram(CompiledPassProgram* program) {
    // The program may be the one set for the next draw, so the state lets go of it before the base
    // class destroys it.
    if (program && program->gpuProgram && program->gpuProgram == m_State.gpuProgram) {
        m_State.gpuProgram = nullptr;
        m_State.parameters = nullptr;
    }
    GfxThreadableDevice::DestroySubProgram(program);
}

// Prepares the variant for a fog mode ahead of its first draw. Modes below kFogDisabled are raised
// to it, and the parameters passed along are those of the variant without fog.
void GfxDeviceGLES::CreateShaderParameters(CompiledPassProgram* program, FogMode fogMode) {
    if (program->gpuProgram && program->gpuProgram->GetType() == kGpuProgramGLES)
        static_cast<GlslGpuProgramGLES*>(program->gpuProgram)
            ->PrepareFogVariant(std::max(fogMode, kFogDisabled), program->GetParameters(kFogDisabled));
}

// Called by each draw in DrawGLES.cpp, after the topology is stored and before the library draws.
// The argument, whether the draw is in immediate mode, makes no difference here.
void GfxDeviceGLES::BeforeDrawCall(bool) {
    BeforeDrawCallGLES({m_State,
                        m_BuiltinParamValues,
                        m_FogParams,
                        m_FixedFunctionPrograms,
                        GetConstantBuffers(),
                        {m_MaterialProperties, m_MaterialPropertyValues}});
    // Material properties apply to one draw call; without this the next draw would inherit them.
    m_MaterialProperties.clear();
    m_MaterialPropertyValues.clear();
}

// Unregistering needs the object, so it comes before the delete. Null does nothing.
void GfxDeviceGLES::DeleteVBO(VBO* buffer) {
    if (buffer) UnregisterVBO(buffer);
    delete buffer;
}

// Frames, and the context

void GfxDeviceGLES::PresentFrame() { EnginePresentFrame(); }
// Blocks until the library has completed all commands given so far.
void GfxDeviceGLES::FinishRendering() { gl.Finish(); }

// Returns false, with the state untouched, when the context can't be restored. Resources are
// recreated only if the context was reset, but the state is forgotten in either case, and last, so
// that nothing done while recreating them is still taken as known.
bool GfxDeviceGLES::HandleInvalidState() {
    bool wasReset = false;
    if (!HandleGLESContextLoss(wasReset)) return false;
    if (wasReset) RecreateResourcesAfterContextLoss();
    InvalidateState();
    return true;
}

// Takes back the context that ReleaseThreadOwnership remembered, or has the context glue make its
// own current if there is none.
void GfxDeviceGLES::AcquireThreadOwnership() {
    if (m_ReleasedContext)
        Gles::Context::SetCurrent(*m_ReleasedContext);
    else
        MakeGLESContextCurrent();
}

void GfxDeviceGLES::ReleaseThreadOwnership() {
    // Has to be read before the next line, after which this thread has no current context to
    // remember.
    m_ReleasedContext = Gles::Context::GetCurrent();
    ClearCurrentGLESContext();
}
