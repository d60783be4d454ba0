#include "Runtime/Images/Image.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Textures/LowerResBlitTexture.h"
#include "Runtime/Textures/Video/WebCamTexture.h"
#include "Runtime/Transfer/Transfer.h"
#include "Tests/TextureAssets/TextureWorld.h"
#include <array>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {
/// A video texture whose frames the test writes.
class Film : public BaseVideoTexture {
    ENGINE_CLASS(Film, BaseVideoTexture, 4000)
public:
    void UpdateFrame() override {
        ++updateCount;
        UploadFrame();
    }
    int updateCount = 0;
};
template <class Kind> void Film::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(Film)

struct FakeCameras : ICameraCapture {
    std::vector<Device> devices = {{"Back"}, {"Front", true}};
    std::vector<std::string> calls;
    bool areBroken = false;
    int width = 0, height = 0; // size of the last frame; 0 before the first one

    struct Capture : CameraCapture {
        explicit Capture(FakeCameras& c) : cameras(c) {}
        ~Capture() override { cameras.calls.push_back("stop"); }
        void Start() override { cameras.calls.push_back("start"); }
        void Pause() override { cameras.calls.push_back("pause"); }
        void GetFrameSize(int& width, int& height) override {
            width = cameras.width;
            height = cameras.height;
        }
        void ReadToMemory(void* bgra, int width, int height) override {
            cameras.calls.push_back("read");
            std::fill_n(static_cast<uint32_t*>(bgra), width * height, 0x04030201);
        }
        bool IsFlipped() override { return true; }
        int GetRotation() override { return 90; }
        FakeCameras& cameras;
    };
    std::vector<Device> EnumerateDevices() override { return devices; }
    std::unique_ptr<CameraCapture> Create(int index, int width, int height, int framesPerSecond,
                                          WebCamTexture&) override {
        calls.push_back("create " + std::to_string(index) + ' ' + std::to_string(width) + 'x' + std::to_string(height) +
                        ' ' + std::to_string(framesPerSecond));
        return areBroken ? nullptr : std::make_unique<Capture>(*this);
    }
    bool HasTextureCache() override { return false; }
};

struct VideoTexturesTest : TextureWorld {
    VideoTexturesTest() {
        model.reset();
        model.emplace(std::vector<ObjectModel::Area>{RegisterObjects, RegisterTextures, ClassRegistry::AddClass<Film>});
        SetICameraCapture(&cameras);
    }
    ~VideoTexturesTest() override {
        model.reset();
        SetICameraCapture(nullptr);
    }
    std::vector<std::string> TakeCalls() { return std::exchange(cameras.calls, {}); }
    FakeCameras cameras;
};
} // namespace

TEST_F(VideoTexturesTest, FramesLieInALargerTextureWithABorder) {
    gGraphicsCaps.npotSupport = NPOTSupport::None;
    auto* film = CreateObject<Film>();
    film->InitVideoMemory(640, 480);
    EXPECT_EQ(film->GetExtraMemoryUsed(), 1024 * 512 * 4u);
    EXPECT_EQ(film->GetPaddedWidth(), 641);
    EXPECT_EQ(film->GetUVScale(), Vector2f(0.625f, 0.9375f));
    EXPECT_EQ(OnDevice(*film).width, 1024);
    EXPECT_EQ(OnDevice(*film).data[0], 255);
    EXPECT_EQ(OnDevice(*film).data[1], 0);

    film->InitVideoMemory(3, 1);
    std::copy_n(std::array<uint32_t, 3>{1, 2, 3}.data(), 3, film->GetImageBuffer());
    VideoTextures::UpdateAll();
    EXPECT_EQ(film->updateCount, 0);
    film->Play();
    VideoTextures::UpdateAll();
    EXPECT_EQ(film->updateCount, 1);
    EXPECT_TRUE(film->HasNewFrame());
    const uint32_t* pixels = film->GetImageBuffer();
    EXPECT_THAT(std::vector(pixels, pixels + 4), ElementsAre(1, 2, 3, 3));
    EXPECT_THAT(TextureWorld::TakeCalls({"UploadTextureSubData2D"}), testing::SizeIs(1));

    gGraphicsCaps.npotSupport = NPOTSupport::Restricted;
    film->InitVideoMemory(6, 5);
    EXPECT_EQ(film->GetPaddedWidth(), 6);
    EXPECT_EQ(film->GetUVScale(), Vector2f(1, 1));

    film->InitVideoMemory(INT32_MAX, 1);
    film->InitVideoMemory(1 << 20, 1 << 20);
    EXPECT_THAT(TakeReports(), ElementsAre("integer overflow in addition", "integer overflow in multiplication"));
    EXPECT_EQ(film->GetDataWidth(), 6);
}

TEST_F(VideoTexturesTest, ThePlayerStopsAllThatAreAlive) {
    auto *film = CreateObject<Film>(), *other = CreateObject<Film>();
    film->Play();
    other->Play();
    DeleteSingleObject(other);
    VideoTextures::PauseAll();
    EXPECT_FALSE(film->IsPlaying());
    EXPECT_TRUE(other->IsPlaying());
    film->Play();
    VideoTextures::StopAll();
    EXPECT_FALSE(film->IsPlaying());
}

TEST_F(VideoTexturesTest, ACameraWorksWhileItsTextureDoes) {
    auto* texture = CreateObject<WebCamTexture>();
    EXPECT_EQ(texture->GetImageBuffer(), nullptr);
    texture->deviceName = "Front";
    texture->requestedWidth = 640;
    texture->requestedFrameRate = 30.5f;
    texture->Play();
    texture->Pause();
    texture->Play();
    EXPECT_THAT(TakeCalls(), ElementsAre("create 1 640x0 30", "start", "pause", "start"));
    EXPECT_EQ(texture->GetImageBuffer(), nullptr); // no frame yet
    EXPECT_EQ(texture->GetVideoRotationAngle(), 90);
    EXPECT_TRUE(texture->IsVideoVerticallyMirrored());

    for (int size : {2, 3}) {
        cameras.width = cameras.height = size;
        texture->SetNativeTexture(77);
        VideoTextures::UpdateAll();
        EXPECT_TRUE(texture->HasNewFrame());
        EXPECT_EQ(texture->GetDataWidth(), size);
        ImageBuffer image(size, size, RGBA32);
        EXPECT_TRUE(texture->ExtractImage(image, 0));
        EXPECT_THAT(std::vector(image.pixels, image.pixels + 4), ElementsAre(3, 2, 1, 4));
        EXPECT_EQ(texture->GetImageBuffer()[size * size - 1], 0x04030201u);
        EXPECT_THAT(TakeCalls(), ElementsAre("read")); // a frame is read only once
    }
    VideoTextures::UpdateAll();
    EXPECT_FALSE(texture->HasNewFrame());

    texture->Stop();
    EXPECT_FALSE(texture->IsCapturing());
    EXPECT_EQ(texture->GetImageBuffer(), nullptr);
    texture->Play();
    DeleteSingleObject(texture);
    EXPECT_THAT(TakeCalls(), ElementsAre("stop", "create 1 640x0 30", "start", "stop"));
}

TEST_F(VideoTexturesTest, CamerasAreFoundByNamesOfTheirOwn) {
    cameras.devices = {{"Eye"}, {"Eye"}, {"Eye"}};
    std::vector<std::string> names;
    for (const auto& device : GetWebCamDevices()) names.push_back(device.name);
    EXPECT_THAT(names, ElementsAre("Eye", "Eye 1", "Eye 1 2"));
    EXPECT_EQ(FindWebCamDevice("Eye 1"), 1);
    EXPECT_EQ(FindWebCamDevice(""), 0);
    EXPECT_EQ(FindWebCamDevice("Ear"), -1);
    cameras.devices = {};
    EXPECT_EQ(FindWebCamDevice(""), -1);
    EXPECT_THAT(TakeReports(), ElementsAre("Cannot find webcam device Ear.", HasSubstr("No available webcams")));
}

TEST_F(VideoTexturesTest, ACameraThatFailsLeavesTheTextureIdle) {
    cameras.areBroken = true;
    auto* texture = CreateObject<WebCamTexture>();
    EXPECT_TRUE(texture->CanSetReadable(true));
    EXPECT_FALSE(texture->CanSetReadable(false));
    texture->Play();
    EXPECT_TRUE(texture->IsPlaying());
    EXPECT_FALSE(texture->IsCapturing());
    EXPECT_FALSE(texture->CanSetReadable(true));
    VideoTextures::UpdateAll();
    EXPECT_THAT(TakeReports(),
                ElementsAre("Can't change readable state because CVOpenGLESTextureCache is not supported.",
                            "Can't change readable state while already playing."));
}

TEST_F(VideoTexturesTest, TheScreensTextureIsMadeOnce) {
    LowerResBlitTexture* texture = GetLowerResBlitTexture();
    EXPECT_EQ(GetLowerResBlitTexture(), texture);
    EXPECT_EQ(texture->GetHideFlags(), kHideAndDontSave);
}
