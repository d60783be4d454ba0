/*
 * Stands in for a graphics API by writing down what it is asked to do. Vertex buffers, dynamic
 * chunks and immediate vertices each copy their geometry and end in AddDraw, which adds the world
 * matrix and stores the draw. State changes go to the call log, and what getters, draws or
 * screenshots need of them is kept in members as well. Texture uploads are copied into a map by
 * texture. The constructor makes this the engine's device, and the destructor puts the former one
 * back.
 */
#include "Tests/Support/TestGfxDevice.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/Geometry/BufferedVBO.h"
#include "Runtime/GfxDevice/Properties/TextureStage.h"
#include "Runtime/Images/Image.h"
#include <cstring>

namespace {
// The base class keeps the vertices in m_Copy; the indices are kept here, as DrawVBO gets only an
// offset into them.
class TestVBO : public BufferedVBO {
public:
    explicit TestVBO(TestGfxDevice& device) : m_Device(device) {}

    void UpdateVertexData(const VertexBufferData& data) override { BufferAllVertexData(data); }
    void UpdateIndexData(const IndexBufferData& data) override {
        m_Indices.assign(data.indices, data.indices + data.count);
    }
    void DrawVBO(const VertexChannelBindings& channels, uint32_t firstIndexByte, uint32_t indexCount,
                 PrimitiveTopology topology, uint32_t firstVertex, uint32_t vertexCount) override {
        // The offset counts bytes and an index has two, so byte 12 is index 6.
        DrawCustomIndexed(channels, &m_Indices[firstIndexByte / 2], indexCount, topology, firstVertex,
                          firstVertex + vertexCount, vertexCount);
    }
    void DrawCustomIndexed(const VertexChannelBindings& channels, const uint16_t* indices, uint32_t indexCount,
                           PrimitiveTopology topology, uint32_t vertexRangeBegin, uint32_t vertexRangeEnd,
                           uint32_t drawnVertexCount) override {
        int stride = m_CopyStreams[0].stride;
        const uint8_t* vertices = m_Copy;
        // The first stream is copied from vertex 0, not only the drawn range, so that the indices
        // still fit. Without a copy in memory the length is 0 and the null pointer isn't read.
        std::vector<uint8_t> copy(vertices, vertices + (m_Copy ? size_t(stride) * m_VertexCount : 0));
        // The empty last field is the world matrix, which AddDraw fills in.
        m_Device.AddDraw({topology,
                          {indices, indices + indexCount},
                          std::move(copy),
                          stride,
                          vertexRangeBegin,
                          vertexRangeEnd,
                          drawnVertexCount,
                          channels,
                          {}},
                         GetPrimitiveCount(int(indexCount), topology));
    }
    bool IsVertexBufferLost() const override { return false; }
    void DiscardBuffers() override {}

private:
    TestGfxDevice& m_Device;
    std::vector<uint16_t> m_Indices;
};

// Serves one chunk at a time: GetChunk lends out room for the largest size asked for, the caller
// fills it, ReleaseChunk notes how much was used, and DrawChunk records that part.
class TestDynamicVBO : public DynamicVBO {
public:
    explicit TestDynamicVBO(TestGfxDevice& device) : m_Device(device) {}

    bool GetChunk(uint32_t channelMask, uint32_t maxVertices, uint32_t maxIndices, ChunkMode mode, void*& vertices,
                  uint16_t*& indices) override {
        OpenChunk(channelMask, mode);
        m_Vertices.assign(size_t(maxVertices) * m_Stride, 0);
        m_Indices.assign(maxIndices, 0);
        vertices = m_Vertices.data();
        indices = m_Indices.data();
        return true;
    }
    void ReleaseChunk(uint32_t actualVertices, uint32_t actualIndices) override {
        CloseChunk();
        m_VertexCount = actualVertices;
        m_IndexCount = actualIndices;
    }
    void DrawChunk(const VertexChannelBindings& channels) override {
        const PrimitiveTopology topology = GetTopology(m_Mode);
        // Cuts the buffers to the used part: room for 100 vertices of which 4 were filled becomes
        // 4 * m_Stride bytes. The draw gets copies, so the same chunk can be drawn again.
        m_Vertices.resize(size_t(m_VertexCount) * m_Stride);
        m_Indices.resize(m_IndexCount);
        int drawn = int(m_Indices.empty() ? m_VertexCount : m_IndexCount);
        m_Device.AddDraw(
            {topology, m_Indices, m_Vertices, int(m_Stride), 0, m_VertexCount, m_VertexCount, channels, {}},
            GetPrimitiveCount(drawn, topology));
    }

private:
    TestGfxDevice& m_Device;
    std::vector<uint8_t> m_Vertices;
    std::vector<uint16_t> m_Indices;
};
} // namespace

TestGfxDevice::TestGfxDevice(GfxRenderer renderer) : m_DynamicVBO(new TestDynamicVBO(*this)) {
    m_Renderer = renderer;
    m_UsesOpenGLTextureCoords = renderer != kGfxRendererMetal;
    for (RenderSurfaceBase& surface : m_BackBuffer) {
        surface.width = 640;
        surface.height = 480;
        // Marks the two surfaces as the device's own members, which DestroyRenderSurface must not
        // delete.
        surface.backBuffer = true;
    }
    m_BackBuffer[0].colorSurface = true;
    SetBackBufferColorSurface(m_Colors[0] = &m_BackBuffer[0]);
    SetBackBufferDepthSurface(m_Depth = &m_BackBuffer[1]);
    m_Viewport = {0, 0, 640, 480};
    SetGfxDevice(this);
}
// Devices that overlap must end in the reverse order of their making, or the last to go would set
// one that is already gone.
TestGfxDevice::~TestGfxDevice() { SetGfxDevice(m_Previous); }

Vector3f TestGfxDevice::Draw::GetPosition(int vertex) const {
    Vector3f position;
    // Takes the position to be the first thing in a vertex: with a stride of 24, vertex 2 is read
    // from byte 48. The bytes needn't be aligned for floats, hence memcpy, and at() throws for a
    // vertex past the end.
    memcpy(&position, &vertices.at(size_t(vertex) * stride), sizeof position);
    return position;
}

void TestGfxDevice::AddDraw(Draw draw, int primitiveCount) {
    BeforeDrawCall(false);
    // Statistics count also while recording is off; only the storing is skipped.
    m_Stats.AddDrawCall(primitiveCount, int(draw.vertexCount));
    draw.world = m_World;
    if (isRecording) draws.push_back(std::move(draw));
}

void TestGfxDevice::Clear(uint32_t flags, const ColorRGBAf& color, float depth, int stencil) {
    Log("Clear", flags, color, depth, stencil);
    // A clear of depth or stencil alone keeps the earlier colour for CaptureScreenshot.
    if (flags & kClearColor) m_ClearColor = color;
}
void TestGfxDevice::SetBlendState(const DeviceBlendState* s, float alphaRef) {
    const GfxBlendState& d = s->description;
    Log("SetBlendState", d.srcBlend, d.dstBlend, d.renderTargetWriteMask, d.alphaTest, alphaRef);
}
void TestGfxDevice::SetRasterState(const DeviceRasterState* s) { Log("SetRasterState", s->description.cullMode); }
void TestGfxDevice::SetDepthState(const DeviceDepthState* s) {
    Log("SetDepthState", s->description.depthWrite, s->description.depthFunc);
}
void TestGfxDevice::SetStencilState(const DeviceStencilState* s, int stencilRef) {
    Log("SetStencilState", s->description.stencilEnable, s->description.stencilFuncFront, stencilRef);
}
void TestGfxDevice::SetViewMatrix(const Matrix4x4f& matrix) {
    Log("SetViewMatrix");
    m_BuiltinParamValues.View() = matrix;
    m_BuiltinParamValues.ViewProjection() = m_BuiltinParamValues.Projection() * matrix;
    // A new view resets the world matrix, so SetWorldMatrix must come after SetViewMatrix to
    // affect a draw.
    m_World.SetIdentity();
}
void TestGfxDevice::SetProjectionMatrix(const Matrix4x4f& matrix) {
    Log("SetProjectionMatrix");
    // Both projections get the same matrix: nothing is adapted to an API's clip space.
    m_Projection = m_BuiltinParamValues.Projection() = matrix;
    m_BuiltinParamValues.ViewProjection() = matrix * m_BuiltinParamValues.View();
}

TextureCombinersHandle TestGfxDevice::CreateTextureCombiners(int count, const ShadeWork::TextureStage stages[],
                                                             const ShadeWork::PropertySheet*, bool, bool) {
    Log("CreateTextureCombiners", count);
    return new TextureCombiners(count, stages);
}
void TestGfxDevice::DeleteTextureCombiners(TextureCombinersHandle& combiners) {
    delete combiners;
    combiners = nullptr;
}
void TestGfxDevice::SetShadersThreadable(const VertexChannelBindings*, GpuProgram* const programs[],
                                         const GpuProgramParameters* const parameters[],
                                         const uint8_t* const values[]) {
    for (int stage = 0; stage < kShaderStageCount; ++stage) {
        m_ActivePrograms[stage] = programs[stage];
        // Cleared first, so that a stage without values doesn't show those of the program before.
        // The parameters of such a stage aren't read.
        programValues[stage].clear();
        if (values[stage])
            programValues[stage].assign(values[stage], values[stage] + parameters[stage]->GetValueBufferSize());
    }
    Log("SetShadersThreadable", m_ActivePrograms[kShaderStageVertex], m_ActivePrograms[kShaderStageFragment]);
}

VBO* TestGfxDevice::CreateVBO() {
    auto* buffer = new TestVBO(*this);
    RegisterVBO(buffer);
    return buffer;
}

RenderSurfaceHandle TestGfxDevice::CreateRenderColorSurface(TextureID texture, int width, int height, int samples, int,
                                                            TextureDimension, RenderTextureFormat format,
                                                            uint32_t flags) {
    Log("CreateRenderColorSurface", texture, width, height, samples, format, flags);
    // Lives until DestroyRenderSurface deletes it. The first boolean marks a colour surface; the
    // depth version passes false there.
    return new RenderSurfaceBase{texture, width, height, samples, flags, 0, 0, true, false, false, false};
}
RenderSurfaceHandle TestGfxDevice::CreateRenderDepthSurface(TextureID texture, int width, int height, int samples,
                                                            TextureDimension, DepthBufferFormat format,
                                                            uint32_t flags) {
    Log("CreateRenderDepthSurface", texture, width, height, samples, format, flags);
    return new RenderSurfaceBase{texture, width, height, samples, flags, 0, 0, false, false, false, false};
}
void TestGfxDevice::DestroyRenderSurface(RenderSurfaceHandle& surface) {
    if (!surface || surface->backBuffer) return;
    Log("DestroyRenderSurface");
    delete surface;
    surface = nullptr;
}
void TestGfxDevice::SetRenderTargets(int count, const RenderSurfaceHandle colors[], RenderSurfaceHandle depth,
                                     int mipLevel, int cubeFace) {
    // Sizes are logged in place of pointers, which differ from run to run. This reads colors[0]
    // even while recording is off, so it can't be null.
    Log("SetRenderTargets", count, colors[0]->width, colors[0]->height, mipLevel, cubeFace);
    // Slots past the count are cleared, so targets of an earlier call with more colours don't
    // linger.
    for (int i = 0; i < kMaxRenderTargets; ++i) m_Colors[i] = i < count ? colors[i] : nullptr;
    m_Depth = depth;
    ++m_Stats.renderTargetChanges;
}

void TestGfxDevice::UploadTexture2D(TextureID texture, TextureDimension dimension, const uint8_t* data, int dataSize,
                                    int width, int height, TextureFormat format, int mipCount, uint32_t, int, int,
                                    int) {
    Log("UploadTexture2D", texture, width, height, format, mipCount);
    // Replaces all that was known of the texture. The bytes are copied, so the caller's buffer
    // needn't last.
    textures[texture] = {dimension, width, height, 1, mipCount, format, {data, data + dataSize}};
}
void TestGfxDevice::UploadTextureSubData2D(TextureID texture, const uint8_t* data, int, int mipLevel, int x, int y,
                                           int width, int height, TextureFormat format, int) {
    Log("UploadTextureSubData2D", texture, mipLevel, x, y, width, height, format);
    // Smaller levels are only logged; the stored data keeps them as the full upload gave them.
    if (mipLevel != 0) return;
    // Needs an earlier full upload, whose size and format lay out the rows into which the part is
    // copied.
    const Texture& whole = textures[texture];
    const ImageView part(width, height, GetRowBytes(width, format), format, data);
    ImageView(whole.width, whole.height, GetRowBytes(whole.width, whole.format), whole.format, whole.data.data())
        .BlitImageAt(x, y, part);
}
void TestGfxDevice::UploadTextureCube(TextureID texture, const uint8_t* data, int dataSize, int, int size,
                                      TextureFormat format, int mipCount, uint32_t, int) {
    Log("UploadTextureCube", texture, size, format, mipCount);
    textures[texture] = {kTexDimCube, size, size, 1, mipCount, format, {data, data + dataSize}};
}
void TestGfxDevice::UploadTexture3D(TextureID texture, const uint8_t* data, int dataSize, int width, int height,
                                    int depth, TextureFormat format, int mipCount, uint32_t) {
    Log("UploadTexture3D", texture, width, height, depth, format, mipCount);
    textures[texture] = {kTexDim3D, width, height, depth, mipCount, format, {data, data + dataSize}};
}

void TestGfxDevice::ImmediateEnd() {
    if (m_ImmediateVertices.empty()) return;
    auto* bytes = reinterpret_cast<const uint8_t*>(m_ImmediateVertices.data());
    auto count = uint32_t(m_ImmediateVertices.size());
    // Only positions are there, packed without gaps, so the stride is that of one Vector3f, and
    // the index list is empty.
    AddDraw(
        {m_ImmediateTopology, {}, {bytes, bytes + count * sizeof(Vector3f)}, sizeof(Vector3f), 0, count, count, {}, {}},
        GetPrimitiveCount(int(count), m_ImmediateTopology));
    m_ImmediateVertices.clear();
}

bool TestGfxDevice::CaptureScreenshot(int, int, int width, int height, uint8_t* rgba) {
    const ColorRGBA32 color = ColorRGBA32::FromColorRGBAf(m_ClearColor);
    // Fills 4 * width * height bytes, so 64 by 32 pixels need 8192. Draws leave no trace in the
    // picture.
    for (int i = 0; i < width * height; ++i) memcpy(rgba + 4 * i, &color, sizeof color);
    return true;
}
