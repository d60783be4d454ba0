#include "Toolkit/Dragging/CarriedAnchors.h"
#include "Toolkit/Core/UIRect.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

static std::array<Ref<Transform>*, 4> GetTargets(UIRect& rect) {
    return {&rect.leftAnchor.target, &rect.bottomAnchor.target, &rect.rightAnchor.target, &rect.topAnchor.target};
}

void CarriedAnchors::Release(const Ref<Transform>& item) {
    List<HeldRect> heldRects;
    for (const Ref<UIRect>& rect : item->GetComponentsInChildren<UIRect>(true)) {
        HeldRect held{rect, {}};
        const auto targets = GetTargets(*rect);
        for (size_t i = 0; i < targets.size(); ++i)
            if (!BrixTools::IsChild(item, *targets[i])) held.targets[i] = std::exchange(*targets[i], nullptr);
        if (std::ranges::any_of(held.targets, &Ref<Transform>::operator bool)) heldRects.Add(held);
    }
    if (heldRects.empty()) return; // it lay free, away from its home
    mHeldRects = heldRects;
    mHome = item->parent();
}

void CarriedAnchors::Restore(const Ref<Transform>& lastParent, const Ref<Transform>& parent) {
    if (parent != mHome) return;
    for (const HeldRect& held : mHeldRects) {
        if (!held.rect) continue;
        const auto targets = GetTargets(*held.rect);
        for (size_t i = 0; i < targets.size(); ++i)
            if (held.targets[i]) *targets[i] = held.targets[i];
        if (parent != lastParent) held.rect->ResetAnchors(); // also lays out one that is anchored only at first
    }
}

} // namespace UlmarEngine::Brix
