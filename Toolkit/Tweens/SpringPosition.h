#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
#include <optional>

namespace UlmarEngine::Brix {

class UIScrollView;

/// Eases its transform towards a position, fast at first and without a fixed duration, and disables itself on arrival.
class SpringPosition : public ScriptBehaviour {
public:
    static void Describe(Description<SpringPosition>& type);
    using OnFinished = Delegate<void()>;

    static inline Ref<SpringPosition> current; ///< the spring whose handlers are running

    Vector3 target;
    float strength = 10; ///< see BrixMath::SpringLerp
    bool worldSpace = false;
    bool ignoreTimeScale = false;
    bool updateScrollView = false; ///< updates the bars of the scroll view above it
    OnFinished onFinished;
    String callWhenFinished;

    /// Starts the object's spring, which is added if there is none. Clears onFinished.
    static Ref<SpringPosition> Begin(const Ref<GameObject>& go, const Vector3& pos, float strength);
    static void Stop(const Ref<Component>& on); ///< disables the spring of that game object, if it has one

private:
    void Start();
    void Update();
    void OnDisable();
    void NotifyListeners();
    Vector3 GetLocalPlace() const;

    Ref<GameObject> eventReceiver; ///< receives the message callWhenFinished
    Ref<Transform> mTrans;
    std::optional<Ref<Transform>> mParent; ///< from the run's first step on
    float mThreshold = 0;                  ///< the squared distance at which it snaps; 0 until the run's first step
    Vector3 mPlace;                        ///< in local space, where the last step led
    Ref<UIScrollView> mSv;
};

} // namespace UlmarEngine::Brix
