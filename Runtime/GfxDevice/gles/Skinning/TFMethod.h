#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/gles/Buffers/DataBufferGLES30.h"
#include "Runtime/GfxDevice/gles/Skinning/SkinningText.h"
#include <algorithm>
#include <memory>

/// Brings the matrices of a mesh's bones to the graphics processor, twelve floats each.
class TFMethod : public Labeled<MemLabel::Skinning> {
public:
    static std::unique_ptr<TFMethod> Create(int boneCount); // the fastest that can take so many
    virtual ~TFMethod() = default;

    // For new poses: memory to write them to, then UploadBoneData.
    virtual float* AllocateBoneData(int floatCount) = 0;
    virtual void UploadBoneData() {}
    virtual void BindBoneData(int location) = 0; // for the next draw call, with the program current
    virtual void AfterSkinning() {}
    virtual bool SupportsBoneCount(int boneCount) const = 0;
    virtual void MarkLost() {} // with the context: nothing is left to delete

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
    Floats m_Staging; // where buffers can't be mapped well
    bool m_IsMapped = false;
};

/// A row of the texture is a bone. There are three textures, since the last ones may still be read.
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
