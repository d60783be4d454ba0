#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/gles/Buffers/DataBufferPoolGLES30.h"
#include "Runtime/GfxDevice/gles/Skinning/SkinningText.h"
#include <algorithm>
#include <memory>

constexpr int kFloatsPerBone = 12; // the upper three rows of its matrix

/// Uploads a mesh's bone matrices for skinning with transform feedback.
class TFMethod : public Labeled<MemLabel::Skinning> {
public:
    static std::unique_ptr<TFMethod> Create(int boneCount); // the fastest method for so many bones
    virtual ~TFMethod() = default;

    // For new poses, write to the memory that AllocateBoneData returns, then call UploadBoneData.
    virtual float* AllocateBoneData(int floatCount) = 0;
    virtual void UploadBoneData() {}
    virtual void BindBoneData(int location) = 0; // for the next draw call; the program has to be current
    virtual void AfterSkinning() {}
    virtual bool SupportsBoneCount(int boneCount) const = 0;
    virtual void MarkLost() {} // after a context loss: drops the names without deleting them

    const TFMethodKind kind;

protected:
    using Floats = Vector<float, MemLabel::Skinning>;
    explicit TFMethod(TFMethodKind method) : kind(method) {}
};

class UniformTFMethod : public TFMethod {
public:
    UniformTFMethod() : TFMethod(kUniformTFMethod) {}
    float* AllocateBoneData(int floatCount) override;
    void BindBoneData(int location) override;
    bool SupportsBoneCount(int boneCount) const override;

private:
    Floats m_Floats;
};

class UniformBufferTFMethod : public TFMethod {
public:
    UniformBufferTFMethod() : TFMethod(kUniformBufferTFMethod) {}
    float* AllocateBoneData(int floatCount) override;
    void UploadBoneData() override;
    void BindBoneData(int location) override;
    void AfterSkinning() override { m_Buffer->RecordUse(); }
    bool SupportsBoneCount(int boneCount) const override;

private:
    PooledBufferGLES30 m_Buffer;
    Floats m_Staging; // for devices that map buffers slowly
    bool m_IsMapped = false;
};

/// Each row of a texture holds a bone's matrix. Three textures take turns, since the GPU may still read the last ones.
class TextureTFMethod : public TFMethod {
public:
    TextureTFMethod();
    ~TextureTFMethod() override;
    float* AllocateBoneData(int floatCount) override;
    void UploadBoneData() override;
    void BindBoneData(int location) override;
    bool SupportsBoneCount(int boneCount) const override;
    void MarkLost() override { std::fill_n(m_Textures, kRingSize, 0); }

private:
    static constexpr int kRingSize = 3;
    void BindTexture() const;

    uint32_t m_Textures[kRingSize] = {};
    int m_RowCounts[kRingSize] = {};
    int m_Current = 0;
    Floats m_Staging;
};
