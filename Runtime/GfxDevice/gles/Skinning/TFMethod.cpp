#include "Runtime/GfxDevice/gles/Skinning/TFMethod.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/State/DeviceStateGLES.h"
#include "Runtime/GfxDevice/gles/Textures/TextureUploadGLES.h"

std::unique_ptr<TFMethod> TFMethod::Create(int boneCount) {
    std::unique_ptr<TFMethod> method(new UniformTFMethod);
    if (!method->SupportsBoneCount(boneCount)) method.reset(new UniformBufferTFMethod);
    if (!method->SupportsBoneCount(boneCount)) method.reset(new TextureTFMethod);
    return method;
}

// Uniforms

bool UniformTFMethod::SupportsBoneCount(int boneCount) const {
    constexpr int kReservedVectors = 10, kVectorsPerBone = kFloatsPerBone / 4;
    return boneCount < (gGraphicsCaps.maxVertexUniformComponents / 4 - kReservedVectors) / kVectorsPerBone;
}
float* UniformTFMethod::AllocateBoneData(int floatCount) {
    m_Floats.resize(size_t(floatCount));
    return m_Floats.data();
}
void UniformTFMethod::BindBoneData(int location) {
    gl.Uniform4fv(location, GLsizei(m_Floats.size() / 4), m_Floats.data());
}

// A uniform buffer

bool UniformBufferTFMethod::SupportsBoneCount(int boneCount) const {
    return gGraphicsCaps.allowUniformBufferSkinning &&
           gGraphicsCaps.maxUniformBlockSize / int(kFloatsPerBone * sizeof(float)) >= boneCount;
}
float* UniformBufferTFMethod::AllocateBoneData(int floatCount) {
    const int size = floatCount * int(sizeof(float));
    m_Buffer = GetDataBufferPoolGLES30().AcquireBuffer(size, kDataBufferDynamicUniform);
    void* memory = gGraphicsCaps.mapStreamBuffers
                       ? m_Buffer->Map(0, size, GL_MAP_WRITE_BIT | GL_MAP_INVALIDATE_BUFFER_BIT)
                       : nullptr;
    m_IsMapped = memory;
    if (m_IsMapped) return static_cast<float*>(memory);
    m_Staging.resize(size_t(floatCount));
    return m_Staging.data();
}
void UniformBufferTFMethod::UploadBoneData() {
    if (m_IsMapped)
        m_Buffer->Unmap();
    else
        m_Buffer->Update(0, int(m_Staging.size() * sizeof(float)), m_Staging.data());
}
void UniformBufferTFMethod::BindBoneData(int) { gl.BindBufferBase(GL_UNIFORM_BUFFER, 0, m_Buffer->GetName()); }

// Textures

TextureTFMethod::TextureTFMethod() : TFMethod(kTextureTFMethod) { gl.GenTextures(kRingSize, m_Textures); }
TextureTFMethod::~TextureTFMethod() {
    if (m_Textures[0]) gl.DeleteTextures(kRingSize, m_Textures);
}

bool TextureTFMethod::SupportsBoneCount(int boneCount) const { return gGraphicsCaps.maxTextureSize >= boneCount; }

float* TextureTFMethod::AllocateBoneData(int floatCount) {
    m_Staging.resize(size_t(floatCount));
    return m_Staging.data();
}

/// Binds the current texture to unit 0, and has the device bind that unit's own texture again before it draws.
void TextureTFMethod::BindTexture() const {
    if (gDeviceStateGLES->known.activeTextureUnit != 0) gl.ActiveTexture(GL_TEXTURE0);
    gDeviceStateGLES->known.activeTextureUnit = 0;
    gDeviceStateGLES->fixedFunction.units[0].texture = ~0u;
    gl.BindTexture(GL_TEXTURE_2D, m_Textures[m_Current]);
}

void TextureTFMethod::UploadBoneData() {
    m_Current = (m_Current + 1) % kRingSize;
    BindTexture();
    const int rowCount = int(m_Staging.size()) / kFloatsPerBone;
    if (m_RowCounts[m_Current] == rowCount) {
        gl.TexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 3, rowCount, GL_RGBA, GL_FLOAT, m_Staging.data());
        return;
    }
    // The program divides by the bone count to address a row, so the height has to match it exactly.
    SetPlainSamplingGLES(GL_NEAREST);
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 0);
    gl.TexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, 3, rowCount, 0, GL_RGBA, GL_FLOAT, m_Staging.data());
    m_RowCounts[m_Current] = rowCount;
}
void TextureTFMethod::BindBoneData(int) { BindTexture(); }
