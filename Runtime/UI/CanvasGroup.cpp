#include "Runtime/UI/CanvasGroup.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Transfer/Transfer.h"

namespace UI {

template <class Kind> void CanvasGroup::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Alpha, "m_Alpha", kBasicField);
    transfer.Transfer(m_Interactable, "m_Interactable", kBasicField);
    transfer.Transfer(m_BlocksRaycasts, "m_BlocksRaycasts", kBasicField);
    transfer.Transfer(m_IgnoreParentGroups, "m_IgnoreParentGroups", kBasicField);
    transfer.Align();
}
IMPLEMENT_TRANSFER(CanvasGroup)

void CanvasGroup::CheckConsistency() { m_Alpha = m_Alpha > 0 ? std::min(m_Alpha, 1.0f) : 0; }

void CanvasGroup::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    constexpr int kCopiedFromFile = kAwakeFromFile | kAwakeCreated;
    if ((mode & kCopiedFromFile) != kCopiedFromFile) NotifyHierarchy();
}

/// Controls still find this group when they are notified, and would keep its switches after it is gone. So they are
/// first set to values that have no effect.
void CanvasGroup::WillBeDestroyed() {
    if (m_Interactable && !m_IgnoreParentGroups) return;
    m_Interactable = true;
    m_IgnoreParentGroups = false;
    NotifyHierarchy();
}

void CanvasGroup::NotifyHierarchy() {
    if (!IsDestroyed() && IsActive()) GetGameObject()->GetTransform()->SendMessageToHierarchy(kOnCanvasGroupChanged());
}

float GetAccumulatedGroupAlpha(const Transform& start, const Transform* end, float initial) {
    float alpha = 1;
    for (const Transform* t = &start; t && t != end; t = t->GetParent()) {
        const auto* group = t->GetGameObject()->FindComponent<CanvasGroup>();
        if (!group || !group->IsEnabled()) continue;
        alpha *= group->GetAlpha();
        if (group->IgnoresParentGroups()) return alpha;
    }
    return alpha * initial;
}

} // namespace UI
