#include "Runtime/GfxDevice/gles/Skinning/SkinningQueue.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/Geometry/VertexChannels.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/Skinning/TransformFeedbackSkinningInfo.h"
#include "Runtime/GfxDevice/gles/State/DeviceStateGLES.h"
#include "Runtime/GfxDevice/gles/State/UniformValueCache.h"
#include <algorithm>

// Programs

constexpr GLsizei kLogSize = 512;

static GLuint CompileShader(GLenum stage, const char* text, const char* stageName) {
    GLuint shader = gl.CreateShader(stage);
    gl.ShaderSource(shader, 1, &text, nullptr);
    gl.CompileShader(shader);
    GLint isCompiled = GL_FALSE;
    gl.GetShaderiv(shader, GL_COMPILE_STATUS, &isCompiled);
    if (isCompiled) return shader;
    char log[kLogSize] = "";
    gl.GetShaderInfoLog(shader, kLogSize, nullptr, log);
    PrintToConsole("ERROR: Unable to compile Transform Feedback %s shader!\n Error log:\n%s", stageName, log);
    return shader;
}

uint32_t SkinningQueue::GetFragmentShader() {
    if (!m_FragmentShader) m_FragmentShader = CompileShader(GL_FRAGMENT_SHADER, kSkinningFragmentShader, "fragment");
    return m_FragmentShader;
}

/// Returns 0, after a message, for a program that doesn't link.
static GLuint LinkProgram(GLuint vertexShader, GLuint fragmentShader, uint32_t channelMask) {
    const GLuint program = gl.CreateProgram();
    gl.AttachShader(program, vertexShader);
    gl.AttachShader(program, fragmentShader);
    gl.DeleteShader(vertexShader); // takes effect once the program is deleted

    const char* outputs[3] = {"out_pos"};
    int outputCount = 1;
    if (channelMask & ChannelMask(kShaderChannelNormal)) outputs[outputCount++] = "out_normal";
    if (channelMask & ChannelMask(kShaderChannelTangent)) outputs[outputCount++] = "out_tangent";
    gl.TransformFeedbackVaryings(program, outputCount, outputs, GL_INTERLEAVED_ATTRIBS);

    gl.LinkProgram(program);
    GLint isLinked = GL_FALSE;
    gl.GetProgramiv(program, GL_LINK_STATUS, &isLinked);
    if (isLinked) return program;
    char log[kLogSize] = "";
    gl.GetProgramInfoLog(program, kLogSize, nullptr, log);
    PrintToConsole("ERROR: Unable to link Transform Feedback shader! Error: \n%s", log);
    gl.DeleteProgram(program);
    return 0;
}

/// Has the program read its bones from the first uniform buffer or texture unit, or returns the location of their
/// uniforms.
static int BindBones(GLuint program, TFMethodKind method) {
    if (method == kUniformBufferTFMethod) {
        gl.UniformBlockBinding(program, gl.GetUniformBlockIndex(program, "MtxBlock"), 0);
        return -1;
    }
    const GLint location = gl.GetUniformLocation(program, "bones");
    UseProgramCached(*gDeviceStateGLES, program);
    if (method == kTextureTFMethod) gl.Uniform1i(location, 0);
    return location;
}

SkinningProgram SkinningQueue::Build(const SkinningProgramKey& key) {
    const GLuint vertexShader = CompileShader(GL_VERTEX_SHADER, GenerateSkinningVertexShader(key).c_str(), "vertex");
    const GLuint program = LinkProgram(vertexShader, GetFragmentShader(), key.channelMask);
    if (!program) return {};
    return {.program = program,
            .bonesLocation = BindBones(program, key.method),
            .vertexLocation = gl.GetAttribLocation(program, "in_vertex"),
            .normalLocation = gl.GetAttribLocation(program, "in_normal"),
            .tangentLocation = gl.GetAttribLocation(program, "in_tangent"),
            .boneIndicesLocation = gl.GetAttribLocation(program, "in_boneIndices"),
            .boneWeightsLocation = gl.GetAttribLocation(program, "in_boneWeights")};
}

const SkinningProgram& SkinningQueue::GetProgram(const SkinningProgramKey& key) {
    auto found = m_Programs.find(key);
    if (found == m_Programs.end()) found = m_Programs.emplace(key, Build(key)).first;
    return found->second;
}

void SkinningQueue::DeleteSkinningPrograms() {
    for (const auto& [key, program] : m_Programs) gl.DeleteProgram(program.program);
    m_Programs.clear();
    gl.DeleteShader(m_FragmentShader);
    m_FragmentShader = 0;
}

// Meshes

void SkinningQueue::Register(TransformFeedbackSkinningInfo& info) { m_All.Add(info.m_Node); }

void SkinningQueue::Add(TransformFeedbackSkinningInfo& info) {
    if (std::find(m_Queue.begin(), m_Queue.end(), &info) == m_Queue.end()) m_Queue.push_back(&info);
}

void SkinningQueue::FlushSkinningPasses() {
    if (m_Queue.empty()) return;
    std::stable_sort(m_Queue.begin(), m_Queue.end(),
                     [](const auto* a, const auto* b) { return a->GetProgram() < b->GetProgram(); });
    gl.Enable(GL_RASTERIZER_DISCARD);
    for (TransformFeedbackSkinningInfo* info : m_Queue) info->RunPass();
    m_Queue.clear();
    gl.Disable(GL_RASTERIZER_DISCARD);
    gl.BindVertexArray(0);
    gl.BindTransformFeedback(GL_TRANSFORM_FEEDBACK, 0);
}

void SkinningQueue::ForgetAll() {
    m_Programs.clear();
    m_FragmentShader = 0;
    m_Queue.clear();
    m_All.ForEach([](TransformFeedbackSkinningInfo& info) { info.MarkLost(); });
}
