#pragma once
#include "Toolkit/Tweens/SpringPosition.h"

namespace UlmarEngine::Brix {

/// While it lives, whatever springs move below an object is where it will come to rest, so that layouts can measure it.
class SettledItems {
public:
    explicit SettledItems(const Ref<Transform>& above);
    ~SettledItems() { SwapPlaces(); }
    SettledItems(const SettledItems&) = delete;

    bool areGliding() const { return !mSprings.empty(); }

private:
    void SwapPlaces();

    List<Ref<SpringPosition>> mSprings;
};

} // namespace UlmarEngine::Brix
