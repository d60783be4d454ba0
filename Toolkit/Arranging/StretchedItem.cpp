#include "Toolkit/Arranging/StretchedItem.h"
#include "Toolkit/Core/UIRect.h"

namespace UlmarEngine::Brix {

bool StretchAcross(const Ref<Transform>& item, int listAxis) {
    const Ref<UIRect> rect = item->GetComponent<UIRect>();
    if (!rect || !(listAxis == 1 ? rect->isAnchoredHorizontally() : rect->isAnchoredVertically())) return false;
    const float place = item->localPosition()[listAxis];
    rect->UpdateAnchors();
    Vector3 position = item->localPosition();
    position[listAxis] = place; // anchors on all four sides would put every item into the same place
    item->SetLocalPosition(position);
    return true;
}

} // namespace UlmarEngine::Brix
