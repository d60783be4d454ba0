#include "Runtime/Objects/RectTransform.h"
#include "Runtime/Transfer/Transfer.h"

namespace UI {
template <class Kind> void RectTransform::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_AnchoredPosition, "m_AnchoredPosition");
    transfer.Transfer(m_SizeDelta, "m_SizeDelta");
}
IMPLEMENT_TRANSFER(RectTransform)

void RectTransform::SetAnchoredPosition(const Vector2f& position) {
    m_AnchoredPosition = position;
    m_LocalPosition = {position.x, position.y, m_LocalPosition.z};
    NotifyTransformChange(kPositionChanged | kByRectTransform);
}
void RectTransform::TransformChanged(int changes) {
    if ((changes & (kPositionChanged | kByRectTransform | kSiblingOrderChanged)) == kPositionChanged &&
        !(changes & kThroughAncestor))
        SetAnchoredPosition({m_LocalPosition.x, m_LocalPosition.y});
}
} // namespace UI
