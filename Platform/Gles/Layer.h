#pragma once
#include <atomic>
#include <mutex>

namespace Gles {
/// What the screen shows of a view that is drawn with OpenGL ES. The storage is that of a renderbuffer: the screen
/// shows it as it was when it was last presented.
struct Layer {
    int width = 0, height = 0; // pixels: set them before the renderbuffer takes them
    bool color32 = true;       // or 16 bits

    bool isPresentedByWorker = false; // which draws the next frame while the screen shows the last

    unsigned renderbuffer = 0;      // 0 for none
    std::atomic<int> presented = 0; // how often

    /// In a window, a worker presents by copying into this texture, and the screen shows that. Each holds the mutex
    /// until the GPU has finished.
    struct FrontBuffer {
        unsigned texture = 0; // 0 for none
        int width = 0, height = 0;
        mutable std::mutex mutex;
    } front;
};
} // namespace Gles
