/*
 * Implements the engine's device interface without a GPU behind it. Log turns a call into a line
 * of text, while matrices, viewport, scissor and render targets are also kept in members, so that
 * their getters give what was set. Draws and textures are copies, which tests can look into after
 * the engine has reused or freed its own buffers. The lists of calls and draws grow until a test
 * takes or clears them; no frame boundary empties them. Uploads, statistics and state are kept up
 * even while isRecording is off.
 */
#pragma once
#include "Runtime/GfxDevice/Geometry/DynamicVBO.h"
#include "Runtime/GfxDevice/Geometry/VBO.h"
#include "Runtime/GfxDevice/GfxThreadableDevice.h"
#include <map>
#include <sstream>

/// A graphics device that draws nothing and remembers everything. It is the engine's device for as long as it lives:
///     TestGfxDevice device;
///     ... draw ...
///     EXPECT_THAT(device.TakeCalls(), ElementsAre("SetViewport 0 0 64 32", ...));
///     EXPECT_EQ(device.draws[0].indices, ...);
class TestGfxDevice : public GfxThreadableDevice {
public:
    explicit TestGfxDevice(GfxRenderer renderer = kGfxRendererOpenGLES20);
    ~TestGfxDevice() override;

    /// "Name argument argument", booleans as 0 or 1. Omits getters, and arguments that are objects.
    std::vector<std::string> TakeCalls() { return std::move(m_Calls); }
    bool isRecording = true; // off for benchmarks: then calls and draws are forgotten at once

    // The .cpp file fills this by position in braces, so a new or moved field must be changed in
    // each of those places too.
    struct Draw {
        PrimitiveTopology topology = kPrimitiveTriangles;
        std::vector<uint16_t> indices; // empty when the vertices are drawn in order
        std::vector<uint8_t> vertices; // of the first stream
        int stride = 0;
        // The end is exclusive: vertices 4 to 11 have the begin 4, the end 12 and the count 8. A
        // custom indexed draw is given its count separately, and it needn't be the difference.
        uint32_t vertexBegin = 0, vertexEnd = 0, vertexCount = 0;
        VertexChannelBindings channels;
        // The world matrix at the moment of the draw, so later changes don't touch it.
        Matrix4x4f world;

        Vector3f GetPosition(int vertex) const;
    };
    std::vector<Draw> draws;

    // The size is that of the largest level, and data holds the bytes as uploaded, in the
    // texture's own format. Depth is 1 except for 3D textures.
    struct Texture {
        TextureDimension dimension = kTexDimNone;
        int width = 0, height = 0, depth = 1, mipCount = 0;
        TextureFormat format = {};
        std::vector<uint8_t> data;
    };
    std::map<TextureID, Texture> textures;

    // Copied at each SetShadersThreadable; empty for a stage that was given no values.
    std::vector<uint8_t> programValues[kShaderStageCount]; // of the bound programs

    // Public for the buffer classes, which live outside this class and draw through it.
    void AddDraw(Draw draw, int primitiveCount);

    // clang-format off
    void InvalidateState() override { Log("InvalidateState"); }
    void Clear(uint32_t flags, const ColorRGBAf& color, float depth, int stencil) override;
    // State objects come from caches in the device, so callers don't delete them, and mustn't use
    // them after the device has ended. Making one isn't logged; setting it is.
    const DeviceBlendState* CreateBlendState(const GfxBlendState& s) override { return m_BlendStates.Get(s); }
    const DeviceDepthState* CreateDepthState(const GfxDepthState& s) override { return m_DepthStates.Get(s); }
    const DeviceStencilState* CreateStencilState(const GfxStencilState& s) override { return m_StencilStates.Get(s); }
    const DeviceRasterState* CreateRasterState(const GfxRasterState& s) override { return m_RasterStates.Get(s); }
    void SetBlendState(const DeviceBlendState* s, float alphaRef) override;
    void SetRasterState(const DeviceRasterState* s) override;
    void SetDepthState(const DeviceDepthState* s) override;
    void SetStencilState(const DeviceStencilState* s, int stencilRef) override;
    void SetSRGBWrite(bool on) override { Log("SetSRGBWrite", on); }
    bool GetSRGBWrite() override { return false; }
    void SetUserBackfaceMode(bool flipped) override { Log("SetUserBackfaceMode", flipped); }
    // The assignment sits in the argument, so it happens even when Log returns at once because
    // recording is off. The viewport and scissor setters rely on this too.
    void SetWireframe(bool on) override { Log("SetWireframe", m_Wireframe = on); }
    bool GetWireframe() override { return m_Wireframe; }
    void SetWorldMatrix(const Matrix4x4f& matrix) override { Log("SetWorldMatrix"); m_World = matrix; }
    void SetViewMatrix(const Matrix4x4f& matrix) override;
    void SetProjectionMatrix(const Matrix4x4f& matrix) override;
    // World first, then view: the right factor applies first to a column vector.
    void GetWorldViewMatrix(Matrix4x4f& out) override { out = m_BuiltinParamValues.View() * m_World; }
    const Matrix4x4f& GetWorldMatrix() override { return m_World; }
    const Matrix4x4f& GetViewMatrix() override { return m_BuiltinParamValues.View(); }
    const Matrix4x4f& GetProjectionMatrix() override { return m_Projection; }
    const Matrix4x4f& GetDeviceProjectionMatrix() override { return m_BuiltinParamValues.Projection(); }
    void SetNormalizationBackface(NormalizationMode mode, bool backface) override { Log("SetNormalizationBackface", mode, backface); }
    void SetFFLighting(bool on, bool specular, ColorMaterialMode mode) override { Log("SetFFLighting", on, specular, mode); }
    void SetMaterial(const ColorRGBAf&, const ColorRGBAf& diffuse, const ColorRGBAf&, const ColorRGBAf&, float shininess) override { Log("SetMaterial", diffuse, shininess); }
    void SetColor(const ColorRGBAf& color) override { Log("SetColor", color); }
    void SetViewport(const RectInt& rect) override { Log("SetViewport", m_Viewport = rect); }
    RectInt GetViewport() override { return m_Viewport; }
    // Setting a rectangle also turns the scissor on. Turning it off keeps the rectangle, so
    // GetScissorRect still returns the last one.
    void SetScissorRect(const RectInt& rect) override { Log("SetScissorRect", m_Scissor = rect); m_ScissorEnabled = true; }
    void DisableScissor() override { Log("DisableScissor"); m_ScissorEnabled = false; }
    bool IsScissorEnabled() override { return m_ScissorEnabled; }
    RectInt GetScissorRect() override { return m_Scissor; }
    TextureCombinersHandle CreateTextureCombiners(int count, const ShadeWork::TextureStage stages[], const ShadeWork::PropertySheet*, bool, bool) override;
    void DeleteTextureCombiners(TextureCombinersHandle& combiners) override;
    void SetTextureCombiners(TextureCombinersHandle, const ShadeWork::PropertySheet*) override { Log("SetTextureCombiners"); }
    void SetTexture(ShaderStage stage, int unit, int, TextureID texture, TextureDimension dimension, float) override { Log("SetTexture", stage, unit, texture, dimension); }
    void SetTextureParams(TextureID texture, TextureDimension dimension, TextureFilterMode filter, TextureWrapMode wrap, int aniso, bool hasMipMaps, int colorSpace) override { Log("SetTextureParams", texture, dimension, filter, wrap, aniso, hasMipMaps, colorSpace); }
    void SetTextureTransform(int unit, TextureDimension dimension, TexGenMode texGen, bool identity, const Matrix4x4f&) override { Log("SetTextureTransform", unit, dimension, texGen, identity); }
    void SetTextureName(TextureID texture, const char* name) override { Log("SetTextureName", texture, name); }
    // True when the last SetShadersThreadable gave this stage a program; false for all stages
    // before the first such call.
    bool IsShaderActive(ShaderStage stage) override { return m_ActivePrograms[stage]; }
    void DisableLights(int startIndex) override { Log("DisableLights", startIndex); }
    void SetLight(int index, const GfxVertexLight& light) override { Log("SetLight", index, light.type, light.color); }
    void SetAmbient(const ColorRGBAf& color) override { Log("SetAmbient", color); }
    void EnableFog(const GfxFogParams& fog) override { Log("EnableFog", fog.mode); m_FogParams = fog; }
    void DisableFog() override { Log("DisableFog"); m_FogParams.mode = kFogDisabled; }
    VBO* CreateVBO() override;
    void DeleteVBO(VBO* buffer) override { delete buffer; }
    DynamicVBO& GetDynamicVBO() override { return *m_DynamicVBO; }
    // There is no skinning on the GPU: callers get null, and the four methods below do nothing.
    GPUSkinningInfo* CreateGPUSkinningInfo() override { return nullptr; }
    void DeleteGPUSkinningInfo(GPUSkinningInfo*) override {}
    void SkinOnGPU(GPUSkinningInfo*, bool) override {}
    void UpdateSkinSourceData(GPUSkinningInfo*, const void*, const void*, bool) override {}
    void UpdateSkinBonePoses(GPUSkinningInfo*, int, const Matrix4x4f[]) override {}
    RenderSurfaceHandle CreateRenderColorSurface(TextureID texture, int width, int height, int samples, int depth, TextureDimension dimension, RenderTextureFormat format, uint32_t flags) override;
    RenderSurfaceHandle CreateRenderDepthSurface(TextureID texture, int width, int height, int samples, TextureDimension dimension, DepthBufferFormat format, uint32_t flags) override;
    void DestroyRenderSurface(RenderSurfaceHandle& surface) override;
    void SetRenderTargets(int count, const RenderSurfaceHandle colors[], RenderSurfaceHandle depth, int mipLevel, int cubeFace) override;
    void ResolveColorSurface(RenderSurfaceHandle, RenderSurfaceHandle) override { Log("ResolveColorSurface"); }
    void DiscardContents(RenderSurfaceHandle&) override { Log("DiscardContents"); }
    // Null for a slot past the count of the last SetRenderTargets. The index must be below
    // kMaxRenderTargets.
    RenderSurfaceHandle GetActiveRenderColorSurface(int index) override { return m_Colors[index]; }
    RenderSurfaceHandle GetActiveRenderDepthSurface() override { return m_Depth; }
    void SetSurfaceFlags(RenderSurfaceHandle, uint32_t, uint32_t) override {}
    void UploadTexture2D(TextureID texture, TextureDimension dimension, const uint8_t* data, int dataSize, int width, int height, TextureFormat format, int mipCount, uint32_t uploadFlags, int skipMipLevels, int usageMode, int colorSpace) override;
    void UploadTextureSubData2D(TextureID texture, const uint8_t* data, int dataSize, int mipLevel, int x, int y, int width, int height, TextureFormat format, int colorSpace) override;
    void UploadTextureCube(TextureID texture, const uint8_t* data, int dataSize, int faceDataSize, int size, TextureFormat format, int mipCount, uint32_t uploadFlags, int colorSpace) override;
    void UploadTexture3D(TextureID texture, const uint8_t* data, int dataSize, int width, int height, int depth, TextureFormat format, int mipCount, uint32_t uploadFlags) override;
    void DeleteTexture(TextureID texture) override { Log("DeleteTexture", texture); textures.erase(texture); }
    bool IsFrameStatsResetDeferred() override { return true; }
    void BeginFrame() override { Log("BeginFrame"); m_InsideFrame = true; }
    void EndFrame() override { Log("EndFrame"); m_InsideFrame = false; }
    void PresentFrame() override { Log("PresentFrame"); }
    bool IsValidState() override { return true; }
    void FinishRendering() override { Log("FinishRendering"); }
    // Between ImmediateBegin and ImmediateEnd only positions are gathered; normals, colours and
    // texture coordinates are dropped by the empty methods below.
    void ImmediateVertex(float x, float y, float z) override { m_ImmediateVertices.push_back({x, y, z}); }
    void ImmediateNormal(float, float, float) override {}
    void ImmediateColor(float, float, float, float) override {}
    void ImmediateTexCoordAll(float, float, float) override {}
    void ImmediateTexCoord(int, float, float, float) override {}
    // Clears what a batch without an end left behind, so it can't get into this one.
    void ImmediateBegin(PrimitiveTopology topology) override { m_ImmediateTopology = topology; m_ImmediateVertices.clear(); }
    void ImmediateEnd() override;
    bool CaptureScreenshot(int left, int bottom, int width, int height, uint8_t* rgba) override; // the colour of the last Clear
    // False tells the caller that no pixels were read; the image stays as it was.
    bool ReadbackImage(ImageView&, int left, int bottom, int width, int height, int destX, int destY) override { Log("ReadbackImage", left, bottom, width, height, destX, destY); return false; }
    void GrabIntoRenderTexture(RenderSurfaceHandle, RenderSurfaceHandle, int x, int y, int width, int height) override { Log("GrabIntoRenderTexture", x, y, width, height); }
    void BeforeDrawCall(bool) override {}
    // No texture coordinates are generated here, so these four answers ask for no positions or
    // normals on their account.
    bool IsPositionRequiredForTexGen(int) override { return false; }
    bool IsNormalRequiredForTexGen(int) override { return false; }
    bool IsPositionRequiredForAnyTexGen() override { return false; }
    bool IsNormalRequiredForAnyTexGen() override { return false; }
    void RecreateResourcesAfterContextLoss() override { Log("RecreateResourcesAfterContextLoss"); }
    void SetTextureCombinersThreadable(TextureCombinersHandle, const TextureStageBinding[], const Vector4f[]) override { Log("SetTextureCombinersThreadable"); }
    void SetShadersThreadable(const VertexChannelBindings* channels, GpuProgram* const programs[], const GpuProgramParameters* const parameters[], const uint8_t* const values[]) override;
    // clang-format on

private:
    // Builds one entry: a space goes before each argument, and the fold writes them from left to
    // right, so DisableLights(2) becomes "DisableLights 2". An argument of a class type needs a
    // Write overload below or a << operator of its own, or the call doesn't compile.
    template <class... T> void Log(const char* name, const T&... arguments) {
        if (!isRecording) return;
        std::ostringstream text;
        text << name;
        (Write(text << ' ', arguments), ...);
        m_Calls.push_back(text.str());
    }
    // Enums are written as numbers, through a cast since scoped ones have no << operator. Booleans
    // take the other branch, where a stream prints 0 or 1 by default.
    template <class T> static void Write(std::ostream& text, const T& value) {
        if constexpr (std::is_enum_v<T>)
            text << int64_t(value);
        else
            text << value;
    }
    // Four separate numbers, so opaque red reads "1 0 0 1" and takes four places in the entry.
    static void Write(std::ostream& text, const ColorRGBAf& c) {
        text << c.r << ' ' << c.g << ' ' << c.b << ' ' << c.a;
    }
    static void Write(std::ostream& text, const RectInt& r) {
        text << r.x << ' ' << r.y << ' ' << r.width << ' ' << r.height;
    }

    // Initialised before the constructor's body sets this device, so it still finds the former
    // one; null if there was none.
    GfxDevice* const m_Previous = HasGfxDevice() ? &GetGfxDevice() : nullptr;
    std::vector<std::string> m_Calls;
    RenderStateCache<DeviceBlendState> m_BlendStates;
    RenderStateCache<DeviceDepthState> m_DepthStates;
    RenderStateCache<DeviceStencilState> m_StencilStates;
    RenderStateCache<DeviceRasterState> m_RasterStates;
    Matrix4x4f m_World, m_Projection;
    RectInt m_Viewport, m_Scissor;
    bool m_ScissorEnabled = false, m_Wireframe = false;
    // Whether a program is bound, not which; the pointer isn't kept.
    bool m_ActivePrograms[kShaderStageCount] = {};
    ColorRGBAf m_ClearColor;
    // Colour, then depth; both are 640 by 480 and bound as render targets from the start.
    RenderSurfaceBase m_BackBuffer[2];
    RenderSurfaceHandle m_Colors[kMaxRenderTargets] = {}, m_Depth = nullptr;
    // Made once and used for all chunks; it refers back to this device and ends with it.
    std::unique_ptr<DynamicVBO> m_DynamicVBO;
    PrimitiveTopology m_ImmediateTopology = kPrimitiveTriangles;
    std::vector<Vector3f> m_ImmediateVertices;
};
