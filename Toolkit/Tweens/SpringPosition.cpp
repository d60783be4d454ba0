/*
 * Pulls an object towards a target position with a spring that slows down as it gets near, then
 * disables itself and notifies its listeners. Begin adds or redirects the spring, and Update does
 * the rest. mThreshold, mPlace and mParent carry a run from one update to the next: the distance
 * that counts as arrival, the exact place last set and the parent at that time.
 */
#include "Toolkit/Tweens/SpringPosition.h"
#include "ScriptApi/Object/Transform.h"
#include "ScriptApi/Services/Time.h"
#include "Toolkit/Core/CurrentScope.h"
#include "Toolkit/Scrolling/UIScrollView.h"
#include "Toolkit/Tweens/LegacyMessage.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void SpringPosition::Describe(Description<SpringPosition>& type) {
    type.Class<ScriptBehaviour>("SpringPosition");
    type.Field("target", &SpringPosition::target);
    type.Field("strength", &SpringPosition::strength);
    type.Field("worldSpace", &SpringPosition::worldSpace);
    type.Field("ignoreTimeScale", &SpringPosition::ignoreTimeScale);
    type.Field("updateScrollView", &SpringPosition::updateScrollView);
    type.Field("eventReceiver", &SpringPosition::eventReceiver, SerializeField());
    type.Field("callWhenFinished", &SpringPosition::callWhenFinished);
    type.Method("Start", &SpringPosition::Start);
    type.Method("Update", &SpringPosition::Update);
    type.Method("OnDisable", &SpringPosition::OnDisable);
    type.ResetStatics([] { current = nullptr; });
}

Ref<SpringPosition> SpringPosition::Begin(const Ref<GameObject>& go, const Vector3& pos, float strength) {
    const Ref<SpringPosition> spring = BrixTools::AddMissingComponent<SpringPosition>(go);
    spring->target = pos;
    spring->strength = strength;
    // Handlers belong to one run, so a caller has to set its own after Begin.
    spring->onFinished = nullptr;
    spring->mParent.reset();
    // A spring that is already moving keeps its threshold; 0 makes the next Update compute a new
    // one.
    if (!spring->enabled()) {
        spring->mThreshold = 0;
        spring->SetEnabled(true);
    }
    return spring;
}

void SpringPosition::Stop(const Ref<Component>& on) {
    if (const Ref<SpringPosition> spring = on->GetComponent<SpringPosition>()) spring->SetEnabled(false);
}

void SpringPosition::Start() {
    mTrans = transform();
    if (updateScrollView) mSv = BrixTools::FindInParents<UIScrollView>(gameObject());
}

// Forgets the parent, so that a spring enabled again under another one is not taken for having
// left its list.
void SpringPosition::OnDisable() { mParent.reset(); }

/// Anchors round a place to whole units, also on the axis that they leave free. The last, small steps would lead
/// nowhere from there.
Vector3 SpringPosition::GetLocalPlace() const {
    Vector3 place = mTrans->localPosition();
    // At 0 the run has not begun, and mPlace may stem from an earlier one.
    if (mThreshold == 0) return place;
    // If 10.4 was set and the anchors made it 10, the spring goes on from 10.4. From 10, a step of
    // 0.3 would be rounded back each time. Any other position is taken as it is.
    if (place.x == Mathf::Round(mPlace.x)) place.x = mPlace.x;
    if (place.y == Mathf::Round(mPlace.y)) place.y = mPlace.y;
    return place;
}

void SpringPosition::Update() {
    // A card that is played while the others in its hand close up stays where a script has put it.
    const Ref<Transform> parent = mTrans->parent();
    // In the first update of a run mParent is empty, so the parent is compared with itself and
    // counts as unchanged.
    const bool hasLeftList = updateScrollView && mParent.value_or(parent) != parent;
    if (hasLeftList) return SetEnabled(false);
    mParent = parent;

    constexpr float kWorldRest = 0.001f, kLocalRest = 0.00001f; // fractions of the squared distance at the start
    const float deltaTime = ignoreTimeScale ? Time::unscaledDeltaTime() : Time::deltaTime();
    const Vector3 before = worldSpace ? mTrans->position() : GetLocalPlace();
    // For a local distance of 100 the threshold is 10000 * 0.00001 = 0.1, so the object has
    // arrived about 0.32 units from the target.
    if (mThreshold == 0) mThreshold = (target - before).sqrMagnitude() * (worldSpace ? kWorldRest : kLocalRest);

    Vector3 after = Vector3::Lerp(before, target, BrixMath::SpringLerp(strength, deltaTime));
    const bool hasArrived = (target - after).sqrMagnitude() <= mThreshold;
    if (hasArrived) after = target;
    if (worldSpace)
        mTrans->SetPosition(after);
    else
        mTrans->SetLocalPosition(mPlace = after);

    if (hasArrived) {
        SetEnabled(false); // first, so that a handler can begin the next run
        NotifyListeners();
    }
    // Also runs in the update that arrives, so the scroll bars match the final position.
    if (mSv) mSv->UpdateScrollbars(true);
}

void SpringPosition::NotifyListeners() {
    const CurrentScope scope(current, this);
    // Both run inside the scope, so a listener can find this spring in current.
    if (onFinished != nullptr) onFinished();
    SendLegacyMessage(eventReceiver, callWhenFinished, this);
}

} // namespace UlmarEngine::Brix
