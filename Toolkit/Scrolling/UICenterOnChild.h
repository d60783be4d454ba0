#pragma once
#include "Toolkit/Scrolling/SpringPanel.h"

namespace UlmarEngine::Brix {

/// Brings the scroll view above it to rest with one of this game object's children in the middle: the one nearest to
/// where a flick would end.
class UICenterOnChild : public ScriptBehaviour {
public:
    static void Describe(Description<UICenterOnChild>& type);
    using OnCenterCallback = Delegate<void(const Ref<GameObject>& centeredObject)>;

    float springStrength = 8;
    float nextPageThreshold = 0;        ///< above 0, a swipe of more pixels than this turns to the neighbouring child
    SpringPanel::OnFinished onFinished; ///< called when the child has reached the middle
    OnCenterCallback onCenter;          ///< called when a child has been chosen; null means none

    const Ref<GameObject>& centeredObject() const { return mCenteredObject; }
    void Recenter();
    void CenterOn(const Ref<Transform>& target);
    /// Scrolls a view until the point, which is in world space, is in its middle.
    static Ref<SpringPanel> BringToMiddle(const UIScrollView& view, const Vector3& point, float strength);

private:
    void Start();
    void OnEnable();
    void OnDisable();
    void Update();
    void OnValidate() { nextPageThreshold = Mathf::Abs(nextPageThreshold); }
    void OnDragFinished();

    void Open();
    bool ConnectScrollView();
    Vector3 GetPickingPoint() const;
    List<Ref<Transform>> GetActiveChildren() const;
    int GetPageStep() const;
    void MoveToMiddle(const Ref<Transform>& target);

    Ref<UIScrollView> mScrollView;
    Ref<GameObject> mCenteredObject;
    Ref<Transform> mChosen; ///< the child that a script or a click asked for last, since the window was closed
    enum class Wait { None, ForSpace, ForLayout };
    Wait mWait = Wait::None; ///< centring waits for a window at scale 0 to grow, then for its layout
    Ref<Transform> mAwaited; ///< the child to centre after that; null means the nearest
};

} // namespace UlmarEngine::Brix
