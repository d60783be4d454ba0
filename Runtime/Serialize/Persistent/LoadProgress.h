#pragma once
#include <algorithm>
#include <atomic>

/// How far a loading thread is. Whoever waits sees it in the target, from 0 to the scale.
struct LoadProgress {
    std::atomic<float>* target = nullptr;
    float scale = 1, total = 0, done = 0; // in objects

    void Step() {
        done = std::min(done + 1, total);
        if (target) target->store(total == 0 ? 1 : done * scale / total, std::memory_order_relaxed);
    }
};
