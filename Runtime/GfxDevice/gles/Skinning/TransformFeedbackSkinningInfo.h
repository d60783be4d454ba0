#pragma once
#include "Runtime/GfxDevice/Skinning/GPUSkinningInfo.h"
#include "Runtime/GfxDevice/gles/Skinning/SkinningQueue.h"
#include "Runtime/GfxDevice/gles/Skinning/TFMethod.h"

class GLES3VBO;

/// Skins a mesh on the GPU with transform feedback, straight into the vertex buffer that is drawn afterwards.
class TransformFeedbackSkinningInfo final : public GPUSkinningInfo {
public:
    explicit TransformFeedbackSkinningInfo(SkinningQueue& queue);
    ~TransformFeedbackSkinningInfo() override;

    uint32_t GetVertexCount() const override { return m_VertexCount; }
    uint32_t GetChannelMask() const override { return m_ChannelMask; }
    int GetStride() const override { return m_Stride; }
    VBO* GetDestVBO() const override;
    uint32_t GetBonesPerVertex() const override { return m_BonesPerVertex; }

    void SetVertexCount(uint32_t count) override { m_VertexCount = count; }
    void SetChannelMask(uint32_t channelMask) override { SetLayout(m_ChannelMask, channelMask); }
    void SetStride(int stride) override { SetLayout(m_Stride, stride); }
    void SetDestVBO(VBO* destination) override;
    void SetBonesPerVertex(uint32_t bones) override { SetLayout(m_BonesPerVertex, bones); }

    void UpdateSourceData(const void* vertices, const void* boneInfluences, bool dirty) override;
    void UpdateSourceBones(int boneCount, const Matrix4x4f poses[]) override;
    void SkinMesh(bool lastThisFrame) override;

    const SkinningProgram* GetProgram() const { return m_Program; }
    void RunPass();
    /// After a context loss. GetDestVBO then returns null, which makes the mesh's owner send all data again.
    void MarkLost();

private:
    friend SkinningQueue;

    size_t GetVertexSize() const {
        return size_t(m_Stride) / sizeof(float) * sizeof(float);
    }                            // in bytes, without bone influences
    int FloatsPerVertex() const; // bone influences included
    bool EnsureSourceBuffer();   // returns true if it is new and has to be filled
    void WriteBoneMatrices(int boneCount, const Matrix4x4f poses[]);
    void PrepareProgram();
    void DescribeVertices();
    void ForgetProgram();
    template <class T> void SetLayout(T& member, T value) {
        if (member != value) ForgetProgram();
        member = value;
    }

    SkinningQueue& m_Queue;
    MemberList<TransformFeedbackSkinningInfo>::Node m_Node{this};

    uint32_t m_VertexCount = 0, m_ChannelMask = 0;
    int m_Stride = 0; // bytes per source vertex, without its bone influences
    GLES3VBO* m_Destination = nullptr;
    uint32_t m_BonesPerVertex = 4;

    uint32_t m_SourceBuffer = 0;
    int m_SourceCapacity = 0; // in bytes
    std::unique_ptr<TFMethod> m_Method;
    int m_BoneCount = 0; // rounded up to a multiple of 8, so that meshes share programs
    uint32_t m_VertexArray = 0, m_TransformFeedback = 0;
    const SkinningProgram* m_Program = nullptr; // null until PrepareProgram has found it
};
