#pragma once
#include "Runtime/Objects/Behaviour.h"

namespace UI {

/// Fades all UI elements below it, and holds two switches for them that scripts read. It keeps no list of them: when it
/// may have changed, they hear kOnCanvasGroupChanged.
class CanvasGroup : public Behaviour {
    ENGINE_CLASS(CanvasGroup, Behaviour, 225)
public:
    float GetAlpha() const { return m_Alpha; }
    // Stored settings: a disabled group returns them too.
    bool IsInteractable() const { return m_Interactable; }
    bool BlocksRaycasts() const { return m_BlocksRaycasts; }
    bool IgnoresParentGroups() const { return m_IgnoreParentGroups; }

    void NotifyHierarchy();
    void CheckConsistency() override;
    void AwakeAfterLoad(AwakeMode mode) override;
    void WillBeDestroyed() override;

protected:
    void JoinManager() override { NotifyHierarchy(); }
    void LeaveManager() override { NotifyHierarchy(); }

private:
    float m_Alpha = 1;
    bool m_Interactable = true, m_BlocksRaycasts = true, m_IgnoreParentGroups = false;
};

/// Returns the product of `initial` and the alphas of all enabled groups from `start` up to but excluding `end`, or up
/// to the root if that is null. A group that ignores its parents ends the search, and leaves `initial` out.
float GetAccumulatedGroupAlpha(const Transform& start, const Transform* end, float initial);

} // namespace UI
