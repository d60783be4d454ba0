#pragma once
#include "Toolkit/Scrolling/UIScrollView.h"

/// Ties the scroll bar beside it to an upright list of recycled rows. The scroll view can't: it knows only the rows
/// that exist.
class LongListBar : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<LongListBar>& type);

    UlmarEngine::Ref<UlmarEngine::Brix::UIScrollView> view;
    float length = 0; ///< height of all rows together

private:
    void LateUpdate();
    void MoveView();
    float GetRange() const;

    bool m_IsFollowing = false; ///< the view is moving the bar, and not the other way round
};
