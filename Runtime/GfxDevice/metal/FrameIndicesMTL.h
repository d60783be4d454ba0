#pragma once
#include <atomic>

/// How far the CPU and the GPU have come. Memory remembers the last frame that drew from it, and is replaced rather
/// than overwritten while that frame is in flight.
struct FrameIndicesMTL {
    int current = 1;                    // the frame whose commands are being encoded
    std::atomic<int> lastCompleted = 0; // written by completion handlers: a late value only costs an allocation

    bool IsInFlight(int frame) const { return frame > lastCompleted.load(std::memory_order_acquire); }
};
