/*
 * Takes screenshots from a test graphics device and compares the stored PNG files pixel by pixel.
 * A request only marks a screenshot as pending; taking it captures the picture, and waiting for
 * the store makes the file ready to read. Enlarged pictures are put together from several
 * renderings with slightly shifted cameras, which a fake camera module lets the test observe.
 */
#include "Runtime/Screenshot/Screenshot.h"
#include "Runtime/Modules/ICameras.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/TemporaryFolder.h"
#include "Tests/Support/TestGfxDevice.h"
#include <gmock/gmock.h>
#include <png.h>

using testing::ElementsAre;

namespace {
/// One camera with its own projection and one without.
struct FakeCameras final : ICameras {
    FakeCameras() {
        SetICameras(this);
        views[0].hasOwnProjection = true;
        // An unusual value, by which the test can tell a shift from the camera's own projection
        // and see that it is restored.
        views[0].projection.Get(0, 2) = 7;
    }
    ~FakeCameras() override { SetICameras(nullptr); }
    // The fraction is dropped: a window 6.7 wide gives a picture of 6 pixels.
    Rectf GetWindowRect() override { return {0, 0, 6.7f, 4}; }
    // The IDs double as indices into the views.
    std::vector<InstanceID> GetCameras() override { return {0, 1}; }
    bool Has(InstanceID) override { return true; }
    View GetView(InstanceID camera) override { return views[camera]; }
    void SetView(InstanceID camera, const View& view) override {
        views[camera] = view;
        if (!view.hasOwnProjection) views[camera].projection = Matrix4x4f();
    }
    Rectf GetPixelRect(InstanceID) override { return {0, 0, 6, 4}; }
    bool IsOrthographic(InstanceID camera) override { return camera == 1; }
    View views[2];
};

struct Picture {
    int width = 0, height = 0;
    std::vector<uint8_t> rgb;
    const uint8_t* At(int x, int y) const { return &rgb[size_t(3 * (y * width + x))]; } // from the lower left
};
Picture Load(const std::string& path) {
    png_image file = {};
    file.version = PNG_IMAGE_VERSION;
    Picture picture;
    // A file that can't be read gives a picture of size 0 by 0.
    if (!png_image_begin_read_from_file(&file, path.c_str())) return picture;
    EXPECT_EQ(file.format, uint32_t(PNG_FORMAT_RGB)); // no alpha is stored
    picture.width = int(file.width);
    picture.height = int(file.height);
    picture.rgb.resize(PNG_IMAGE_SIZE(file));
    // The negative row stride makes libpng put the bottom row first, as At expects.
    png_image_finish_read(&file, nullptr, picture.rgb.data(), -3 * picture.width, nullptr);
    return picture;
}

struct Screenshots : testing::Test {
    // The callbacks are global, so one set by a test must not stay for the next.
    ~Screenshots() override { gPlayerLoopCallbacks = {}; }
    const TemporaryFolder folder;
    const std::string path = folder / "screenshot.png";
    TestGfxDevice device;
    FakeCameras cameras;
};
FakeCameras& Cameras() { return static_cast<FakeCameras&>(*GetICameras()); }
} // namespace

TEST_F(Screenshots, ThePictureOnTheScreenIsStored) {
    TakePendingScreenshot(); // none was requested
    // Sizes below 1 give the same picture as 1.
    for (int supersize : {1, 0, -3}) {
        device.Clear(1, {1, 0.2f, 0, 1}, 1, 0);
        RequestScreenshot(path, supersize);
        EXPECT_TRUE(IsScreenshotPending());
        TakePendingScreenshot();
        EXPECT_FALSE(IsScreenshotPending());
        // The request is already done here, but the file may not be, so it must not be read before
        // this returns.
        WaitForScreenshotStore();
        const Picture picture = Load(path);
        EXPECT_EQ(picture.width, 6);
        EXPECT_EQ(picture.height, 4);
        // The upper right pixel, whose green is 0.2 * 255 = 51.
        EXPECT_EQ(picture.At(5, 3)[1], 51);
    }
    // Capturing works here and only storing fails, so the report is sure to be there only after
    // the wait.
    RequestScreenshot("/no/such/folder/picture.png");
    TakePendingScreenshot();
    WaitForScreenshotStore();
    EXPECT_THAT(TakeReports(), ElementsAre("Failed to store screen shot"));
    // A width of 6 * 2^30 doesn't fit into 32 bits. The capture itself fails, so there is no store
    // to wait for.
    RequestScreenshot(path, 1 << 30);
    TakePendingScreenshot();
    EXPECT_THAT(TakeReports(), ElementsAre("Failed to capture screen shot"));
}

TEST_F(Screenshots, LargeScreenshotsInterleaveShiftedPictures) {
    // Each picture has one colour, which says how far the cameras were shifted.
    gPlayerLoopCallbacks.renderOnscreenCameras = [] {
        const Matrix4x4f &perspective = Cameras().views[0].projection, &flat = Cameras().views[1].projection;
        // A perspective projection divides by -z, so a shift in its third column moves the picture
        // the opposite way to one in the fourth column of a flat projection. Opposite signs thus
        // mean the same shift on the screen.
        EXPECT_NEAR(perspective.Get(0, 2) - 7, -flat.Get(0, 3), 1e-5f);
        EXPECT_NEAR(perspective.Get(1, 2), -flat.Get(1, 3), 1e-5f);
        // No shift gives 0.5 in red and green, which leaves room for shifts in both directions.
        GetGfxDevice().Clear(1, {perspective.Get(0, 2) - 7 + 0.5f, perspective.Get(1, 2) + 0.5f, 0, 1}, 1, 0);
    };
    RequestScreenshot(path, 2);
    TakePendingScreenshot();
    WaitForScreenshotStore();
    const Picture picture = Load(path);
    ASSERT_EQ(picture.width, 12);
    ASSERT_EQ(picture.height, 8);
    // Two pixels at each edge are enough to see both the alternation and that it holds up to the
    // border.
    for (int y : {0, 1, 6, 7})
        for (int x : {0, 1, 10, 11}) { // shifted by half a pixel (1 / 6 and 1 / 4) or not at all
            // Even columns come from the picture shifted by -1/6, so red is 255 * (0.5 - 1/6) =
            // 85, and odd ones have 127.5. In green, even rows have 63.75.
            EXPECT_NEAR(picture.At(x, y)[0], 255 * (0.5 + (x % 2 ? 0 : -0.5 / 3)), 1) << x << ' ' << y;
            EXPECT_NEAR(picture.At(x, y)[1], 255 * (0.5 + (y % 2 ? 0 : -0.5 / 2)), 1) << x << ' ' << y;
        }
    // The shifts must leave no trace: the first camera has its 7 back, and the second is again
    // without a projection of its own.
    EXPECT_TRUE(cameras.views[0].hasOwnProjection);
    EXPECT_EQ(cameras.views[0].projection.Get(0, 2), 7);
    EXPECT_FALSE(cameras.views[1].hasOwnProjection);
}
