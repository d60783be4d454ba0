#pragma once
#include "ScriptApi/Object/Transform.h"
#include <array>

namespace UlmarEngine::Brix {

class UIRect;

/// The anchors of an item that is dragged, and of its parts. They would hold a stretched row in its list, or the number
/// on a stack of coins in their slot. Where the item is dropped, they find what is like their old targets.
class CarriedAnchors {
public:
    void Release(const Ref<Transform>& item); ///< before it leaves its parent
    void Restore(const Ref<Transform>& lastParent, const Ref<Transform>& parent);

private:
    /// The item or a part of it, and what its author anchored it to: left, bottom, right and top.
    struct HeldRect {
        Ref<UIRect> rect;
        Ref<Transform> home; ///< the item's parent then, which it fits again when it comes back
        std::array<Ref<Transform>, 4> targets;
        std::array<Ref<Transform>, 4> likes; ///< what holds it in the place where it was dropped last
    };
    static bool LiesFree(const HeldRect& held, const Ref<Transform>& parent);

    List<HeldRect> mHeldRects; ///< remembered from drag to drag
};

} // namespace UlmarEngine::Brix
