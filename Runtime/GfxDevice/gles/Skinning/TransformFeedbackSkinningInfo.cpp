#include "Runtime/GfxDevice/gles/Skinning/TransformFeedbackSkinningInfo.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/gles/Buffers/GLES3VBO.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/State/DeviceStateGLES.h"
#include "Runtime/GfxDevice/gles/State/UniformValueCache.h"
#include "Runtime/Math/Matrix4x4.h"
#include <cassert>
#include <cstring>
#include <utility>

TransformFeedbackSkinningInfo::TransformFeedbackSkinningInfo(SkinningQueue& queue) : m_Queue(queue) {
    queue.Register(*this);
}

TransformFeedbackSkinningInfo::~TransformFeedbackSkinningInfo() {
    m_Queue.Remove(*this);
    ForgetProgram();
    if (m_SourceBuffer) gl.DeleteBuffers(1, &m_SourceBuffer);
    if (m_TransformFeedback) gl.DeleteTransformFeedbacks(1, &m_TransformFeedback);
}

void TransformFeedbackSkinningInfo::MarkLost() {
    m_SourceBuffer = m_VertexArray = m_TransformFeedback = 0;
    m_SourceCapacity = 0;
    m_Program = nullptr;
    m_Destination = nullptr;
    if (m_Method) m_Method->MarkLost();
    m_Method.reset();
}

VBO* TransformFeedbackSkinningInfo::GetDestVBO() const { return m_Destination; }
void TransformFeedbackSkinningInfo::SetDestVBO(VBO* destination) {
    assert(!destination || dynamic_cast<GLES3VBO*>(destination)); // the only kind that this device creates
    m_Destination = static_cast<GLES3VBO*>(destination);
}

// Vertices

/// A weight and an index for each bone; a single bone needs no weight.
static int GetInfluenceSize(uint32_t bonesPerVertex) { return bonesPerVertex == 1 ? 1 : 2 * int(bonesPerVertex); }

int TransformFeedbackSkinningInfo::FloatsPerVertex() const {
    return m_Stride / int(sizeof(float)) + GetInfluenceSize(m_BonesPerVertex);
}

bool TransformFeedbackSkinningInfo::EnsureSourceBuffer() {
    const int64_t size = int64_t(FloatsPerVertex()) * int64_t(sizeof(float)) * m_VertexCount;
    if (m_SourceBuffer && size <= m_SourceCapacity) return false;
    if (!m_SourceBuffer) gl.GenBuffers(1, &m_SourceBuffer);
    gl.BindBuffer(GL_ARRAY_BUFFER, m_SourceBuffer);
    gl.BufferData(GL_ARRAY_BUFFER, GLsizeiptr(size), nullptr, GL_STATIC_DRAW);
    gl.BindBuffer(GL_ARRAY_BUFFER, 0);
    m_SourceCapacity = int(size);
    return true;
}

void TransformFeedbackSkinningInfo::UpdateSourceData(const void* vertices, const void* boneInfluences, bool dirty) {
    if (!EnsureSourceBuffer() && !dirty) return;
    const size_t vertexSize = GetVertexSize();
    const size_t boneSize = size_t(GetInfluenceSize(m_BonesPerVertex)) * sizeof(float);
    TempVector<uint8_t> data((vertexSize + boneSize) * m_VertexCount);
    auto* vertex = static_cast<const uint8_t*>(vertices);
    auto* bones = static_cast<const uint8_t*>(boneInfluences);
    uint8_t* out = data.data();
    for (uint32_t i = 0; i < m_VertexCount; ++i, vertex += m_Stride, bones += boneSize) {
        memcpy(out, vertex, vertexSize);
        memcpy(out + vertexSize, bones, boneSize);
        out += vertexSize + boneSize;
    }
    gl.BindBuffer(GL_ARRAY_BUFFER, m_SourceBuffer);
    gl.BufferSubData(GL_ARRAY_BUFFER, 0, GLsizeiptr(data.size()), data.data());
    gl.BindBuffer(GL_ARRAY_BUFFER, 0);
}

// Bones

void TransformFeedbackSkinningInfo::UpdateSourceBones(int boneCount, const Matrix4x4f poses[]) {
    const int rounded = (boneCount + 7) & ~7;
    if (rounded != m_BoneCount) ForgetProgram();
    m_BoneCount = rounded;
    if (!m_Method || !m_Method->SupportsBoneCount(rounded)) m_Method = TFMethod::Create(rounded);
    WriteBoneMatrices(boneCount, poses);
    PrepareProgram();
}

void TransformFeedbackSkinningInfo::WriteBoneMatrices(int boneCount, const Matrix4x4f poses[]) {
    float* out = m_Method->AllocateBoneData(m_BoneCount * kFloatsPerBone);
    for (int i = 0; i < boneCount; ++i)
        for (int row = 0; row < 3; ++row)
            for (int column = 0; column < 4; ++column) *out++ = poses[i].Get(row, column);
    m_Method->UploadBoneData();
}

void TransformFeedbackSkinningInfo::ForgetProgram() {
    if (m_VertexArray) gl.DeleteVertexArrays(1, &m_VertexArray);
    m_VertexArray = 0;
    m_Program = nullptr;
}

void TransformFeedbackSkinningInfo::PrepareProgram() {
    if (m_Program || !m_SourceBuffer) return;
    m_Program = &m_Queue.GetProgram({m_ChannelMask, int(m_BonesPerVertex), m_BoneCount, m_Method->kind});
    if (m_Program->program) DescribeVertices();
}

/// Makes a vertex array that feeds the program's inputs from the source buffer.
void TransformFeedbackSkinningInfo::DescribeVertices() {
    gl.GenVertexArrays(1, &m_VertexArray);
    gl.BindVertexArray(m_VertexArray);
    gl.BindBuffer(GL_ARRAY_BUFFER, m_SourceBuffer);
    const GLsizei stride = FloatsPerVertex() * GLsizei(sizeof(float));
    uintptr_t offset = 0;
    auto feed = [&](int location, int count, bool isInteger = false) {
        auto* position = reinterpret_cast<const void*>(offset);
        offset += size_t(count) * sizeof(float);
        if (location < 0) return; // the linker dropped an unused attribute
        gl.EnableVertexAttribArray(GLuint(location));
        if (isInteger)
            gl.VertexAttribIPointer(GLuint(location), count, GL_INT, stride, position);
        else
            gl.VertexAttribPointer(GLuint(location), count, GL_FLOAT, false, stride, position);
    };
    feed(m_Program->vertexLocation, 3);
    if (m_ChannelMask & ChannelMask(kShaderChannelNormal)) feed(m_Program->normalLocation, 3);
    if (m_ChannelMask & ChannelMask(kShaderChannelTangent)) feed(m_Program->tangentLocation, 4);
    offset = GetVertexSize();
    const int bones = int(m_BonesPerVertex);
    if (bones > 1) feed(m_Program->boneWeightsLocation, bones);
    feed(m_Program->boneIndicesLocation, bones, true);
    gl.BindVertexArray(0);
    gl.BindBuffer(GL_ARRAY_BUFFER, 0);
}

// Skinning

void TransformFeedbackSkinningInfo::SkinMesh(bool lastThisFrame) {
    m_Queue.Add(*this);
    if (lastThisFrame) m_Queue.FlushSkinningPasses();
}

void TransformFeedbackSkinningInfo::RunPass() {
    if (!m_VertexArray || !m_Destination || !m_VertexCount) return; // there is no mesh yet, or no program for it
    if (gGraphicsCaps.isMaliEmulator) gl.Flush();
    if (!m_TransformFeedback) gl.GenTransformFeedbacks(1, &m_TransformFeedback);
    gl.BindTransformFeedback(GL_TRANSFORM_FEEDBACK, m_TransformFeedback);
    gl.BindBufferBase(GL_TRANSFORM_FEEDBACK_BUFFER, 0, m_Destination->AcquireTransformFeedbackTarget());
    UseProgramCached(*gDeviceStateGLES, m_Program->program);
    m_Method->BindBoneData(m_Program->bonesLocation);
    gl.BindVertexArray(m_VertexArray);
    gl.BeginTransformFeedback(GL_POINTS);
    gl.DrawArrays(GL_POINTS, 0, GLsizei(m_VertexCount));
    gl.EndTransformFeedback();
    gl.BindBufferBase(GL_TRANSFORM_FEEDBACK_BUFFER, 0, 0); // a buffer bound here can't be drawn from
    m_Method->AfterSkinning();
}
