#pragma once
#include "Runtime/GfxDevice/GfxThreadableDevice.h"
#include "Runtime/GfxDevice/gles/Buffers/ImmediateVertexGLES.h"
#include "Runtime/GfxDevice/gles/Buffers/QuadIndicesGLES.h"
#include "Runtime/GfxDevice/gles/Programs/FixedFunctionProgramGLES.h"
#include "Runtime/GfxDevice/gles/State/DeviceStateGLES.h"
#include "Runtime/GfxDevice/gles/Targets/ShellSurfacesGLES.h"
#include <optional>

namespace Gles {
class Context;
}

/// The common part of the OpenGL ES 2 and 3 devices: cached render state, fixed-function materials, texture units and
/// immediate mode. Render targets and vertex buffers are left to the derived devices. The device's context has to be
/// current on the calling thread (AcquireThreadOwnership).
class GfxDeviceGLES : public GfxThreadableDevice, public ShellSurfacesGLES {
public:
    ~GfxDeviceGLES() override;

    void InvalidateState() override;
    void BeforePluginEvent() override {}

    void Clear(uint32_t clearFlags, const ColorRGBAf& color, float depth, int stencil) override;
    void SetInvertProjectionMatrix(bool) override {} // textures and the screen have the same origin

    const DeviceBlendState* CreateBlendState(const GfxBlendState& state) override { return m_BlendStates.Get(state); }
    const DeviceDepthState* CreateDepthState(const GfxDepthState& state) override { return m_DepthStates.Get(state); }
    const DeviceStencilState* CreateStencilState(const GfxStencilState& state) override {
        return m_StencilStates.Get(state);
    }
    const DeviceRasterState* CreateRasterState(const GfxRasterState& state) override {
        return m_RasterStates.Get(state);
    }
    void SetBlendState(const DeviceBlendState* state, float alphaRef) override;
    void SetRasterState(const DeviceRasterState* state) override;
    void SetDepthState(const DeviceDepthState* state) override;
    void SetStencilState(const DeviceStencilState* state, int stencilRef) override;
    void SetSRGBWrite(bool) override {}
    bool GetSRGBWrite() override { return false; }
    void SetUserBackfaceMode(bool flipped) override;
    void SetWireframe(bool) override {}
    bool GetWireframe() override { return false; }
    RectInt GetViewport() override { return m_State.viewport; }
    void DisableScissor() override;
    bool IsScissorEnabled() override { return m_State.known.scissor == 1; }
    RectInt GetScissorRect() override { return m_State.scissorRect; }

    void SetWorldMatrix(const Matrix4x4f& matrix) override;
    void SetViewMatrix(const Matrix4x4f& matrix) override;
    void SetProjectionMatrix(const Matrix4x4f& matrix) override;
    void GetWorldViewMatrix(Matrix4x4f& out) override;
    const Matrix4x4f& GetWorldMatrix() override { return m_State.worldMatrix; }
    const Matrix4x4f& GetViewMatrix() override { return m_BuiltinParamValues.View(); }
    const Matrix4x4f& GetProjectionMatrix() override { return m_State.projectionMatrix; }
    const Matrix4x4f& GetDeviceProjectionMatrix() override { return m_State.projectionMatrix; }
    void SetNormalizationBackface(NormalizationMode mode, bool backface) override;

    void SetFFLighting(bool on, bool separateSpecular, ColorMaterialMode colorMaterial) override;
    void SetMaterial(const ColorRGBAf& ambient, const ColorRGBAf& diffuse, const ColorRGBAf& specular,
                     const ColorRGBAf& emissive, float shininess) override;
    void SetColor(const ColorRGBAf& color) override;
    void DisableLights(int startIndex) override;
    void SetLight(int index, const GfxVertexLight& light) override;
    void SetAmbient(const ColorRGBAf& color) override;
    void EnableFog(const GfxFogParams& fog) override { m_FogParams = fog; }
    void DisableFog() override;

    TextureCombinersHandle CreateTextureCombiners(int count, const ShadeWork::TextureStage stages[],
                                                  const ShadeWork::PropertySheet* sheet, bool vertexDataNeeded,
                                                  bool separateSpecular) override;
    void DeleteTextureCombiners(TextureCombinersHandle& combiners) override;
    void SetTextureCombiners(TextureCombinersHandle combiners, const ShadeWork::PropertySheet* sheet) override;
    void SetTextureCombinersThreadable(TextureCombinersHandle combiners, const TextureStageBinding bindings[],
                                       const Vector4f colors[]) override;
    void SetTextureParams(TextureID texture, TextureDimension dimension, TextureFilterMode filter, TextureWrapMode wrap,
                          int anisoLevel, bool hasMipMaps, int colorSpace) override; // leaves it bound to unit 0
    void SetTextureTransform(int unit, TextureDimension dimension, TexGenMode texGen, bool identity,
                             const Matrix4x4f& matrix) override;
    void SetTextureName(TextureID, const char*) override {}
    void UploadTexture2D(TextureID texture, TextureDimension dimension, const uint8_t* data, int dataSize, int width,
                         int height, TextureFormat format, int mipCount, uint32_t uploadFlags, int skipMipLevels,
                         int usageMode, int colorSpace) override;
    void UploadTextureSubData2D(TextureID texture, const uint8_t* data, int dataSize, int mipLevel, int x, int y,
                                int width, int height, TextureFormat format, int colorSpace) override;
    void UploadTextureCube(TextureID texture, const uint8_t* data, int dataSize, int faceDataSize, int size,
                           TextureFormat format, int mipCount, uint32_t uploadFlags, int colorSpace) override;
    void DeleteTexture(TextureID texture) override;
    void* GetNativeTexturePointer(TextureID texture) override;
    bool IsPositionRequiredForTexGen(int unit) override;
    bool IsNormalRequiredForTexGen(int unit) override;
    bool IsPositionRequiredForAnyTexGen() override;
    bool IsNormalRequiredForAnyTexGen() override;

    bool IsShaderActive(ShaderStage) override { return m_State.gpuProgram; } // one program holds all stages
    void DestroySubProgram(CompiledPassProgram* program) override;
    void SetShadersThreadable(const VertexChannelBindings* channels, GpuProgram* const programs[kShaderStageCount],
                              const GpuProgramParameters* const parameters[kShaderStageCount],
                              const uint8_t* const values[kShaderStageCount]) override;

    void CreateShaderParameters(CompiledPassProgram* program, FogMode fogMode) override;
    void BeforeDrawCall(bool immediateMode) override;

    void DeleteVBO(VBO* buffer) override;
    void SetSurfaceFlags(RenderSurfaceHandle, uint32_t, uint32_t) override {}

    void ImmediateVertex(float x, float y, float z) override;
    void ImmediateNormal(float x, float y, float z) override { m_ImmediateVertex.normal = {x, y, z}; }
    void ImmediateColor(float r, float g, float b, float a) override;
    void ImmediateTexCoordAll(float x, float y, float z) override;
    void ImmediateTexCoord(int unit, float x, float y, float z) override;
    void ImmediateBegin(PrimitiveTopology topology) override;
    void ImmediateEnd() override;

    bool IsFrameStatsResetDeferred() override { return true; }
    void PresentFrame() override;
    bool IsValidState() override { return true; }
    bool HandleInvalidState() override;
    void FinishRendering() override;
    void AcquireThreadOwnership() override;
    void ReleaseThreadOwnership() override;

protected:
    explicit GfxDeviceGLES(GfxRenderer renderer); // constructors of derived devices call InvalidateState

    virtual bool HasTargetColor() = 0; // false when the current render target has only depth
    virtual bool IsTargetMultisampled() { return false; }
    virtual ConstantBuffersGLES30* GetConstantBuffers() { return nullptr; } // null on OpenGL ES 2
    /// Draws at most kMaxImmediateVertices vertices, which form whole primitives.
    virtual void DrawImmediate(std::span<const ImmediateVertexGLES> vertices, PrimitiveTopology topology);
    void DrawImmediateFrom(uint32_t buffer, uintptr_t position, int vertexCount, PrimitiveTopology topology);

    void ActivateTextureUnit(int unit);
    void BindTexture(int unit, TextureDimension dimension, uint32_t texture);
    void ForgetBlendState() { m_State.known.blend = nullptr; } // its colour mask depends on the render target

    DeviceStateGLES m_State;
    FixedFunctionProgramsGLES m_FixedFunctionPrograms;
    QuadIndicesGLES m_QuadIndices;
    bool m_HasFinishedThisFrame = false; // see FinishBeforeTextureUpdate

private:
    void FinishBeforeTextureUpdate(TextureID texture);
    void SetColorMask(int mask);
    void SetBlending(const GfxBlendState& state);
    void SetAlphaTest(CompareFunction function, float reference);
    void SetFrontFace(bool userBackface, bool oddNegativeScale);

    std::optional<Gles::Context*> m_ReleasedContext; // the next owning thread makes it current

    RenderStateCache<DeviceBlendState> m_BlendStates;
    RenderStateCache<DeviceDepthState> m_DepthStates;
    RenderStateCache<DeviceStencilState> m_StencilStates;
    RenderStateCache<DeviceRasterState> m_RasterStates;

    PrimitiveTopology m_ImmediateTopology = kPrimitiveTriangles;
    ImmediateVertexGLES m_ImmediateVertex;
    Vector<ImmediateVertexGLES, MemLabel::GfxDevice> m_ImmediateVertices;
};
