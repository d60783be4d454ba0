#pragma once
#include "ScriptApi/Object/Transform.h"
#include <array>

namespace UlmarEngine::Brix {

class UIRect;

/// What an item that is dragged, and its parts, are anchored to. That would hold a stretched row in its list, or the
/// number on a stack of coins in their slot. The item lies free in other places, and is held again once it is back.
class CarriedAnchors {
public:
    void Release(const Ref<Transform>& item); ///< before it leaves its parent
    void Restore(const Ref<Transform>& lastParent, const Ref<Transform>& parent);

private:
    struct HeldRect {
        Ref<UIRect> rect;
        std::array<Ref<Transform>, 4> targets; ///< left, bottom, right and top; null if free or within the item
    };
    Ref<Transform> mHome; ///< the item's parent as it was anchored to these
    List<HeldRect> mHeldRects;
};

} // namespace UlmarEngine::Brix
