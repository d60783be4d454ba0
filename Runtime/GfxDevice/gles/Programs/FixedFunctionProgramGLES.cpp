#include "Runtime/GfxDevice/gles/Programs/FixedFunctionProgramGLES.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/gles/Buffers/ConstantBuffersGLES30.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/Programs/FixedFunctionText.h"
#include "Runtime/GfxDevice/gles/Programs/GlslCompiler.h"
#include "Runtime/GfxDevice/gles/Programs/GlslUniforms.h"
#include "Runtime/GfxDevice/gles/State/DeviceStateGLES.h"

FixedFunctionProgramGLES::FixedFunctionProgramGLES(uint32_t vertexShader, uint32_t fragmentShader)
    : m_Program(gl.CreateProgram()) {
    BindAllGlslAttribLocations(m_Program);
    if (!LinkGlslProgram(m_Program, vertexShader, fragmentShader)) {
        gl.DeleteProgram(m_Program);
        m_Program = 0;
        return;
    }
    UseProgramCached(*gDeviceStateGLES, m_Program);
    DiscoverGlslUniforms(m_Program, m_Parameters, nullptr, false);
    m_Parameters.MakeReady();
    for (int i = 0; i < kMaxFixedFunctionStages; ++i) {
        std::string name = "u_sampler" + std::to_string(i);
        if (GLint location = gl.GetUniformLocation(m_Program, name.c_str()); location != -1) gl.Uniform1i(location, i);
    }
    for (const auto& block : m_Parameters.constantBuffers)
        GetExecutingGfxDevice().SetConstantBufferInfo(block.name, block.size);
    m_Uniforms.Create(m_Parameters);
}

FixedFunctionProgramGLES::~FixedFunctionProgramGLES() {
    if (m_Program) gl.DeleteProgram(m_Program);
}

BoundProgramGLES FixedFunctionProgramGLES::Apply(const BuiltinShaderParamValues& values,
                                                 ConstantBuffersGLES30* constantBuffers) {
    UseProgramCached(*gDeviceStateGLES, m_Program);
    if (constantBuffers) constantBuffers->ResetBindings();
    BoundProgramGLES bound{&m_Parameters, &m_Uniforms, constantBuffers};
    ApplyGlslUniforms(bound, values);
    return bound;
}

FixedFunctionProgramGLES& FixedFunctionProgramsGLES::Get(const FixedFunctionState& state) {
    std::unique_ptr<FixedFunctionProgramGLES>& program = m_Programs[state];
    if (program) return *program;
    uint32_t &vertexShader = m_VertexShaders[state], &fragmentShader = m_FragmentShaders[state];
    if (!vertexShader) {
        vertexShader = gl.CreateShader(GL_VERTEX_SHADER);
        CompileGlslShader(vertexShader, kGlslVertexShader, GenerateFixedFunctionVertexShader(state, m_GlslVersion));
    }
    if (!fragmentShader) {
        fragmentShader = gl.CreateShader(GL_FRAGMENT_SHADER);
        CompileGlslShader(fragmentShader, kGlslFragmentShader,
                          GenerateFixedFunctionFragmentShader(state, m_GlslVersion));
    }
    program = std::make_unique<FixedFunctionProgramGLES>(vertexShader, fragmentShader);
    return *program;
}

void FixedFunctionProgramsGLES::Clear() {
    for (auto& [state, shader] : m_VertexShaders) gl.DeleteShader(shader);
    for (auto& [state, shader] : m_FragmentShaders) gl.DeleteShader(shader);
    m_Programs.clear();
    m_VertexShaders.clear();
    m_FragmentShaders.clear();
}

void FixedFunctionProgramsGLES::ForgetAll() {
    for (auto& [state, program] : m_Programs) program->Forget();
    m_Programs.clear();
    m_VertexShaders.clear();
    m_FragmentShaders.clear();
}
