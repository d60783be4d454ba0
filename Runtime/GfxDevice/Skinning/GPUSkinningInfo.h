#pragma once
#include "Runtime/Core/Memory.h"
#include <cstdint>

struct Matrix4x4f;
class VBO;

/// A mesh that the GPU skins into a destination buffer. Created by GfxDevice::CreateGPUSkinningInfo.
class GPUSkinningInfo : public Labeled<MemLabel::Skinning> {
public:
    virtual ~GPUSkinningInfo() = default;

    virtual uint32_t GetVertexCount() const = 0;
    virtual uint32_t GetChannelMask() const = 0;
    virtual int GetStride() const = 0;
    virtual VBO* GetDestVBO() const = 0;
    virtual uint32_t GetBonesPerVertex() const = 0;

    virtual void SetVertexCount(uint32_t count) = 0;
    virtual void SetChannelMask(uint32_t channelMask) = 0;
    virtual void SetStride(int stride) = 0;
    virtual void SetDestVBO(VBO* destination) = 0;
    virtual void SetBonesPerVertex(uint32_t bones) = 0; // 1, 2 or 4

    virtual void UpdateSourceData(const void* vertices, const void* boneInfluences, bool dirty) = 0;
    virtual void UpdateSourceBones(int boneCount, const Matrix4x4f poses[]) = 0;
    virtual void SkinMesh(bool lastThisFrame) = 0;
};
