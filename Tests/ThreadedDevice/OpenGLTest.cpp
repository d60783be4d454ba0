// The OpenGL ES devices on the worker's thread. Covers what the sample's levels don't draw.
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/Skinning/GPUSkinningInfo.h"
#include "Runtime/GfxDevice/gles/GfxDeviceGLES20.h"
#include "Runtime/GfxDevice/gles/GfxDeviceGLES30.h"
#include "Runtime/GfxDevice/gles/GraphicsCapsGLES.h"
#include "Runtime/GfxDevice/threaded/ClientCreation.h"
#include "Runtime/GfxDevice/threaded/CommandPayload.h"
#include "Tests/Support/GLTesting.h"
#include <gtest/gtest.h>

namespace {
constexpr int kSize = 32;
constexpr uint32_t kBlack = 0xFF000000, kWhite = 0xFFFFFFFF;
// Corners in clip space, which runs from -1 to 1, so the quad ends at the centre of the screen.
constexpr Vector3f kLowerLeftQuarter[] = {{-1, -1, 0}, {-1, 0, 0}, {0, 0, 0}, {0, -1, 0}};

// The caps function is a template argument, so each instance is a plain function that can be
// registered for a kind of device. The caps are filled in before the device's constructor runs.
template <class Device, void (*initCaps)(GraphicsCaps&)> GfxDevice* CreateOffScreen() {
    initCaps(gGraphicsCaps);
    gGraphicsCaps.hasBinaryShaders = false; // keeps the program cache from writing files
    return new Device;
}

/// A threaded device with the smallest ring, and a vertex buffer that holds a quad.
class QuadOnTheWorker {
public:
    // m_Screen is set up in the initialiser list, before the body creates the device that draws to
    // it.
    explicit QuadOnTheWorker(int api) : m_Screen(api, kSize, kSize) {
        m_Kind = api == 2 ? kGfxRendererOpenGLES20 : kGfxRendererOpenGLES30;
        RegisterGfxDeviceKind(m_Kind, api == 2 ? CreateOffScreen<GfxDeviceGLES20, InitGLES20Caps>
                                               : CreateOffScreen<GfxDeviceGLES30, InitGLES30Caps>);
        SetGfxDevice(device = CreateClientGfxDevice(m_Kind, kClientThreaded, kSmallestRingSize));
        VertexBufferData data;
        data.channels[kShaderChannelVertex] = {0, 0, kVertexFormatFloat, 3};
        data.streams[0] = {ChannelMask(kShaderChannelVertex), 0, 0, sizeof(Vector3f), 0};
        data.data = kLowerLeftQuarter;
        data.vertexCount = 4;
        const uint16_t indices[] = {0, 1, 2, 3};
        buffer = device->CreateVBO();
        buffer->UpdateVertexData(data);
        buffer->UpdateIndexData({indices, 4, sizeof indices});
    }
    // The buffer goes before its device, and m_Screen outlives both, since members are destroyed
    // after this body. The globals are reset so that the next test doesn't find a deleted device.
    ~QuadOnTheWorker() {
        device->DeleteVBO(buffer);
        delete device;
        SetGfxDevice(nullptr);
        RegisterGfxDeviceKind(m_Kind, nullptr);
        gGraphicsCaps = {};
    }

    /// Returns the colours of the lower left and the lower right quarter of the screen.
    std::pair<uint32_t, uint32_t> Draw() {
        device->SetViewport({0, 0, kSize, kSize});
        device->Clear(kClearAll, {0, 0, 0, 1}, 1, 0);
        // The corners run clockwise; without culling, the winding has no say in the result.
        device->SetRasterState(device->CreateRasterState({CullMode::Off}));
        device->SetProjectionMatrix({});
        device->SetViewMatrix({});
        device->SetColor({1, 1, 1, 1});
        VertexChannelBindings channels;
        channels.Bind(kShaderChannelVertex, kVertexInputPosition);
        buffer->DrawVBO(channels, 0, 4, kPrimitiveQuads, 0, 4);
        uint32_t row[kSize] = {};
        // Reads one row of pixels at y = 8, the middle of the lower half. In it, x = 8 and x = 24
        // are the middles of the left and the right half.
        device->CaptureScreenshot(0, kSize / 4, kSize, 1, reinterpret_cast<uint8_t*>(row));
        return {row[kSize / 4], row[kSize * 3 / 4]};
    }

    GfxDevice* device;
    VBO* buffer;

private:
    GLScreen m_Screen;
    GfxRenderer m_Kind;
};
} // namespace

TEST(OpenGLOnTheWorker, QuadsAreDrawnAfterTheirIndicesHaveLeftTheRing) {
    for (int api : {2, 3}) {
        QuadOnTheWorker quad(api);
        // Even at one byte a command, this many calls go once round the ring and overwrite what
        // the constructor sent.
        for (uint32_t i = 0; i < kSmallestRingSize; ++i) quad.device->DisableScissor();
        quad.device->GetNativeDevicePointer(); // moves the context to this thread and back
        EXPECT_EQ(quad.Draw(), std::pair(kWhite, kBlack)) << api;
    }
}

TEST(OpenGLOnTheWorker, TheGPUSkins) {
    QuadOnTheWorker quad(3);
    GPUSkinningInfo* info = quad.device->CreateGPUSkinningInfo();
    ASSERT_NE(info, nullptr);
    info->SetVertexCount(4);
    info->SetChannelMask(ChannelMask(kShaderChannelVertex));
    info->SetStride(sizeof(Vector3f));
    // The skinned positions replace the quad's own in this buffer, which Draw() then draws.
    info->SetDestVBO(quad.buffer);
    info->SetBonesPerVertex(1);
    EXPECT_EQ(info->GetDestVBO(), quad.buffer);
    // One bone index for each vertex. The corners follow the last of the 40 bones, so the picture
    // is right only if the end of the large pose array arrives too.
    const int32_t bones[] = {39, 39, 39, 39};
    quad.device->UpdateSkinSourceData(info, kLowerLeftQuarter, bones, true);
    Matrix4x4f poses[40]; // larger than the ring
    // Moves x from -1..0 to 0..1, so the quad leaves the left quarter and fills the right one.
    poses[39].SetTranslate({1, 0, 0});
    quad.device->UpdateSkinBonePoses(info, 40, poses);
    quad.device->SkinOnGPU(info, true);
    EXPECT_EQ(quad.Draw(), std::pair(kBlack, kWhite));
    quad.device->DeleteGPUSkinningInfo(info);
}
