#include "Runtime/Screenshot/Screenshot.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Images/Codecs/PNG.h"
#include "Runtime/Screen/DisplaySurface.h"
#include "Runtime/Screen/WindowRect.h"
#include "Runtime/Screenshot/SupersizedRendering.h"
#include "Runtime/Threads/Thread.h"
#include <cassert>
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

/// Encodes and writes the file, which takes longer than a frame.
Thread& GetStoreThread() {
    static Thread s_Thread("UlmarScreenshot");
    return s_Thread;
}

void* Store(void* userData) {
    std::unique_ptr<StoreJob> job(static_cast<StoreJob*>(userData));
    job->image.ReformatImage(job->image.width, job->image.height, RGB24);
    if (!EncodePNGToFile(job->image, job->path)) ReportError("Failed to store screen shot");
    return nullptr;
}

ImageBuffer CaptureFrame(const RectInt& part) {
    ImageBuffer image(part.width, part.height, RGBA32);
    const bool isRead = GetGfxDevice().CaptureScreenshot(part.x, part.y, part.width, part.height, image.pixels);
    return isRead ? std::move(image) : ImageBuffer();
}
} // namespace

void RequestScreenshot(const std::string& path, int supersize) {
    assert(IsMainThread()); // gPendingScreenshot is a variable of each thread
    s_Request = {path, supersize};
    gPendingScreenshot = IsScreenshotPending() ? TakePendingScreenshot : nullptr;
}

bool IsScreenshotPending() { return !s_Request.path.empty(); }

void TakePendingScreenshot() {
    if (!IsScreenshotPending()) return;
    const Request request = std::exchange(s_Request, {}); // cleared first, since RenderSupersized draws frames too
    gPendingScreenshot = nullptr;
    const RectInt part = GetWindowRect();
    ImageBuffer image = request.supersize < 2 ? CaptureFrame(part) : RenderSupersized(part, request.supersize);
    if (!image.pixels) return ReportError("Failed to capture screen shot");
    WaitForScreenshotStore();
    auto job = std::make_unique<StoreJob>(StoreJob{request.path, std::move(image)});
    if (GetStoreThread().Run(Store, job.get())) job.release();
}

void WaitForScreenshotStore() { GetStoreThread().WaitForExit(false); }
