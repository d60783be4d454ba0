/*
 * Moves springing objects to their targets on construction and back on destruction, by swapping
 * position and target both times.
 */
#include "Toolkit/Tweens/SettledItems.h"
#include "ScriptApi/Object/Transform.h"

namespace UlmarEngine::Brix {

SettledItems::SettledItems(const Ref<Transform>& above) {
    above->GetComponentsInChildren(mSprings);
    // Springs at rest have nowhere to go, and world-space targets cannot be swapped with local
    // positions.
    mSprings.RemoveAll([&](const Ref<SpringPosition>& spring) {
        return !spring->enabled() || spring->worldSpace || spring->transform() == above;
    });
    SwapPlaces();
}

void SettledItems::SwapPlaces() {
    for (const Ref<SpringPosition>& spring : mSprings) {
        const Vector3 place = spring->transform()->localPosition();
        // A spring at x 0 with target 50 is now at 50 with target 0; a second swap restores both.
        spring->transform()->SetLocalPosition(std::exchange(spring->target, place));
    }
}

} // namespace UlmarEngine::Brix
