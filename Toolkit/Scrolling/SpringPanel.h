#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

class UIPanel;
class UIScrollView;

/// Eases a panel's local position towards a target, in real time, and its clip offset the other way: the content slides
/// behind a window that stands still. The component disables itself on arrival.
class SpringPanel : public ScriptBehaviour {
public:
    static void Describe(Description<SpringPanel>& type);
    using OnFinished = Delegate<void()>;

    static inline Ref<SpringPanel> current; ///< the spring whose handler is running

    Vector3 target;
    float strength = 10; ///< see BrixMath::SpringLerp
    OnFinished onFinished;

    /// Starts the object's spring, which is added if there is none. Clears onFinished.
    static Ref<SpringPanel> Begin(const Ref<GameObject>& go, const Vector3& pos, float strength);

protected:
    virtual void AdvanceTowardsPosition();

private:
    void Start();
    void Update() { AdvanceTowardsPosition(); }

    Ref<UIPanel> mPanel;
    Ref<Transform> mTrans;
    Ref<UIScrollView> mDrag;
};

} // namespace UlmarEngine::Brix
