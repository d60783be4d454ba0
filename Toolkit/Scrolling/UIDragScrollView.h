#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

class UIScrollView;

/// Passes the presses, drags, wheel turns and pans of its collider on to a scroll view.
class UIDragScrollView : public ScriptBehaviour {
public:
    static void Describe(Description<UIDragScrollView>& type);

    Ref<UIScrollView> scrollView; ///< when null, the one above it, also after it has moved to another list

    void FindScrollView();
    void OnPress(bool pressed);

private:
    void OnEnable();
    void Start();
    void OnDrag();
    void OnScroll(float delta);
    void OnPan(Vector2 delta);
    bool IsConnected() const { return scrollView && isActiveAndEnabled(); }

    Ref<UIScrollView> draggablePanel; ///< scrollView, as older scenes store it
    Ref<Transform> mTrans;
    Ref<UIScrollView> mScroll; ///< what scrollView was, which tells when a script has set it
    bool mAutoFind = false;
    bool mStarted = false;
};

} // namespace UlmarEngine::Brix
