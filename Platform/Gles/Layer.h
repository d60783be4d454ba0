#pragma once
#include <atomic>
#include <mutex>

namespace Gles {
/// The picture that a view drawn with OpenGL ES shows on screen. Its pixels are those of a renderbuffer, as they were
/// when it was last presented.
struct Layer {
    // Set these before Context::TakeStorage.
    int width = 0, height = 0; // in pixels
    bool color32 = true;       // 32 bits per pixel; false means 16 (RGB565)

    bool isPresentedByWorker = false; // a worker thread draws the next frame while the window shows the last

    unsigned renderbuffer = 0;      // 0 for none
    std::atomic<int> presented = 0; // number of presented frames

    /// With a worker thread and a window, presenting copies the renderbuffer into this texture, which the window draws.
    /// Writer and reader each hold the mutex until the GPU has finished.
    struct FrontBuffer {
        unsigned texture = 0; // 0 for none
        int width = 0, height = 0;
        mutable std::mutex mutex;
    } front;
};
} // namespace Gles
