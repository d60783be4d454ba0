#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

class UIScrollView;

/// Passes the presses, drags, wheel turns and pans of its collider on to a scroll view.
class UIDragScrollView : public ScriptBehaviour {
public:
    static void Describe(Description<UIDragScrollView>& type);

    Ref<UIScrollView> scrollView; ///< by default the one above, even after a change of parents

    void FindScrollView();
    void OnPress(bool pressed);

private:
    void OnEnable();
    void Start();
    void OnDrag();
    void OnScroll(float delta);
    void OnPan(Vector2 delta);
    bool IsConnected() const { return scrollView && isActiveAndEnabled(); }

    Ref<UIScrollView> draggablePanel; ///< what older scenes store for scrollView
    Ref<Transform> mTrans;
    Ref<UIScrollView> mScroll; ///< the last known scrollView, to notice that a script has set it
    bool mAutoFind = false;
    bool mStarted = false;
};

} // namespace UlmarEngine::Brix
