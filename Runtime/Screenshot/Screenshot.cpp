#include "Runtime/Screenshot/Screenshot.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Modules/ICameras.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Screen/ScreenManager.h"
#include "Runtime/Screenshot/SupersizedRendering.h"
#include "Runtime/Threads/Thread.h"
#include <png.h>
#include <utility>

namespace {
struct Request {
    std::string path; // empty while there is none
    int supersize = 1;
} s_Request;

struct StoreJob {
    std::string path;
    ImageBuffer image;
};

/// Writing takes longer than a frame has time.
Thread& GetStoreThread() {
    static Thread s_Thread("UlmarScreenshot");
    return s_Thread;
}

bool SavePNG(ImageBuffer& image, const std::string& path) {
    image.ReformatImage(image.width, image.height, RGB24);
    png_image description = {};
    description.version = PNG_IMAGE_VERSION;
    description.width = png_uint_32(image.width);
    description.height = png_uint_32(image.height);
    description.format = PNG_FORMAT_RGB;
    const int rowBytes = -image.rowBytes; // the lowest row comes first in memory
    return png_image_write_to_file(&description, path.c_str(), 0, image.pixels, rowBytes, nullptr);
}

void* Store(void* userData) {
    std::unique_ptr<StoreJob> job(static_cast<StoreJob*>(userData));
    if (!SavePNG(job->image, job->path)) ReportError("Failed to store screen shot");
    return nullptr;
}

RectInt GetWindowPart() {
    if (!GetICameras()) return {0, 0, GetScreenManager().GetWidth(), GetScreenManager().GetHeight()};
    const Rectf window = GetICameras()->GetWindowRect();
    return {int(window.x), int(window.y), int(window.width), int(window.height)};
}

ImageBuffer CaptureFrame(const RectInt& part) {
    ImageBuffer image(part.width, part.height, RGBA32);
    const bool isRead = GetGfxDevice().CaptureScreenshot(part.x, part.y, part.width, part.height, image.pixels);
    return isRead ? std::move(image) : ImageBuffer();
}
} // namespace

void RequestScreenshot(const std::string& path, int supersize) { s_Request = {path, supersize}; }
bool IsScreenshotPending() { return !s_Request.path.empty(); }

void TakePendingScreenshot() {
    if (!IsScreenshotPending()) return;
    const Request request = std::exchange(s_Request, {}); // drawing it again must not take another one
    const RectInt part = GetWindowPart();
    ImageBuffer image = request.supersize < 2 ? CaptureFrame(part) : RenderSupersized(part, request.supersize);
    if (!image.pixels) return ReportError("Failed to capture screen shot");
    WaitForScreenshotStore();
    auto job = std::make_unique<StoreJob>(StoreJob{request.path, std::move(image)});
    if (GetStoreThread().Run(Store, job.get())) job.release();
}

void WaitForScreenshotStore() { GetStoreThread().WaitForExit(false); }
