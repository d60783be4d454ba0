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
        bool isHeld = false;
        const auto targets = GetTargets(*rect);
        for (size_t i = 0; i < targets.size(); ++i) {
            if (!*targets[i] || BrixTools::IsChild(item, *targets[i])) continue;
            held.targets[i] = std::exchange(*targets[i], nullptr);
            isHeld = true;
        }
        if (isHeld) heldRects.Add(held);
    }
    if (heldRects.empty()) return; // it lay free in another place
    mHeldRects = heldRects;
    mHome = item->parent();
}

/// Finds what has the same path in the new place as the target in its home, by the names of the objects.
static Ref<Transform> FindAtSamePath(const Ref<Transform>& target, const Ref<Transform>& home,
                                     const Ref<Transform>& place) {
    if (target == home) return place;
    if (const Ref<Transform> above = FindAtSamePath(target->parent(), home, place))
        for (const Ref<Transform>& child : *above)
            if (child->name() == target->name()) return child;
    return nullptr;
}

/// Places of one kind are built alike. What held the item in the old one, such as the slot, its frame or the panel of a
/// list, has its like at the same path in the new one. Returns null if there is none.
static Ref<Transform> FindLike(const Ref<Transform>& target, Ref<Transform> home, Ref<Transform> place) {
    while (home && place && !BrixTools::IsChild(home, target)) {
        home = home->parent();
        place = place->parent();
    }
    if (!home || !place || BrixTools::IsChild(place, home)) return nullptr; // as a window that holds both places
    return FindAtSamePath(target, home, place);
}

/// An icon that fills its slot would also fill a list or a field.
static bool IsMuchLarger(const Ref<Transform>& place, const Ref<Transform>& before) {
    constexpr float kLargestSlot = 3; // relative to the smallest one
    const Ref<UIRect> now = place->GetComponent<UIRect>(), then = before->GetComponent<UIRect>();
    if (!now || !then) return bool(now) != bool(then);
    const Corners corners = now->localCorners(), old = then->localCorners();
    return corners[2].x - corners[0].x > (old[2].x - old[0].x) * kLargestSlot ||
           corners[2].y - corners[0].y > (old[2].y - old[0].y) * kLargestSlot;
}

void CarriedAnchors::Restore(const Ref<Transform>& lastParent, const Ref<Transform>& parent) {
    for (const HeldRect& held : mHeldRects) {
        if (!held.rect) continue;
        const auto targets = GetTargets(*held.rect);
        for (size_t i = 0; i < targets.size(); ++i) {
            if (!held.targets[i]) continue;
            const Ref<Transform> like = parent == mHome ? held.targets[i] : FindLike(held.targets[i], mHome, parent);
            if (like && !IsMuchLarger(like, held.targets[i])) *targets[i] = like;
        }
        if (parent != lastParent) held.rect->ResetAnchors(); // also lays out one that is anchored only at first
    }
}

} // namespace UlmarEngine::Brix
