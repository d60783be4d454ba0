#include "Runtime/Core/Memory/TrackedAllocations.h"
#include "Runtime/GfxDevice/FixedFunction/FixedFunction.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/Properties/TextureStage.h"
#include "Runtime/GfxDevice/TextureIdMap.h"
#include "Runtime/GfxDevice/gles/GfxDeviceGLES.h"
#include "Runtime/GfxDevice/gles/State/TranslationGLES.h"
#include "Runtime/GfxDevice/gles/State/VertexAttributesGLES.h"
#include "Runtime/GfxDevice/gles/Textures/TextureUploadGLES.h"
#include <limits>

// Texture units, and the texture combiners of fixed-function materials.

void GfxDeviceGLES::ActivateTextureUnit(int unit) {
    if (unit == m_State.known.activeTextureUnit) return;
    gl.ActiveTexture(GLenum(GL_TEXTURE0 + unit));
    m_State.known.activeTextureUnit = unit;
}

void GfxDeviceGLES::BindTexture(int unit, TextureDimension dimension, uint32_t texture) {
    ActivateTextureUnit(unit); // even if the texture is bound: callers need the unit active
    TextureUnitState& known = m_State.fixedFunction.units[unit];
    GLenum target = GetTextureTargetGLES(dimension);
    if (!target || texture == known.texture) return;
    gl.BindTexture(target, texture);
    known.texture = texture;
    known.dimension = dimension;
    known.texGen = std::max<int>(known.texGen, kTexGenNone);
    m_State.fixedFunction.RefreshTexGenMasks(unit);
}

void GfxDeviceGLES::SetTextureParams(TextureID texture, TextureDimension dimension, TextureFilterMode filter,
                                     TextureWrapMode wrap, int anisoLevel, bool hasMipMaps, int) {
    if (!FindNativeTexture(texture)) {
        GLuint name = 0;
        gl.GenTextures(1, &name);
        SetNativeTexture(texture, name);
    }
    SetTexture(kShaderStageFragment, 0, 0, texture, dimension, std::numeric_limits<float>::infinity());
    GLenum target = GetTextureTargetGLES(dimension);
    if (gGraphicsCaps.hasAnisoFilter)
        gl.TexParameteri(target, GL_TEXTURE_MAX_ANISOTROPY_EXT, std::min(gGraphicsCaps.maxAnisoLevel, anisoLevel));
    GLint wrapGL = wrap == kTexWrapRepeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    gl.TexParameteri(target, GL_TEXTURE_WRAP_S, wrapGL);
    gl.TexParameteri(target, GL_TEXTURE_WRAP_T, wrapGL);
    if (dimension == kTexDim3D) gl.TexParameteri(target, GL_TEXTURE_WRAP_R, wrapGL);

    static constexpr GLint mipFilters[] = {GL_NEAREST_MIPMAP_NEAREST, GL_LINEAR_MIPMAP_NEAREST,
                                           GL_LINEAR_MIPMAP_LINEAR};
    GLint magnify = filter == kTexFilterPoint ? GL_NEAREST : GL_LINEAR;
    gl.TexParameteri(target, GL_TEXTURE_MAG_FILTER, magnify);
    gl.TexParameteri(target, GL_TEXTURE_MIN_FILTER, hasMipMaps ? mipFilters[filter] : magnify);
}

void GfxDeviceGLES::FinishBeforeTextureUpdate(TextureID texture) {
    if (!gGraphicsCaps.finishBeforeTextureUpdate || m_HasFinishedThisFrame || !FindNativeTexture(texture)) return;
    gl.Finish();
    m_HasFinishedThisFrame = true;
}

void GfxDeviceGLES::UploadTexture2D(TextureID texture, TextureDimension dimension, const uint8_t* data, int, int width,
                                    int height, TextureFormat format, int mipCount, uint32_t, int skipMipLevels, int,
                                    int colorSpace) {
    FinishBeforeTextureUpdate(texture);
    UploadTexture2DGLES(texture, dimension, data, width, height, format, mipCount, skipMipLevels, colorSpace);
}
void GfxDeviceGLES::UploadTextureSubData2D(TextureID texture, const uint8_t* data, int, int mipLevel, int x, int y,
                                           int width, int height, TextureFormat format, int colorSpace) {
    FinishBeforeTextureUpdate(texture);
    UploadTextureSubData2DGLES(texture, data, mipLevel, x, y, width, height, format, colorSpace);
}
void GfxDeviceGLES::UploadTextureCube(TextureID texture, const uint8_t* data, int, int faceDataSize, int size,
                                      TextureFormat format, int mipCount, uint32_t, int colorSpace) {
    FinishBeforeTextureUpdate(texture);
    UploadTextureCubeGLES(texture, data, faceDataSize, size, format, mipCount, colorSpace);
}
void GfxDeviceGLES::DeleteTexture(TextureID texture) {
    GLuint name = GLuint(FindNativeTexture(texture));
    if (!name) return;
    UnregisterTrackedAllocation(size_t(texture), __FILE__, __LINE__);
    gl.DeleteTextures(1, &name);
    for (TextureUnitState& unit : m_State.fixedFunction.units)
        if (unit.texture == name) unit.texture = ~0u; // the name may be reused
    EraseNativeTexture(texture);
}

void* GfxDeviceGLES::GetNativeTexturePointer(TextureID texture) {
    return reinterpret_cast<void*>(FindNativeTexture(texture));
}

// Coordinates

void GfxDeviceGLES::SetTextureTransform(int unit, TextureDimension dimension, TexGenMode texGen, bool identity,
                                        const Matrix4x4f& matrix) {
    m_State.fixedFunction.SetTextureTransform(unit, dimension, texGen, identity, matrix);
}

bool GfxDeviceGLES::IsPositionRequiredForTexGen(int unit) {
    const FixedFunctionInputs& inputs = m_State.fixedFunction;
    return !m_State.gpuProgram && unit < inputs.stageCount && inputs.units[unit].needsPosition;
}
bool GfxDeviceGLES::IsNormalRequiredForTexGen(int unit) {
    const FixedFunctionInputs& inputs = m_State.fixedFunction;
    return !m_State.gpuProgram && unit < inputs.stageCount && inputs.units[unit].needsNormal;
}
bool GfxDeviceGLES::IsPositionRequiredForAnyTexGen() {
    return !m_State.gpuProgram && m_State.fixedFunction.positionMask;
}
bool GfxDeviceGLES::IsNormalRequiredForAnyTexGen() { return !m_State.gpuProgram && m_State.fixedFunction.normalMask; }

// Combiners

TextureCombinersHandle GfxDeviceGLES::CreateTextureCombiners(int count, const ShadeWork::TextureStage stages[],
                                                             const ShadeWork::PropertySheet*, bool, bool) {
    if (kFirstTexCoordAttribute + count >= gGraphicsCaps.maxAttributes) return nullptr; // each stage takes an attribute
    return new TextureCombiners(count, stages);
}
void GfxDeviceGLES::DeleteTextureCombiners(TextureCombinersHandle& combiners) {
    delete combiners;
    combiners = nullptr;
}

static int GetUsableStageCount(const TextureCombiners& combiners) {
    return std::min({combiners.count, gGraphicsCaps.maxTexCoords, kMaxTextureUnits});
}

void GfxDeviceGLES::SetTextureCombiners(TextureCombinersHandle combiners, const ShadeWork::PropertySheet* sheet) {
    if (combiners) SetCombinersFromSheet(*this, *combiners, GetUsableStageCount(*combiners), *sheet);
}

void GfxDeviceGLES::SetTextureCombinersThreadable(TextureCombinersHandle combiners,
                                                  const TextureStageBinding bindings[], const Vector4f colors[]) {
    if (!combiners) return;
    FixedFunctionInputs& inputs = m_State.fixedFunction;
    int count = GetUsableStageCount(*combiners);
    for (int i = 0; i < count; ++i) {
        SetFixedFunctionTextureStage(i, i, bindings[i]);
        inputs.units[i].constantColor = colors[i];
        inputs.units[i].colorCombiner = combiners->stages[i].colorCombiner;
        inputs.units[i].alphaCombiner = combiners->stages[i].alphaCombiner;
    }
    inputs.stageCount = count;
    uint32_t used = count < 32 ? (1u << count) - 1 : ~0u;
    inputs.positionMask &= used;
    inputs.normalMask &= used;
    m_State.gpuProgram = nullptr;
    m_State.parameters = nullptr;
    ActivateTextureUnit(0);
}
