#include "Toolkit/Scrolling/SpringPanel.h"
#include "ScriptApi/Services/Time.h"
#include "Toolkit/Core/CurrentScope.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Scrolling/UIScrollView.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void SpringPanel::Describe(Description<SpringPanel>& type) {
    type.Class<ScriptBehaviour>("SpringPanel");
    type.Field("target", &SpringPanel::target);
    type.Field("strength", &SpringPanel::strength);
    type.Method("Start", &SpringPanel::Start);
    type.Method("Update", &SpringPanel::Update);
    type.ResetStatics([] { current = nullptr; });
}

Ref<SpringPanel> SpringPanel::Begin(const Ref<GameObject>& go, const Vector3& pos, float strength) {
    const Ref<SpringPanel> spring = BrixTools::AddMissingComponent<SpringPanel>(go);
    spring->target = pos;
    spring->strength = strength;
    spring->onFinished = nullptr;
    spring->SetEnabled(true);
    return spring;
}

void SpringPanel::Start() {
    mPanel = GetComponent<UIPanel>();
    mDrag = GetComponent<UIScrollView>();
    mTrans = transform();
}

void SpringPanel::AdvanceTowardsPosition() {
    constexpr float kArrivedSquared = 0.01f;
    const Vector3 before = mTrans->localPosition();
    Vector3 after = BrixMath::SpringLerp(before, target, strength, Time::unscaledDeltaTime());
    const bool hasArrived = (after - target).sqrMagnitude() < kArrivedSquared;
    if (hasArrived) {
        after = target;
        SetEnabled(false);
    }
    mTrans->SetLocalPosition(after);
    if (mPanel) mPanel->SetClipOffset(mPanel->clipOffset() - Vector2(after - before));
    if (mDrag) mDrag->UpdateScrollbars(false);

    if (!hasArrived || onFinished == nullptr) return;
    const CurrentScope scope(current, this);
    onFinished();
}

} // namespace UlmarEngine::Brix
