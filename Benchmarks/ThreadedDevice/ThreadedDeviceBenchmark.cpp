/*
 * Measures what it costs to send draw calls to the device, and what is gained when game and device
 * work side by side. Triangles sets up a device, a program and a mesh with the real driver, draws
 * once, and then switches the driver's work off for the measured frames. Both benchmarks take an
 * argument that chooses between the direct and the threaded device, and both wait with
 * FinishRendering before they leave.
 */
#include "Runtime/Core/Time.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/PluginEvents.h"
#include "Runtime/GfxDevice/Programs/GraphicsHelper.h"
#include "Runtime/GfxDevice/Properties/CompiledPassProgram.h"
#include "Runtime/GfxDevice/gles/GfxDeviceGLES30.h"
#include "Runtime/GfxDevice/gles/GraphicsCapsGLES.h"
#include "Runtime/GfxDevice/gles/Programs/GlslGpuProgramGLES.h"
#include "Runtime/GfxDevice/threaded/ClientCreation.h"
#include "Tests/Support/GLTesting.h"
#include <benchmark/benchmark.h>
#include <optional>

// The OpenGL ES 3 device with a driver that does nothing: called directly (0) or through the client's ring (1).

namespace {
constexpr int kDrawCount = 10000;
constexpr uint16_t kIndices[] = {0, 1, 2};
constexpr float kVertices[] = {0, 0, 0, 0.1f, 0, 0, 0, 0.1f, 0};
constexpr char kProgramText[] = R"(!!GLES3
#ifdef VERTEX
uniform highp mat4 glstate_matrix_mvp;
attribute vec4 _glesVertex;
void main() { gl_Position = glstate_matrix_mvp * _glesVertex; }
#endif
#ifdef FRAGMENT
uniform lowp vec4 _Color;
void main() { gl_FragColor = _Color; }
#endif
)";

GfxDevice* CreateOffScreenDevice() {
    InitGLES30Caps(gGraphicsCaps);
    gGraphicsCaps.hasBinaryShaders = false; // keeps the program cache from writing files
    return new GfxDeviceGLES30;
}

/// Draw calls of one mesh, each with a matrix and a colour of its own.
class Triangles {
public:
    // The GL screen is a member, so it exists before this body creates the device. The device kind
    // has to be registered before CreateClientGfxDevice asks for it.
    explicit Triangles(bool isThreaded) {
        RegisterGlslPrograms();
        RegisterGfxDeviceKind(kGfxRendererOpenGLES30, CreateOffScreenDevice);
        device = CreateClientGfxDevice(kGfxRendererOpenGLES30, isThreaded ? kClientThreaded : kClientRealDeviceOnly);
        SetGfxDevice(device);
        ShaderErrors errors;
        m_Program = new CompiledPassProgram(kProgramText, errors, nullptr);
        BindProgram();

        VertexBufferData data;
        data.channels[kShaderChannelVertex] = {0, 0, kVertexFormatFloat, 3};
        // A stride of 12 bytes: three floats for the position and nothing else.
        data.streams[0] = {ChannelMask(kShaderChannelVertex), 0, 0, 12, 0};
        data.data = kVertices;
        data.vertexCount = 3;
        m_Buffer = device->CreateVBO();
        m_Buffer->UpdateVertexData(data);
        m_Buffer->UpdateIndexData({kIndices, 3, 6});
        Draw(1); // creates the objects that later frames reuse
        // Waits until the device has carried out the first draw. In threaded mode it could
        // otherwise still be under way when the next line takes the driver away.
        device->FinishRendering();
        m_NoDriver.emplace();
    }
    ~Triangles() {
        // Undoes the constructor's steps: the pending commands finish first, then the driver comes
        // back, so that deleting the buffer and the program reaches it. The device goes last,
        // since it does the deleting.
        device->FinishRendering();
        m_NoDriver.reset();
        device->DeleteVBO(m_Buffer);
        device->DestroySubProgram(m_Program);
        delete device;
        SetGfxDevice(nullptr);
        // The capabilities are global, so they are reset for the next benchmark, which fills them
        // again.
        gGraphicsCaps = {};
    }

    void BindProgram() {
        CompiledPassProgram* const programs[kShaderStageCount] = {nullptr, m_Program};
        GraphicsHelper::SetShaders(*device, programs, nullptr);
    }
    void Draw(int count) {
        Matrix4x4f world;
        float color[] = {1, 0, 0, 1};
        const PropertyBlockProperty property = {.name = FastPropertyName("_Color"), .columns = 4};
        for (int i = 0; i < count; ++i) {
            // Gives each draw its own offset along x and its own green value, so that neither can
            // be skipped as unchanged. Draw 2,500 gets 0.25 for both.
            world.m[12] = color[1] = float(i) / kDrawCount;
            device->SetWorldMatrix(world);
            // The property's four columns describe the four floats of `color`.
            device->SetMaterialProperties({{&property, 1}, color});
            m_Buffer->DrawVBO(m_Program->channels, 0, 3, kPrimitiveTriangles, 0, 3);
        }
    }

    GfxDevice* device;

private:
    GLScreen m_Screen{3, 16, 16};
    CompiledPassProgram* m_Program;
    VBO* m_Buffer;
    std::optional<WithoutGLWork> m_NoDriver;
};

/// The CPU time is the main thread's alone.
void DrawCallsOnTheMainThread(benchmark::State& state) {
    Triangles triangles(state.range(0));
    for (auto _ : state) {
        triangles.Draw(kDrawCount);
        // Empties the ring in every round, so that no round leaves its commands to the next.
        triangles.device->FinishRendering();
    }
    state.SetItemsProcessed(state.iterations() * kDrawCount);
}
BENCHMARK(DrawCallsOnTheMainThread)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

void SpendTime() {
    constexpr uint64_t kNanoseconds = 4'000'000;
    // Spins instead of sleeping, so that the thread is really busy for the 4 ms.
    for (const uint64_t start = GetTicks(); TicksToNanoseconds(GetTicks() - start) < kNanoseconds;) {}
}

/// The game and the device take 4 ms each per frame. The device spends them in a plug-in.
void FramesWhereGameAndDeviceTakeAsLong(benchmark::State& state) {
    Triangles triangles(state.range(0));
    // The callback runs where the device handles the event. Called directly, the two spans add up
    // to at least 8 ms a frame, while on two threads they can overlap and approach 4 ms.
    GetRenderPlugins().push_back({[](int) { SpendTime(); }});
    GfxDevice& device = *triangles.device;
    for (auto _ : state) {
        SpendTime();
        device.BeginFrame();
        triangles.BindProgram();
        triangles.Draw(kDrawCount / 10);
        device.IssuePluginEvent(0);
        device.EndFrame();
        device.PresentFrame();
    }
    // The device may still have plug-in events to handle, so the list of plug-ins must not be
    // cleared before it is done.
    device.FinishRendering();
    GetRenderPlugins().clear();
}
// Real time shows the overlap of the two threads. The main thread's CPU time would leave out the
// device's share.
BENCHMARK(FramesWhereGameAndDeviceTakeAsLong)->Arg(0)->Arg(1)->UseRealTime()->Unit(benchmark::kMillisecond);
} // namespace
