#pragma once
#include <algorithm>
#include <atomic>

/// The progress of a loading thread. Other threads read it from the target, as a value from 0 to scale.
struct LoadProgress {
    std::atomic<float>* target = nullptr;
    float scale = 1, total = 0, done = 0; // total and done count objects

    void Step() { Advance(1); }
    void Advance(float objects) {
        done = std::min(done + objects, total);
        if (target) target->store(total == 0 ? 1 : done * scale / total, std::memory_order_relaxed);
    }
};
