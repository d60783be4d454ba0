// The device client in front of a real device that records its calls: direct, threaded, and with the smallest ring.
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/Programs/GraphicsHelper.h"
#include "Runtime/GfxDevice/Properties/CompiledPassProgram.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/GfxDevice/threaded/ClientCreation.h"
#include "Runtime/GfxDevice/threaded/DeviceThread.h"
#include "Runtime/GfxDevice/threaded/GfxDeviceClient.h"
#include "Runtime/Images/Image.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/TestGfxDevice.h"
#include <gmock/gmock.h>
#include <numeric>
#include <thread>

using namespace testing;
using ShadeWork::GetGlobalPropertySheet;

namespace {
constexpr GfxRenderer kKind = kGfxRendererOpenGLES20;
constexpr uint32_t kPosition = ChannelMask(kShaderChannelVertex);
constexpr uint16_t kTriangle[] = {0, 1, 2};
constexpr float kCorners[] = {0, 0, 0, 1, 0, 0, 0, 1, 0};

/// Also records calls that TestGfxDevice ignores. Note writes them as texture names, which it does record.
struct RealDevice : TestGfxDevice {
    // Each value is cut to an integer, so fractions are lost and pointers appear as numbers.
    // Note("Color", 4, 7) is recorded as "Color 4 7".
    template <class... T> void Note(const char* name, T... values) {
        std::string text = name;
        ((text += " " + std::to_string(int64_t(values))), ...);
        SetTextureName(TextureID::None, text.c_str());
    }
    // Adds up the bytes, so that a short record still shows whether a payload arrived complete.
    // Bytes that merely changed places give the same sum.
    static int Sum(const void* data, int size) {
        return std::accumulate(static_cast<const uint8_t*>(data), static_cast<const uint8_t*>(data) + size, 0);
    }

    // clang-format off
    void AcquireThreadOwnership() override { ++handOvers; }
    void SetMaterialProperties(const MaterialPropertyBlock& b) override { Note("Properties", b.properties.size(), b.values.back()); }
    void SetTextureCombiners(TextureCombinersHandle, const ShadeWork::PropertySheet*) override { Note("Combiners"); }
    // Writes the same record as the overload above, because a client may use either and the logs
    // must still match. Only the first stage is kept, so at least one must be passed.
    void SetTextureCombinersThreadable(TextureCombinersHandle, const TextureStageBinding bindings[], const Vector4f colors[]) override {
        Note("Combiners");
        binding = bindings[0];
        constantColor = colors[0];
    }
    void ImmediateNormal(float x, float y, float z) override { Note("Normal", x, y, z); }
    void ImmediateColor(float r, float, float, float a) override { Note("Color", r, a); }
    void ImmediateTexCoordAll(float x, float, float z) override { Note("TexCoords", x, z); }
    void ImmediateTexCoord(int unit, float x, float, float) override { Note("TexCoord", unit, x); }
    void SetSurfaceFlags(RenderSurfaceHandle s, uint32_t flags, uint32_t keep) override { Note("Flags", s->textureID, flags, keep); }
    void ResolveDepthIntoTexture(RenderSurfaceHandle c, RenderSurfaceHandle d) override { Note("ResolveDepth", c->textureID, d->textureID); }
    void UploadTextureData(TextureID t, int x, int, int, int height, const void* data, int size, int mipLevel) override { Note("Data", t, x, height, Sum(data, size), mipLevel); }
    void SetBufferData(GfxBufferID b, const void* data, int size) override { Note("BufferData", b, Sum(data, size)); }
    // The recognisable fill value lets the caller check that the result was written to its own
    // memory.
    void ReadBufferData(GfxBufferID, void* out, int size) override { memset(out, 7, size_t(size)); }
    // The handle is the byte sum of the blob and is never dereferenced. Compute passes 5000 bytes
    // that add up to 629340, so its dispatch is recorded as "Dispatch 629340 1 3", which proves
    // both the blob and the returned handle.
    GfxComputeProgram* CreateProgramFromBlob(const void* blob, int size) override { return reinterpret_cast<GfxComputeProgram*>(intptr_t(Sum(blob, size))); }
    void DispatchProgram(GfxComputeProgram* p, int x, int, int z) override { Note("Dispatch", p, x, z); }
    void DestroyProgramHandle(GfxComputeProgram*& p) override { Note("DestroyProgram", p); }
    void CreateConstantBuffers(int count, const int sizes[], GfxConstantBuffer* out[]) override {
        // The size serves as the handle: sizes 16 and 32 give pointers 16 and 32, which show up in
        // the later records.
        for (int i = 0; i < count; ++i) out[i] = reinterpret_cast<GfxConstantBuffer*>(intptr_t(sizes[i]));
    }
    void UpdateConstantBuffers(std::span<const ConstantBufferUpdate> u, const void* data, int size) override { Note("Constants", u[0].buffer, u[0].bindIndex, Sum(data, size)); }
    void DestroyConstantBuffers(int count, GfxConstantBuffer* b[]) override { Note("DestroyConstants", count, b[1]); }
    void BindProgramResources(const ProgramResources& r) override { Note("Resources", r.textures[0].first, r.writableTextures.size(), r.samplers[2], r.writableBuffers[0].second); }
    void DrawWithoutVertexData(PrimitiveTopology t, int vertices, int instances) override { Note("Draw", t, vertices, instances); }
    bool IsValidState() override { return isValid; }
    bool HandleInvalidState() override { return isValid = true; }
    // clang-format on

    int handOvers = 0;
    bool isValid = true;
    // Written on whichever thread runs the real device, so a test reads these two only after
    // Drain.
    TextureStageBinding binding;
    Vector4f constantColor;
};

// Points to the device made last. After End and another Start it refers to the new one, so don't
// hold on to an earlier value.
RealDevice* s_Real;
GfxDevice* MakeRealDevice() {
    s_Real = new RealDevice;
    // Leaves no current device behind; Start installs the one that the creation function returns.
    SetGfxDevice(nullptr);
    return s_Real;
}

// Atomic because programs may come and go on the worker while the main thread reads the count.
std::atomic<int> s_LivePrograms;
// Ignores the source text, so every compiled program has the same parameters and the same single
// vertex input.
GpuProgram* MakeProgram(std::string_view, CreateGpuProgramOutput& output) {
    struct Program : GpuProgram {
        Program() {
            m_Type = kGpuProgramGLES;
            ++s_LivePrograms;
        }
        ~Program() override { --s_LivePrograms; }
        void ApplyGpuProgram(const GpuProgramParameters&, const uint8_t*) override {}
    };
    // The values are later read back in this order: first the vector, then the matrix.
    output.CreateParams().AddVectorParam(0, kShaderParamFloat, 4, "_Tint", -1, nullptr);
    output.CreateParams().AddMatrixParam(1, kShaderParamFloat, "_Warp", 4, 4, -1, nullptr);
    output.CreateChannelBindings().Bind(kShaderChannelVertex, kVertexInputPosition);
    return new Program;
}

// Describes tightly packed positions of three floats, 12 bytes apart: the nine floats of kCorners
// become 36 bytes and three vertices. The result only points at the caller's floats, which must
// outlive its use.
VertexBufferData DescribeVertices(std::span<const float> positions) {
    VertexBufferData data;
    data.channels[kShaderChannelVertex] = {0, 0, kVertexFormatFloat, 3};
    data.streams[0] = {kPosition, 0, 0, 12, 0};
    data.data = positions.data();
    data.dataSize = int(positions.size_bytes());
    data.vertexCount = int(positions.size() / 3);
    return data;
}

// The offset ends up in m[12], which is the element the tests compare. Offsets of combined
// translations simply add up.
Matrix4x4f MovedBy(float x) {
    Matrix4x4f matrix;
    matrix.SetTranslate({x, 0, 0});
    return matrix;
}

// The caller hands the program to DestroySubProgram when it is done.
CompiledPassProgram* Compile() {
    ShaderErrors errors;
    return new CompiledPassProgram("!!GLES", errors, nullptr);
}

// Fills just one slot, yet the tests find both the vertex and the fragment stage active
// afterwards. A null program unbinds them again.
void Bind(GfxDevice& device, CompiledPassProgram* program, const ShadeWork::PropertySheet* sheet = nullptr) {
    CompiledPassProgram* const programs[kShaderStageCount] = {nullptr, program};
    GraphicsHelper::SetShaders(device, programs, sheet);
}

struct Devices : Test {
    Devices() {
        RegisterGfxDeviceKind(kKind, MakeRealDevice);
        RegisterGpuProgramKind(kKind, MakeProgram);
    }
    ~Devices() override {
        // The device goes first, while its kind is still registered. Clearing the global sheet
        // keeps the values of one test out of the next.
        End();
        GetGlobalPropertySheet().Clear();
        RegisterGfxDeviceKind(kKind, nullptr);
        RegisterGpuProgramKind(kKind, nullptr);
    }
    GfxDevice& Start(uint32_t flags, uint32_t ringSize = 0, void* block = nullptr) {
        SetGfxDevice(CreateClientGfxDevice(kKind, flags, ringSize, block));
        // Becomes null when the flags ask for the real device alone, since that is no client.
        client = dynamic_cast<GfxDeviceClient*>(&GetGfxDevice());
        // Drops the calls made during creation, so that tests see just their own. With
        // kClientNoThread nobody reads the commands yet, and waiting here would never end.
        if (!(flags & kClientNoThread)) Drain();
        return GetGfxDevice();
    }
    void End() {
        // The device is deleted while it is still the current one, and only then is the pointer
        // cleared. Calling End twice does no harm, as the destructor does after a test that ended
        // the device itself.
        if (HasGfxDevice()) delete &GetGfxDevice();
        SetGfxDevice(nullptr);
    }
    /// Waits for the worker, and returns the calls that the real device has received since the last time.
    std::vector<std::string> Drain() {
        // Has to come before TakeCalls, because the worker may still be adding to the list. Its
        // own record is removed below.
        GetGfxDevice().FinishRendering();
        std::vector<std::string> calls = s_Real->TakeCalls();
        std::erase(calls, "FinishRendering");
        return calls;
    }
    /// Blocks the worker until the gate is signalled.
    void HoldWorker() {
        // Returns at once, while the worker stops at this function. Until gate.Signal() the test
        // must not make a call that waits for the worker, or both threads stand still.
        RunOnDeviceThread([](void* semaphore) { static_cast<Semaphore*>(semaphore)->WaitForSignal(); }, &gate);
    }

    GfxDeviceClient* client = nullptr;
    Semaphore gate;
};

struct Mode {
    const char* name;
    uint32_t flags, ringSize;
};
struct Client : Devices, WithParamInterface<Mode> {
    // Started before the test body runs. The reference dangles after End, so a test that restarts
    // has to use what Start returns.
    GfxDevice& device = Start(GetParam().flags, GetParam().ringSize);

    // Performs the calls and records them at the same time, so they reach the real device once
    // even before the list is called. Returns null if the recording couldn't be kept; otherwise
    // the caller has to Release the list.
    template <class Calls> ThreadedDisplayList* Record(Calls calls) {
        ThreadedDisplayList* list = nullptr;
        EXPECT_TRUE(client->BeginRecording());
        calls();
        const bool isKept = client->EndRecording(&list);
        EXPECT_EQ(isKept, list != nullptr);
        return list;
    }
};

// Arguments mostly differ from each other, so that a swapped or dropped one changes the record.
void SetState(GfxDevice& device) {
    device.InvalidateState();
    device.Clear(kClearAll, {1, 0.5f, 0, 1}, 1, 3);
    device.SetBlendState(device.CreateBlendState({BlendMode::SrcAlpha, BlendMode::One}), 0.25f);
    device.SetDepthState(device.CreateDepthState({false, CompareFunction::Less}));
    device.SetStencilState(device.CreateStencilState({true}), 5);
    device.SetRasterState(device.CreateRasterState({CullMode::Front}));
    device.SetSRGBWrite(true);
    device.SetWireframe(true);
    device.SetUserBackfaceMode(true);
    device.SetProjectionMatrix(MovedBy(1));
    device.SetViewMatrix(MovedBy(2));
    device.SetWorldMatrixAndType(MovedBy(3), kUniformScaleTransform | kOddNegativeScaleTransform);
    device.SetFFLighting(true, false, kColorMaterialEmission);
    device.SetMaterial({}, {1, 2, 3, 4}, {}, {}, 0.5f);
    device.SetColor({4, 3, 2, 1});
    device.SetViewport({1, 2, 3, 4});
    device.SetScissorRect({5, 6, 7, 8});
    device.DisableScissor();
    device.SetLight(1, {.position = {}, .spotDirection = {}, .color = {1, 1, 0, 1}});
    device.DisableLights(2);
    device.SetAmbient({0, 0, 1, 1});
    device.EnableFog({kFogExp, {}, 1, 2, 3});
    device.DisableFog();
    // Both arrays die with this function, possibly before the worker gets to the call, so the
    // client has to pass on their contents. The expected record is "Properties 3 9": three
    // properties, and 9 as the last value.
    const PropertyBlockProperty properties[3] = {};
    const float values[] = {1, 2, 9};
    device.SetMaterialProperties({properties, values});
}

void UseTextures(GfxDevice& device, std::span<const uint8_t> bytes) {
    const TextureID texture{7};
    const auto format = TextureFormat(4);
    // Payloads range from nothing to 100000 bytes. The size doubles as the texture ID, so the
    // uploads don't replace each other, and the DeleteTexture below removes the one of 100 bytes.
    for (const size_t size : {size_t(0), size_t(100), size_t(900), bytes.size()})
        device.UploadTexture2D(TextureID(size), kTexDim2D, bytes.data(), int(size), 4, 8, format, 2, 0, 0, 0, 0);
    device.UploadTextureSubData2D(texture, bytes.data(), 16, 1, 2, 3, 4, 5, format, 0);
    device.UploadTextureCube(TextureID(8), bytes.data(), 6000, 1000, 16, format, 1, 0, 0);
    device.UploadTexture3D(TextureID(9), bytes.data(), 512, 2, 4, 8, format, 1, 0);
    // The first 33 bytes are 0 to 32 and add up to 528, so the record is "Data 7 1 4 528 5".
    device.UploadTextureData(texture, 1, 2, 3, 4, bytes.data(), 33, 5);
    device.SetTextureName(texture, "");
    device.SetTextureName(texture, "rope");
    device.SetTextureParams(texture, kTexDim2D, kTexFilterTrilinear, kTexWrapClamp, 4, true, 1);
    device.SetTexture(kShaderStageFragment, 2, 2, texture, kTexDimCube, 0);
    device.SetTextureTransform(2, kTexDim2D, kTexGenEyeLinear, false, {});
    device.DeleteTexture(TextureID(100));
    // A call with a result can't just be queued: the client has to wait until the real device has
    // answered.
    EXPECT_EQ(device.QueryTextureSupport(texture, 0, 0, 0, 0, 0), std::pair(1, 1));

    const ShadeWork::TextureStage stages[2] = {};
    TextureCombinersHandle combiners = device.CreateTextureCombiners(2, stages, nullptr, false, false);
    device.SetTextureCombiners(combiners, &GetGlobalPropertySheet());
    device.DeleteTextureCombiners(combiners);
    // Deleting takes the handle by reference and clears it, even if the worker performs the
    // deletion later.
    EXPECT_EQ(combiners, nullptr);
}

void UseTargets(GfxDevice& device) {
    RenderSurfaceHandle color =
        device.CreateRenderColorSurface(TextureID(1), 64, 32, 2, 0, kTexDim2D, kRTFormatRHalf, 2);
    RenderSurfaceHandle depth = device.CreateRenderDepthSurface(TextureID(2), 64, 32, 2, kTexDim2D, kDepthFormat24, 8);
    // The handles have to be usable right after creation, although a worker may not have created
    // the surfaces yet.
    device.SetRenderTargets(1, &color, depth, 1, 3);
    EXPECT_EQ(device.GetActiveRenderColorSurface(0), color);
    EXPECT_EQ(device.GetActiveRenderDepthSurface(), depth);
    device.SetSurfaceFlags(color, 1, 2);
    device.ResolveColorSurface(color, color);
    device.ResolveDepthIntoTexture(color, depth);
    device.GrabIntoRenderTexture(color, depth, 1, 2, 3, 4);
    device.DiscardContents(depth);
    // Back to the screen first, so that neither surface is an active target when it is destroyed.
    const RenderSurfaceHandle screen = device.GetBackBufferColorSurface();
    device.SetRenderTargetsWithFlags(1, &screen, device.GetBackBufferDepthSurface(), 0, -1, 1);
    device.DestroyRenderSurface(color);
    device.DestroyRenderSurface(depth);
    EXPECT_EQ(color, nullptr);

    uint8_t pixel[4] = {};
    // Writes into this stack frame, so the pixel must be there when the call returns.
    EXPECT_TRUE(device.CaptureScreenshot(0, 0, 1, 1, pixel));
    EXPECT_EQ(pixel[0], 255);
    ImageBuffer image(1, 1, RGBA32);
    EXPECT_FALSE(device.ReadbackImage(image, 1, 2, 3, 4, 5, 6));
}

void Draw(GfxDevice& device) {
    VertexChannelBindings channels;
    channels.Bind(kShaderChannelVertex, kVertexInputPosition);
    const VertexBufferData vertices = DescribeVertices(kCorners);
    const IndexBufferData indices = {kTriangle, 3, 6};
    VBO* buffer = device.CreateVBO();
    buffer->SetVertexStreamMode(0, kStreamDynamic);
    buffer->UpdateVertexData(vertices);
    buffer->UpdateIndexData(indices);
    buffer->DrawVBO(channels, 2, 2, kPrimitiveLines, 0, 3);
    MappedVertexStream stream;
    ASSERT_TRUE(buffer->MapVertexStream(stream, 0));
    // Element 4 is the y of the second vertex, as each vertex has three floats.
    static_cast<float*>(stream.data)[4] = 8;
    buffer->UnmapVertexStream(0);
    // 6000 bytes of indices travel with a single draw call.
    const std::vector<uint16_t> manyIndices(3000, 1);
    buffer->DrawCustomIndexed(channels, manyIndices.data(), 3000, kPrimitiveTriangles, 1, 2, 3);

    SkinningJobInfo job;
    // Clears 36 bytes, which is three positions of 12 bytes, wherever the job points. The first
    // SkinMesh writes to the buffer, the second to memory of the caller.
    job.deform = [](void* info) -> void* {
        return memset(static_cast<SkinningJobInfo*>(info)->destinationVertices, 0, 36);
    };
    float onThisThread[9] = {1};
    device.BeginSkinning(2);
    device.SkinMesh(job, buffer);
    job.destinationVertices = onThisThread;
    device.SkinMesh(job, nullptr);
    device.EndSkinning();
    // The array started with 1, so a zero shows that the job had run by the time EndSkinning
    // returned.
    EXPECT_EQ(onThisThread[0], 0);

    device.BeginStaticBatching(channels, kPrimitiveTriangles);
    for (int i = 0; i < 2; ++i) device.StaticBatchMesh(0, 3, indices, 0, 3);
    device.EndStaticBatching(*buffer, MovedBy(5), kNoScaleTransform, 0);
    // Ending the batch also sets the world matrix, and the getter has to know about it.
    EXPECT_EQ(device.GetWorldMatrix().m[12], 5);
    // Six vertices and six indices are room for exactly the two triangles added below.
    ASSERT_TRUE(device.BeginDynamicBatching(channels, kPosition, 6, 6, kPrimitiveTriangles));
    for (float x : {1.f, 2.f}) device.DynamicBatchMesh(MovedBy(x), vertices, 0, 3, indices, 0, 3);
    device.EndDynamicBatching(kNoScaleTransform);
    device.DeleteVBO(buffer);

    DynamicVBO& dynamic = device.GetDynamicVBO();
    void* chunk;
    uint16_t* chunkIndices;
    // Reserves more than it uses: 1500 floats make 500 vertices, and the 300 indices stay below
    // that. ReleaseChunk gives the real counts and must come before DrawChunk.
    ASSERT_TRUE(dynamic.GetChunk(kPosition, 1000, 1000, DynamicVBO::kChunkIndexedTriangles, chunk, chunkIndices));
    std::iota(static_cast<float*>(chunk), static_cast<float*>(chunk) + 1500, 0.f);
    std::iota(chunkIndices, chunkIndices + 300, uint16_t(0));
    dynamic.ReleaseChunk(500, 300);
    dynamic.DrawChunk(channels);

    // Counting upwards makes a misplaced argument visible: the colour, for example, is recorded as
    // "Color 4 7", its first and last component.
    device.ImmediateBegin(kPrimitivePoints);
    device.ImmediateNormal(1, 2, 3);
    device.ImmediateColor(4, 5, 6, 7);
    device.ImmediateTexCoordAll(8, 9, 10);
    device.ImmediateTexCoord(1, 11, 12, 13);
    device.ImmediateVertex(14, 15, 16);
    device.ImmediateEnd();
}

void Compute(GfxDevice& device, std::span<const uint8_t> bytes) {
    device.SetBufferData(GfxBufferID(3), bytes.data(), int(bytes.size()));
    uint8_t read[2] = {};
    device.ReadBufferData(GfxBufferID(3), read, 2);
    EXPECT_THAT(read, Each(7));
    GfxComputeProgram* program = device.CreateProgramFromBlob(bytes.data(), 5000);
    const int sizes[] = {16, 32}, samplers[] = {1, 2, 3};
    GfxConstantBuffer* buffers[2];
    device.CreateConstantBuffers(2, sizes, buffers);
    // Uses a handle that CreateConstantBuffers has just filled in, so creation has to deliver its
    // results before it returns.
    const GfxDevice::ConstantBufferUpdate update = {buffers[1], 0, 8, 4};
    device.UpdateConstantBuffers({&update, 1}, bytes.data(), 3000);
    const std::pair textures(TextureID(5), 6);
    const std::pair writable(GfxBufferID(3), 9);
    device.BindProgramResources({{&textures, 1}, {}, samplers, {}, {&writable, 1}});
    device.DispatchProgram(program, 1, 2, 3);
    device.DrawWithoutVertexData(kPrimitiveLines, 4, 5);
    device.DestroyConstantBuffers(2, buffers);
    device.DestroyProgramHandle(program);
}
} // namespace

// Runs every Client test three times. The smallest ring leaves the least room for commands, so
// large payloads can't simply be queued whole and the writer has to wait for the worker more
// often.
INSTANTIATE_TEST_SUITE_P(All, Client,
                         Values(Mode{"Direct", kClientDirect, 0}, Mode{"Threaded", kClientThreaded, 0},
                                Mode{"SmallestRing", kClientThreaded, kSmallestRingSize}),
                         [](const auto& info) { return std::string(info.param.name); });

// Plays one long sequence through the client, then again on a bare real device, and compares the
// logs. The second run provides the expectation, so a call added to the helpers needs no expected
// text here, provided that RealDevice or its base records it.
TEST_P(Client, TheRealDeviceReceivesTheSameCallsAsWithoutAClient) {
    std::vector<uint8_t> bytes(100000);
    std::iota(bytes.begin(), bytes.end(), 0);
    const auto play = [&](GfxDevice& device) {
        device.BeginFrame();
        SetState(device);
        UseTextures(device, bytes);
        UseTargets(device);
        Draw(device);
        Compute(device, bytes);
        device.EndFrame();
        device.PresentFrame();
        // Also makes the worker finish before draws and textures, which it fills, are read below.
        std::vector<std::string> received = Drain();
        // Draws and texture contents aren't part of the call log, so they are appended as text and
        // raw bytes.
        for (const TestGfxDevice::Draw& draw : s_Real->draws)
            received.push_back(PrintToString(std::tuple(draw.topology, draw.vertexBegin, draw.vertexEnd,
                                                        draw.world.m[12], draw.channels.GetSourceMask())) +
                               std::string(draw.vertices.begin(), draw.vertices.end()) +
                               std::string(draw.indices.begin(), draw.indices.end()));
        for (const auto& [id, texture] : s_Real->textures)
            received.emplace_back(texture.data.begin(), texture.data.end());
        return received;
    };
    const std::vector<std::string> throughClient = play(device);
    // Destroys the first device before the second is made; `device` must not be used from here on.
    End();
    EXPECT_THAT(throughClient, ElementsAreArray(play(Start(kClientRealDeviceOnly | kClientThreaded))));
    EXPECT_EQ(client, nullptr);
}

TEST_P(Client, AnswersFromItsMirrors) {
    device.SetWorldMatrix(MovedBy(9));
    device.SetViewMatrix(MovedBy(2));
    // Setting the view matrix resets the world matrix, so the world matrix has to be set after it.
    EXPECT_EQ(device.GetWorldMatrix().m[12], 0);
    device.SetWorldMatrix(MovedBy(3));
    device.SetProjectionMatrix(MovedBy(10));
    Matrix4x4f worldView;
    device.GetWorldViewMatrix(worldView);
    // View 2 plus world 3. The projection of 10 plus the view of 2 gives the 12 below.
    EXPECT_EQ(worldView.m[12], 5);
    EXPECT_EQ(device.GetBuiltinParamValues().ViewProjection().m[12], 12);
    // Equal descriptions share one state object, so handles can be compared.
    EXPECT_EQ(device.CreateDepthState({}), device.CreateDepthState({}));

    device.SetTextureTransform(3, kTexDim2D, kTexGenEyeLinear, true, {});
    EXPECT_TRUE(device.IsPositionRequiredForTexGen(3));
    device.SetTextureTransform(3, kTexDim2D, kTexGenSphereMap, true, {});
    // The sphere map replaces the earlier mode of unit 3 and needs normals instead of positions.
    EXPECT_FALSE(device.IsPositionRequiredForAnyTexGen());
    EXPECT_TRUE(device.IsNormalRequiredForTexGen(3));
    CompiledPassProgram* program = Compile();
    Bind(device, program);
    EXPECT_TRUE(device.IsShaderActive(kShaderStageFragment));
    // Unit 3 still has its sphere map, but an active shader overrides fixed-function texture
    // generation.
    EXPECT_FALSE(device.IsNormalRequiredForAnyTexGen());
    device.DestroySubProgram(program);
}

TEST_P(Client, ChecksTargetsAndForgetsThoseThatAreDestroyed) {
    RenderSurfaceHandle color = device.CreateRenderColorSurface({}, 512, 512, 1, 0, kTexDim2D, kRTFormatRGBA8, 0);
    RenderSurfaceHandle depth = device.CreateRenderDepthSurface({}, 256, 256, 1, kTexDim2D, kDepthFormat16, 0);
    device.SetRenderTargets(1, &color, depth, 0, -1);
    EXPECT_THAT(TakeReports(), ElementsAre("Dimensions of color surface does not match dimensions of depth surface"));
    device.DestroyRenderSurface(depth);
    device.DestroyRenderSurface(color);
    // Destroyed surfaces must not stay active, or the getters would hand out dead handles. The
    // back buffer takes their place.
    EXPECT_EQ(device.GetActiveRenderColorSurface(0), device.GetBackBufferColorSurface());
    EXPECT_EQ(device.GetActiveRenderDepthSurface(), device.GetBackBufferDepthSurface());

    const ShadeWork::TextureStage stages[9] = {};
    // Nine stages are too many, and the failure is a null handle in every mode.
    EXPECT_EQ(device.CreateTextureCombiners(9, stages, nullptr, false, false), nullptr);
}

TEST_P(Client, BringsALostDeviceBack) {
    VBO* buffer = device.CreateVBO();
    device.BeginFrame();
    Drain();
    // Set after Drain, when the worker has nothing left to do that could look at it.
    s_Real->isValid = false;
    EXPECT_TRUE(device.HandleInvalidState());
    // The frame was open when the device got lost, so the client closes it and opens it again
    // around the recovery.
    EXPECT_THAT(Drain(), ElementsAre("EndFrame", "BeginFrame"));
    EXPECT_EQ(buffer->IsVertexBufferLost(), client->IsThreaded()); // a direct client asks the real buffer
    device.DeleteVBO(buffer);
}

// A recorded list stores names of global properties and looks up their values at each Call,
// whereas values found in the material stay as they were when recorded. _Tint, _Cutoff, _Warp and
// _Texture change between recording and replay; _Own comes from the material and remains 4.
TEST_P(Client, AListIsReplayedWithTheGlobalValuesOfEachCall) {
    ShadeWork::PropertySheet &globals = GetGlobalPropertySheet(), material;
    const FastPropertyName tint("_Tint"), warp("_Warp"), cutoff("_Cutoff"), own("_Own"), texture("_Texture");
    globals.SetVector(tint, {1, 1, 1, 1});
    globals.SetTextureByID(texture, TextureID(5));
    material.SetFloat(own, 4);
    const VectorPropertyRef tintRef = {{}, {}, {}, {}, tint};
    const ShadeWork::TextureStage stage = {texture, {}, 0, 0, tintRef, true};
    TextureCombinersHandle combiners = device.CreateTextureCombiners(1, &stage, &material, false, false);
    CompiledPassProgram* program = Compile();
    // Drops the setup calls, so the recording starts with an empty log.
    Drain();

    ThreadedDisplayList* list = Record([&] {
        GraphicsHelper::SetBlendState(device, device.CreateBlendState({}), {0, cutoff}, material);
        GraphicsHelper::SetColor(device, tintRef, material);
        GraphicsHelper::SetMaterial(device, {}, tintRef, {}, {}, {0, own}, material);
        GraphicsHelper::EnableFog(device, kFogLinear, {1, {}}, {0, cutoff}, {}, tintRef, material);
        device.SetTextureCombiners(combiners, &material);
        Bind(device, program, &material);
        EXPECT_THAT(Drain(), IsEmpty()); // FinishRendering, which waits, bypasses the recording
    });
    ASSERT_NE(list, nullptr);
    // Recording has performed the calls once, with the values of that time: _Tint is all ones, and
    // the unset _Cutoff counts as 0.
    EXPECT_THAT(Drain(), IsSupersetOf({"SetBlendState 1 0 15 0 0", "SetColor 1 1 1 1", "SetMaterial 1 1 1 1 4"}));

    // Undoes what the recording left behind, so that the fog and the shader found below can only
    // come from the replay.
    device.DisableFog();
    Bind(device, nullptr);
    globals.SetFloat(cutoff, 9); // it wasn't set while the list was recorded
    globals.SetMatrix(warp, MovedBy(6));
    globals.SetTextureByID(texture, TextureID(6));
    globals.SetTextureOffset(texture, {3, 0});
    // There is no Drain between the two calls, so each has to take its own copy of the globals.
    // Otherwise the worker could see red 3 for both.
    for (float red : {2.f, 3.f}) {
        globals.SetVector(tint, {red, 0, 0, 1});
        list->Call();
    }
    list->Release(); // while the worker may still have to replay it
    // Asked before any Drain: Call itself has to update the client's mirrors on the main thread.
    EXPECT_EQ(device.GetFogParams().mode, kFogLinear);
    EXPECT_EQ(device.GetFogParams().color.r, 3);
    EXPECT_EQ(device.GetFogParams().end, 9);
    EXPECT_TRUE(device.IsShaderActive(kShaderStageVertex));

    // Both reds must turn up, one per call. The last 4 of SetMaterial is the value kept from the
    // material.
    EXPECT_THAT(Drain(), IsSupersetOf({"SetBlendState 1 0 15 0 9", "SetColor 2 0 0 1", "SetColor 3 0 0 1",
                                       "SetMaterial 3 0 0 1 4"}));
    EXPECT_EQ(s_Real->GetFogParams().end, 9);
    EXPECT_EQ(s_Real->binding.textureID, TextureID(6));
    // The texture offset of 3 arrives as the translation of the texture matrix, which is therefore
    // no longer the identity.
    EXPECT_EQ(s_Real->binding.matrix[12], 3);
    EXPECT_FALSE(s_Real->binding.identityMatrix);
    EXPECT_EQ(s_Real->constantColor.x, 3);
    GpuProgramValueReader values(s_Real->programValues[kShaderStageVertex].data());
    int count;
    // Read in the order in which MakeProgram declares them: _Tint from the last call, then _Warp
    // with its offset of 6.
    EXPECT_EQ(values.ReadVector().x, 3);
    EXPECT_EQ(values.ReadMatrix(count)[12], 6);
    device.DestroySubProgram(program);
    device.DeleteTextureCombiners(combiners);
}

TEST_P(Client, AListDrawsWithoutTheMemoryThatItWasRecordedFrom) {
    VBO* buffer = nullptr;
    ThreadedDisplayList* list = Record([&] {
        // Freed when the lambda returns, before the list is called, so the list needs its own copy
        // of the vertices.
        const std::vector<float> corners(std::begin(kCorners), std::end(kCorners));
        buffer = device.CreateVBO();
        buffer->UpdateVertexData(DescribeVertices(corners));
        buffer->DrawCustomIndexed({}, kTriangle, 3, kPrimitiveTriangles, 0, 3, 3);
        device.BeginDynamicBatching({}, kPosition, 3, 3, kPrimitiveTriangles);
        device.DynamicBatchMesh(MovedBy(4), DescribeVertices(corners), 0, 3, {kTriangle, 3, 6}, 0, 3);
        device.EndDynamicBatching(kNoScaleTransform);
        // Waiting for a fence inside a recording must return, though the fence itself is being
        // recorded.
        device.WaitOnCPUFence(device.InsertCPUFence());
        device.DisableFog();
    });
    ASSERT_NE(list, nullptr);
    // The list ends with DisableFog, so the fog must be off again after Call, in the mirror too.
    device.EnableFog({kFogExp, {}});
    list->Call();
    list->Release();
    EXPECT_EQ(device.GetFogParams().mode, kFogDisabled);
    device.DeleteVBO(buffer);
    Drain();
    // Two draws while recording and two from the replay, so elements 2 and 3 are the replayed
    // ones.
    ASSERT_EQ(s_Real->draws.size(), 4u);
    EXPECT_EQ(s_Real->draws[2].GetPosition(1).x, 1);
    // The second corner has x = 1, and batching moved it by 4.
    EXPECT_EQ(s_Real->draws[3].GetPosition(1).x, 5);
}

// Creating or deleting resources makes a list useless for a second run, so EndRecording returns no
// list. The calls still reach the real device, exactly once.
TEST_P(Client, WhatCannotBeReplayedIsPerformedOnceAndNotKept) {
    const uint8_t pixel[4] = {};
    EXPECT_FALSE(Record([&] { device.UploadTexture2D({}, kTexDim2D, pixel, 4, 1, 1, RGBA32, 1, 0, 0, 0, 0); }));
    EXPECT_FALSE(Record([&] { device.DeleteTexture(TextureID(3)); }));
    EXPECT_FALSE(Record([&] { device.DeleteVBO(device.CreateVBO()); }));
    EXPECT_THAT(Drain(), ElementsAre(StartsWith("UploadTexture2D"), "DeleteTexture 3"));

    ThreadedDisplayList* inner = Record([&] {
        device.DisableLights(2);
        // A nested recording is refused with a report, and the one in progress carries on and is
        // kept.
        EXPECT_FALSE(client->BeginRecording());
        EXPECT_THAT(TakeReports(), SizeIs(1));
    });
    // Calling a list inside a recording performs it in its place, but the outer list isn't kept.
    EXPECT_FALSE(Record([&] {
        device.DisableLights(1);
        inner->Call();
        device.DisableLights(3);
    }));
    inner->Release();
    device.DisableLights(4);
    // The first "2" comes from recording inner; then follow 1, 2 and 3 in the order of the outer
    // calls, and finally 4.
    EXPECT_THAT(Drain(), ElementsAre("DisableLights 2", "DisableLights 1", "DisableLights 2", "DisableLights 3",
                                     "DisableLights 4"));
}

// While the worker is held, a whole frame and two presents must go through without waiting. Each
// call between HoldWorker and gate.Signal() is thereby checked not to block; one that waits hangs
// the test.
TEST_F(Devices, TheMainThreadGoesOnWhileTheWorkerIsBehind) {
    GfxDevice& device = Start(kClientThreaded);
    CompiledPassProgram* program = Compile();
    Bind(device, program); // the first time waits for its parameters
    HoldWorker();
    device.BeginFrame();
    Bind(device, program);
    device.DestroySubProgram(program);
    VBO* buffer = device.CreateVBO();
    buffer->UpdateVertexData(DescribeVertices(kCorners));
    buffer->DrawCustomIndexed({}, kTriangle, 3, kPrimitiveTriangles, 0, 3, 3);
    device.DeleteVBO(buffer);
    device.EndFrame();
    device.PresentFrame();
    device.PresentFrame();
    // The deletion is still queued behind the held worker.
    EXPECT_EQ(s_LivePrograms, 1);
    gate.Signal();
    // The program was destroyed before that present, so its deletion has been carried out once
    // this returns.
    device.BeginFrame(); // waits for the first of the two presents
    EXPECT_EQ(s_LivePrograms, 0);
    device.BeginFrame();
    Drain();
    device.SynchronizeStats();
    // Only the DrawCustomIndexed above was issued, and its count has to survive the way back from
    // the worker.
    EXPECT_EQ(device.GetLiveStats().drawCalls, 1);
}

TEST_F(Devices, AFenceWaitsForAllCallsBeforeIt) {
    GfxDevice& device = Start(kClientThreaded);
    // This fence hasn't been inserted yet, so waiting for it could go on for ever. The client
    // reports it and returns.
    device.WaitOnCPUFence(device.GetNextCPUFence());
    EXPECT_THAT(TakeReports(), ElementsAre("CPU fence is invalid or very old!"));
    HoldWorker();
    // The worker is held, so returning at all shows that the fence counts as already passed.
    device.WaitOnCPUFence(~0u); // a fence from before the counter wrapped
    device.DisableLights(1);
    const uint32_t fence = device.InsertCPUFence();
    // Must come before the wait, which otherwise never ends.
    gate.Signal();
    device.WaitOnCPUFence(fence);
    // Takes the calls without Drain, so the fence alone guarantees that they have arrived.
    EXPECT_THAT(s_Real->TakeCalls(), ElementsAre("DisableLights 1"));
}

TEST_F(Devices, OnlyTheOutermostOwnershipMovesTheDevice) {
    GfxDevice& device = Start(kClientThreaded);
    // Start may have moved the device already; only the moves of this test count.
    s_Real->handOvers = 0;
    device.DisableLights(1);
    {
        // The outer one brings the device to this thread and gives it back at the end of the
        // block, which makes two hand-overs. The inner one adds none.
        const ScopedDeviceOwnership outer, inner;
        EXPECT_TRUE(IsGfxDeviceThread());
        device.GetNativeTextureID({});
        device.DisableLights(2);
        // With the device on this thread, the wait must not depend on the worker.
        device.WaitOnCPUFence(device.InsertCPUFence());
        EXPECT_THAT(s_Real->TakeCalls(), ElementsAre("DisableLights 1", "DisableLights 2"));
    }
    EXPECT_FALSE(IsGfxDeviceThread());
    EXPECT_EQ(s_Real->handOvers, 2);
}

TEST_F(Devices, ABufferThatCannotBeMappedAndAnUnknownCommandAreReported) {
    Start(kClientThreaded);
    // Goes around the client's VBO and sends raw commands, because the client itself wouldn't
    // unmap a stream that was never mapped. DeleteVBO is the last command to use the cell.
    VBOCell* cell = new VBOCell;
    client->GetCommands().Send<GfxCommand::CreateVBO>(cell);
    client->GetCommands().Send<GfxCommand::UnmapVertexStream>(cell, 0, GfxDeviceWorker::Bytes());
    client->GetCommands().Send<GfxCommand::DeleteVBO>(cell);
    using Unknown = GfxCommandOf<10002, kCommandLazy, GfxCommandFunction<&GfxDevice::DisableFog>>;
    // An ID that the worker doesn't know must lead to a report, and DisableFog must not run.
    client->GetCommands().Send<Unknown>();
    EXPECT_THAT(Drain(), IsEmpty());
    EXPECT_THAT(TakeReports(),
                ElementsAre("Failed to map vertex stream!", "Gfx command not handled: 10002 (Last command: 10114)"));
}

TEST_F(Devices, CreationFailsWithoutADeviceOrWithoutRoom) {
    // No device can be made for this kind. The attempt is printed all the same, and the creation
    // flags end up as kNoClient.
    EXPECT_EQ(CreateClientGfxDevice(kGfxRendererNone, kClientThreaded), nullptr);
    EXPECT_THAT(TakePrintedText(), HasSubstr("GfxDevice: creating device client; threaded=1\n"));
    EXPECT_EQ(GetGfxDeviceCreationFlags(), kNoClient);
    // 64 bytes are too small for a ring: null and one report, instead of a client that could never
    // send.
    EXPECT_EQ(CreateClientGfxDevice(kKind, kClientThreaded, 64), nullptr);
    EXPECT_THAT(TakeReports(), SizeIs(1));
}

TEST_F(Devices, TheCallerMayBringTheThreadAndTheRing) {
    alignas(8) uint8_t block[4096];
    GfxDevice& device = Start(kClientThreaded | kClientNoThread, sizeof block, block);
    // Start hasn't drained, so this thread may begin late, but it has to run before anything waits
    // for the worker.
    std::thread thread(GfxDeviceWorker::ThreadMain, client->GetWorker());
    // The command IDs alone take 8000 bytes, more than the block holds, so the ring has to wrap
    // and the writer has to wait for room.
    for (int i = 0; i < 2000; ++i) device.DisableLights(1);
    EXPECT_THAT(Drain(), SizeIs(2000));
    // Ending the device makes ThreadMain return, so it must come before join. The block lives on
    // the stack and outlasts both.
    End();
    thread.join();
}

// Two command buffers share one block: `writer` sends and `readersEnd` receives, as if the reader
// were elsewhere.
TEST_F(Devices, WithoutAWorkerTheCapabilitiesComeBackThroughTheRing) {
    alignas(8) uint8_t block[4096] = {};
    ThreadedCommandBuffer readersEnd;
    readersEnd.CreateInBlock(ThreadedCommandBuffer::kModeExternalBlock, sizeof block, block);
    GfxDeviceClient writer(sizeof block, block, false);
    GfxDeviceWorker reader(readersEnd);
    // Has to run before StartWithoutWorker, which waits for the reply. It reads the command ID and
    // then one 32-bit argument, in the order they were written, and passes the argument on to the
    // reply.
    std::thread thread([&] {
        EXPECT_EQ(readersEnd.ReadValueType<uint32_t>(), 10155u);
        gGraphicsCaps.maxTextureSize = 1234;
        reader.ReplyWithDeviceCaps(readersEnd.ReadValueType<uint32_t>());
    });
    writer.StartWithoutWorker();
    thread.join();
    // Checks the value and resets the global capabilities in one go, so that later tests don't see
    // 1234.
    EXPECT_EQ(std::exchange(gGraphicsCaps, {}).maxTextureSize, 1234);
    EXPECT_FALSE(writer.CaptureScreenshot(0, 0, 1, 1, block)); // results can't be returned through the ring alone
}
