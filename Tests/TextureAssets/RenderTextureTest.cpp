/*
 * Checks render textures and the pool of temporary ones against a test device that records its
 * calls. The tests change gGraphicsCaps to pretend that the device has or lacks an ability, create
 * or activate textures, and compare the outcome with the reports and calls that were gathered.
 * TakeReports and TakeCalls also empty what they return, so a check covers what happened since the
 * previous one. Settings have to be made before a texture is created, because the setters refuse
 * to work afterwards.
 */
#include "Runtime/Textures/RenderTexture.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/Modules/ICameras.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Textures/RenderBufferManager.h"
#include "Tests/TextureAssets/TextureWorld.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {
// Installs itself as the camera interface for as long as it lives, so a test must declare it
// before the calls that ask for a window or a camera. The window and the camera have different
// sizes, which shows which of them was used.
struct Cameras final : ICameras {
    Cameras() { SetICameras(this); }
    ~Cameras() override { SetICameras(nullptr); }
    Rectf GetWindowRect() override { return {10, 20, 300, 200}; }
    std::vector<InstanceID> GetCameras() override { return {5}; }
    InstanceID GetCurrentCamera() override { return 5; }
    bool Has(InstanceID) override { return true; }
    View GetView(InstanceID) override { return {}; }
    void SetView(InstanceID, const View&) override {}
    Rectf GetPixelRect(InstanceID) override { return {0, 0, 1024, 768}; }
    bool IsOrthographic(InstanceID) override { return false; }
};
} // namespace

struct RenderTextures : TextureWorld {
    // Leaves the texture uncreated, so that callers can still change its settings.
    static RenderTexture* Make(int width, int height, RenderTextureFormat format = kRTFormatRGBA8) {
        auto* texture = CreateObject<RenderTexture>();
        texture->SetWidth(width);
        texture->SetHeight(height);
        texture->SetColorFormat(format);
        return texture;
    }
};

TEST_F(RenderTextures, CreateReportsWhatIsImpossible) {
    auto make = [](int width, int height, auto change) {
        RenderTexture* texture = Make(width, height);
        change(*texture);
        return texture->Create();
    };
    auto nothing = [](RenderTexture&) {};
    auto cube = [](RenderTexture& texture) { texture.SetDimension(kTexDimCube); };
    EXPECT_FALSE(make(0, 4, nothing));
    // 300 is no power of two, while 256 and 128 are but differ. Both cases give the same message.
    EXPECT_FALSE(make(300, 300, cube));
    EXPECT_FALSE(make(256, 128, cube));
    // Refused outright, unlike the 4096 by 2048 texture in LargeOnesAreHalved, which is larger but
    // has sides that are powers of two.
    EXPECT_FALSE(make(3000, 2000, nothing));
    EXPECT_FALSE(make(8, 8, [](RenderTexture& texture) { texture.SetDimension(kTexDim3D); }));
    // From here on the abilities are taken away one after another and stay away, so the order
    // counts. The last case uses 8 by 8 because a size like 100 by 100 would already fail for not
    // being a power of two.
    gGraphicsCaps.supportsRenderTextureFormat[kRTFormatR8] = false;
    EXPECT_FALSE(make(8, 8, [](RenderTexture& texture) { texture.SetColorFormat(kRTFormatR8); }));
    gGraphicsCaps.npotRenderTextureSupport = NPOTSupport::None;
    EXPECT_FALSE(make(100, 100, nothing));
    gGraphicsCaps.maxRenderTextureSize = 2;
    EXPECT_FALSE(make(8, 8, nothing));
    const std::string start = "RenderTexture.Create failed: ";
    EXPECT_THAT(TakeReports(),
                ElementsAre(start + "width & height must be larger than 0",
                            start + "cube maps must be power of two and width must match height",
                            start + "cube maps must be power of two and width must match height",
                            start + "requested size is too large.", start + "volume texture not supported.",
                            start + "format unsupported.", start + "non-power-of-two sizes not supported.",
                            start + "maxRenderTextureSize is too small"));
    // A refused texture must not be left in the memory count.
    EXPECT_EQ(RenderTexture::GetMemoryOfCreated(), 0);

    gGraphicsCaps.hasRenderToTexture = false;
    EXPECT_FALSE(make(4, 4, nothing));
}

TEST_F(RenderTextures, LargeOnesAreHalved) {
    RenderTexture* texture = Make(4096, 2048);
    EXPECT_TRUE(texture->Create());
    // Both sides are halved together, twice: 4096 by 2048, 2048 by 1024, 1024 by 512. The count
    // then comes to 8 bytes a pixel, of which the RGBA8 color takes 4.
    EXPECT_EQ(texture->GetDataWidth(), 1024);
    EXPECT_EQ(texture->GetDataHeight(), 512);
    EXPECT_EQ(RenderTexture::GetMemoryOfCreated(), 1024 * 512 * 8);
    texture->Release();
    EXPECT_EQ(RenderTexture::GetMemoryOfCreated(), 0);
}

TEST_F(RenderTextures, SamplesAndMipMapsFollowTheDevicesAbilities) {
    gGraphicsCaps.renderTextureMipMapFlag = true;
    RenderTexture* texture = Make(8, 8);
    texture->SetAntiAliasing(4);
    texture->SetMipMap(true);
    texture->Create();
    // Without multisampling the four samples fall back to one, and the mipmaps are kept.
    EXPECT_EQ(texture->GetColorSurface()->samples, 1);
    EXPECT_TRUE(texture->GetColorSurface()->flags & kSurfaceMipMaps);

    // The abilities are looked at during creation, so the texture has to be created anew for the
    // changed flag to count.
    texture->Release();
    gGraphicsCaps.hasMultiSample = true;
    texture->Create();
    EXPECT_EQ(texture->GetColorSurface()->samples, 4);
    EXPECT_EQ(texture->GetColorSurface()->textureID, TextureID::None);
    EXPECT_FALSE(texture->HasMipMap()); // a texture with missing mip levels would be read as black
    // The multisampled surface has no texture ID, so its image must be resolved before it can be
    // sampled. Leaving the target does that. Earlier calls are thrown away so that the one Resolve
    // counted comes from the switch to nullptr.
    RenderTexture::SetActive(texture);
    device.TakeCalls();
    RenderTexture::SetActive(nullptr);
    EXPECT_EQ(TakeCalls({"Resolve"}).size(), 1);
}

TEST_F(RenderTextures, DepthsCanBeReadAsTextures) {
    gGraphicsCaps.hasNativeDepthTexture = gGraphicsCaps.hasRenderToDepthTexture = true;
    RenderTexture* texture = Make(8, 8, kRTFormatDepth);
    // A depth texture without a depth buffer contradicts itself, so creation picks 16 bits and
    // reports it.
    texture->SetDepthFormat(kDepthFormatNone);
    EXPECT_TRUE(texture->Create());
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Changing to a 16 bit depth buffer.")));
    EXPECT_EQ(texture->GetDepthFormat(), kDepthFormat16);
    // In the depth format the main texture ID belongs to the depth surface and the color surface
    // has no texture. In the color format below, depth gets an ID of its own.
    EXPECT_EQ(texture->GetDepthSurface()->textureID, texture->GetTextureID());
    EXPECT_TRUE(texture->GetColorSurface()->flags & kSurfaceNoTexture);

    texture = Make(8, 8);
    texture->Create();
    EXPECT_TRUE(texture->HasDepthTexture());
    EXPECT_EQ(texture->GetDepthSurface()->textureID, texture->GetDepthTextureID());
}

TEST_F(RenderTextures, SettersAreRefusedOnceCreated) {
    RenderTexture* texture = Make(8, 8);
    texture->Create();
    texture->SetWidth(16);
    texture->SetDepthFormat(kDepthFormatNone);
    texture->SetColorFormat(kRTFormatRGB565);
    texture->SetDimension(kTexDimCube);
    texture->SetDimension(kTexDim2D); // no change, so no report
    texture->SetAntiAliasing(2);
    // The value is checked before the state: 3 is reported as invalid, whereas 2 is a valid count
    // that comes too late.
    texture->SetAntiAliasing(3);
    texture->SetMipMap(true);
    texture->SetSRGBReadWrite(false);
    EXPECT_THAT(TakeReports(), ElementsAre("Resizing of render texture that is loaded not supported!",
                                           "Setting depth of render texture that is loaded not supported!",
                                           "Changing format of render texture that is loaded not supported!",
                                           "Setting dimension of already created render texture is not supported!",
                                           "Setting anti-aliasing of already created render texture is not supported!",
                                           "Invalid antiAliasing value (must be 1, 2, 4 or 8)",
                                           "Setting mipmap mode of render texture that is loaded not supported!",
                                           "Changing srgb mode of render texture that is loaded not supported!"));
    EXPECT_EQ(texture->GetDataWidth(), 8);
}

TEST_F(RenderTextures, BecomeRenderTargets) {
    Cameras cameras;
    RenderTexture* texture = Make(64, 32);
    // Activation creates the texture if need be and sets the viewport to its full size.
    EXPECT_TRUE(RenderTexture::SetActive(texture));
    EXPECT_EQ(GetActiveRenderTexture(), texture);
    EXPECT_EQ(device.GetViewport(), (RectInt{0, 0, 64, 32}));
    // An odd viewport shows that activating the active texture again changes nothing. Going back
    // to the screen does set it, to the window's rectangle.
    device.SetViewport({1, 2, 3, 4});
    EXPECT_FALSE(RenderTexture::SetActive(texture));
    EXPECT_EQ(device.GetViewport(), (RectInt{1, 2, 3, 4}));
    EXPECT_TRUE(RenderTexture::SetActive(nullptr));
    EXPECT_EQ(device.GetViewport(), (RectInt{10, 20, 300, 200}));
    EXPECT_FALSE(GetActiveRenderTexture());

    RenderTexture* second = Make(64, 32);
    const RenderSurfaceHandle colors[] = {texture->GetColorSurface(), second->EnsureCreated()->GetColorSurface()};
    RenderTexture* const textures[] = {texture, second};
    // The deleted texture is the second of two color targets, so its removal must be noticed even
    // though it isn't the first.
    RenderTexture::SetActiveTargets(colors, texture->GetDepthSurface(), textures, 0, -1, 0);
    DeleteSingleObject(second);
    EXPECT_THAT(TakeReports(), ElementsAre("Releasing render texture that is set to be RenderTexture.active!"));
    EXPECT_FALSE(GetActiveRenderTexture());
    RenderTexture::ReleaseAll();
    EXPECT_FALSE(texture->IsCreated());
}

TEST_F(RenderTextures, FlipTheProjectionOnUpsideDownDevices) {
    // The old device's objects must be gone before another device takes over. The same holds at
    // the end: metal is a local that dies before the fixture's model would, hence the second
    // reset.
    model.reset();
    TestGfxDevice metal(kGfxRendererMetal);
    model.emplace(std::vector<ObjectModel::Area>{RegisterObjects, RegisterTextures});
    RenderTexture* texture = Make(8, 8);
    RenderTexture::SetActive(texture);
    EXPECT_TRUE(metal.GetInvertProjectionMatrix());
    texture->SetTexelSizeYFlipped(true);
    // One texel is 1 / 8 = 0.125 of the texture, and the flip negates only y.
    EXPECT_EQ(texture->GetTexelSize(), Vector2f(0.125f, -0.125f));
    RenderTexture::SetActive(nullptr);
    EXPECT_FALSE(metal.GetInvertProjectionMatrix());
    model.reset();
}

TEST_F(RenderTextures, GrabAClippedPart) {
    RenderTexture* texture = Make(64, 32);
    // Cutting off the 10 columns left of 0 leaves 90, which the texture limits to 64 by 32. The
    // second grab keeps 20 - 10 = 10 columns. The third ends at column 0, so nothing is left and
    // no call is made.
    texture->GrabPixels(-10, 4, 100, 100);
    texture->GrabPixels(-10, 4, 20, 10);
    texture->GrabPixels(-10, 4, 10, 10);
    EXPECT_THAT(TakeCalls({"Grab"}), ElementsAre("GrabIntoRenderTexture 0 4 64 32", "GrabIntoRenderTexture 0 4 10 10"));
    const ShadeWork::TexEnv& slot = texture->SetupProperties(FastPropertyName("_Grabbed"));
    EXPECT_EQ(slot.texture, texture);
    EXPECT_TRUE(slot.identityMatrix);
}

// The pool

struct RenderBuffers : RenderTextures {
    // Depth, color format and color space are the same in each request, so size, flags and samples
    // decide which buffer fits. The result is null if the request is refused.
    RenderTexture* Get(int width, int height, uint32_t flags = 0, int samples = 1) {
        return buffers.GetTempBuffer(width, height, kDepthFormat24, kRTFormatDefault, flags,
                                     RenderBufferManager::kSRGBColors, samples);
    }
    RenderBufferManager& buffers = GetRenderBufferManager();
};

TEST_F(RenderBuffers, AreReusedAfterTheirRelease) {
    RenderTexture *first = Get(32, 16), *second = Get(32, 16);
    EXPECT_NE(first, second);
    // The buffer released first is handed out first, so second comes back before first. The 32 by
    // 32 request in between must not get either.
    buffers.ReleaseTempBuffer(second);
    buffers.ReleaseTempBuffer(first);
    first->SetFilterMode(2);
    first->EnsureCreated();
    EXPECT_NE(Get(32, 32), second);
    EXPECT_EQ(Get(32, 16), second);
    device.TakeCalls();
    EXPECT_EQ(Get(32, 16, RenderBufferManager::kContentsNotKept), first);
    EXPECT_EQ(TakeCalls({"DiscardContents"}).size(), 2);
    // A reused buffer starts with default settings, not with the filter mode 2 that was set above.
    EXPECT_EQ(first->GetSettings().filterMode, 1);
    EXPECT_STREQ(first->GetName(), "TempBuffer 1");

    // Null is ignored. Of the two releases after it, only the repeated one is reported.
    buffers.ReleaseTempBuffer(nullptr);
    buffers.ReleaseTempBuffer(first);
    buffers.ReleaseTempBuffer(first);
    EXPECT_THAT(TakeReports(),
                ElementsAre("Attempting to release RenderTexture that were not gotten as a temp buffer"));
}

TEST_F(RenderBuffers, AreDestroyedWhenUnusedForLong) {
    // IDs are kept because a pointer would dangle once its buffer is destroyed.
    const InstanceID id = Get(8, 8)->GetInstanceID(), used = Get(8, 8)->GetInstanceID();
    buffers.ReleaseTempBuffer(static_cast<RenderTexture*>(InstanceIDMap::Find(id)));
    // Fifteen rounds leave the released buffer alone and the sixteenth destroys it. The one still
    // in use stays until Cleanup, which takes it too.
    for (int frame = 0; frame < 15; ++frame) gPlayerLoopCallbacks.collectRenderTextures(15);
    EXPECT_TRUE(InstanceIDMap::Find(id));
    gPlayerLoopCallbacks.collectRenderTextures(15);
    EXPECT_FALSE(InstanceIDMap::Find(id));
    EXPECT_TRUE(InstanceIDMap::Find(used));
    buffers.Cleanup();
    EXPECT_FALSE(InstanceIDMap::Find(used));
}

TEST_F(RenderBuffers, CanTakeTheirSizeFromTheCamera) {
    EXPECT_FALSE(Get(-1, -1));
    Cameras cameras;
    // If either side is zero or less, both come from the camera's 1024 by 768. A negative side
    // divides: -4 gives 1024 / 4 = 256. A zero or positive one gives the full length, so 7 becomes
    // 768. 1024 / 2000 rounds down to 0 and is raised to 1.
    struct {
        int width, height, givenWidth, givenHeight;
    } cases[] = {{-1, -1, 1024, 768}, {-2, -2, 512, 384}, {100, 0, 1024, 768}, {-4, 7, 256, 768}, {-2000, -1, 1, 768}};
    for (const auto& c : cases) {
        const RenderTexture* texture = Get(c.width, c.height);
        ASSERT_TRUE(texture);
        EXPECT_EQ(texture->GetDataWidth(), c.givenWidth);
        EXPECT_EQ(texture->GetDataHeight(), c.givenHeight);
    }
    // Cube maps need equal sides, which neither the camera's size nor 8 by 4 has.
    EXPECT_FALSE(Get(-1, -1, RenderBufferManager::kCubeMap));
    EXPECT_FALSE(Get(8, 4, RenderBufferManager::kCubeMap));
    EXPECT_FALSE(Get(8, 8, 0, 3));
    EXPECT_EQ(Get(8, 8, RenderBufferManager::kCubeMap)->GetDimension(), kTexDimCube);
}
