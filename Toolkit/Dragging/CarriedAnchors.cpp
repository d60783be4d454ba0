#include "Toolkit/Dragging/CarriedAnchors.h"
#include "Toolkit/Arranging/ChildArranger.h"
#include "Toolkit/Core/UIRect.h"
#include "Toolkit/Dragging/UIDragDropContainer.h"
#include "Toolkit/Dragging/UIDragDropItem.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

static std::array<Ref<Transform>*, 4> GetAnchorTargets(UIRect& rect) {
    return {&rect.leftAnchor.target, &rect.bottomAnchor.target, &rect.rightAnchor.target, &rect.topAnchor.target};
}

void CarriedAnchors::Release(const Ref<Transform>& item) {
    const List<HeldRect> before = std::exchange(mHeldRects, {});
    for (const Ref<UIRect>& rect : item->GetComponentsInChildren<UIRect>(true)) {
        HeldRect held{rect, item->parent(), {}, {}};
        const auto targets = GetAnchorTargets(*rect);
        for (size_t i = 0; i < targets.size(); ++i)
            if (!BrixTools::IsChild(item, *targets[i])) held.targets[i] = std::exchange(*targets[i], nullptr);
        for (const HeldRect& earlier : before) // unless a script has anchored it anew
            if (earlier.rect == rect && earlier.home && earlier.likes == held.targets) held = earlier;
        mHeldRects.Add(held);
    }
}

/// What held the item in its old place has its like in the new one: a slot or its frame, a column or the panel of a
/// list. Where there is none, the item stays free.
static Ref<Transform> FindLike(const Ref<Transform>& target, const Ref<Transform>& home, const Ref<Transform>& parent) {
    if (parent == home) return target;
    if (BrixTools::IsChild(target, parent)) { // a window that holds both places
        const bool isRow = home && home->GetComponent<ChildArranger>() && parent->GetComponent<ChildArranger>();
        return isRow ? target : nullptr;
    }
    const auto isOutside = [&](const Ref<Transform>& place) { return place && !BrixTools::IsChild(place, home); };
    const Ref<UIRect> held = target->GetComponent<UIRect>();
    if (!held) return target == home && parent && !parent->GetComponent<UIRect>() ? parent : nullptr;
    if (target != home && BrixTools::IsChild(target, home))
        for (Ref<Transform> place = parent; isOutside(place); place = place->parent())
            if (place->GetComponent(&held->GetType())) return place;

    Ref<UIRect> frame;
    for (Ref<Transform> place = parent; !frame && isOutside(place); place = place->parent()) {
        for (const Ref<UIRect>& rect : place->GetComponentsInChildren<UIRect>())
            if (!rect->GetComponentInParent<UIDragDropItem>() && (!frame || rect->name() == target->name()))
                frame = rect;
        if (place->GetComponent<UIDragDropContainer>()) break; // what lies above a slot isn't its frame
    }
    return frame ? frame->transform() : nullptr;
}

/// Whether the new place is a list or a field, and not a slot like the old one. Anchored there, an icon would fill it,
/// and the number on the icon would lie in the far corner.
bool CarriedAnchors::LiesFree(const HeldRect& held, const Ref<Transform>& parent) {
    const auto isList = [](const Ref<Transform>& place) { return place && place->GetComponent<ChildArranger>(); };
    const bool wasInList = isList(held.home);
    if (parent == held.home) return false;
    if (isList(parent)) return !wasInList;

    constexpr float kLargestSlot = 3; // relative to the smallest one
    const float limit = wasInList ? 1 : kLargestSlot;
    const auto getSize = [](const Ref<Transform>& place) {
        const Ref<UIRect> rect = place->GetComponent<UIRect>();
        const Corners corners = rect ? rect->localCorners() : Corners();
        return corners[2] - corners[0];
    };
    for (size_t i = 0; i < held.likes.size(); ++i) {
        if (!held.likes[i]) continue;
        const Vector3 before = getSize(held.targets[i]) * limit, now = getSize(held.likes[i]);
        const bool isHorizontal = i % 2 == 0;
        if (isHorizontal ? now.x > before.x : now.y > before.y) return true;
    }
    return false;
}

void CarriedAnchors::Restore(const Ref<Transform>& lastParent, const Ref<Transform>& parent) {
    for (HeldRect& held : mHeldRects) {
        if (!held.rect) continue;
        for (size_t i = 0; i < held.targets.size(); ++i)
            held.likes[i] = held.targets[i] ? FindLike(held.targets[i], held.home, parent) : nullptr;
        if (LiesFree(held, parent)) held.likes = {};
        const auto targets = GetAnchorTargets(*held.rect);
        for (size_t i = 0; i < targets.size(); ++i)
            if (held.targets[i]) *targets[i] = held.likes[i];
        if (parent != lastParent)
            held.rect->ResetAnchors(); // otherwise, one that is anchored only at first stays where it was dropped
    }
}

} // namespace UlmarEngine::Brix
