#include "Toolkit/Examples/Interface/EnvelopContent.h"
#include "ScriptApi/Services/Debug.h"
#include "Toolkit/Core/FixedTexts.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void EnvelopContent::Describe(Description<EnvelopContent>& type) {
    type.Class<ScriptBehaviour>("EnvelopContent");
    type.Field("targetRoot", &EnvelopContent::targetRoot);
    type.Field("padLeft", &EnvelopContent::padLeft);
    type.Field("padRight", &EnvelopContent::padRight);
    type.Field("padBottom", &EnvelopContent::padBottom);
    type.Field("padTop", &EnvelopContent::padTop);
    type.Method("Start", &EnvelopContent::Start);
    type.Method("OnEnable", &EnvelopContent::OnEnable);
    type.Method("Update", &EnvelopContent::Update);
    type.Method("Execute", &EnvelopContent::Execute);
}

void EnvelopContent::Start() {
    mStarted = true;
    Execute();
    if (std::exchange(mHadSpace, false)) mWaitsForSpace = true; // localised texts may start after this, and grow
}

void EnvelopContent::OnEnable() {
    if (mStarted) Execute();
}

void EnvelopContent::Update() {
    if (!mWaitsForSpace) return;
    // In the first frame with space, tables and anchors still arrange the content.
    if (std::exchange(mHadSpace, BrixTools::HasSpace(transform()->parent()))) Execute();
}

void EnvelopContent::Execute() {
    const Ref<UIWidget> widget = GetComponent<UIWidget>();
    if (!widget || !targetRoot) return;
    if (targetRoot == transform()) {
        Debug::LogError("EnvelopContent can't envelop itself: make targetRoot a sibling", this);
        return;
    }
    if (BrixTools::IsChild(targetRoot, transform())) {
        Debug::LogError("EnvelopContent can't envelop what it is part of: make targetRoot a sibling", this);
        return;
    }
    const Ref<Transform> parent = transform()->parent();
    mHadSpace = BrixTools::HasSpace(parent);
    mWaitsForSpace = !mHadSpace;
    if (mWaitsForSpace) return;
    UIRect::FollowAnchors(targetRoot->gameObject());
    const Bounds content = parent ? BrixMath::CalculateRelativeWidgetBounds(parent, targetRoot)
                                  : BrixMath::CalculateAbsoluteWidgetBounds(targetRoot);
    const Vector3 min = content.min() + Vector3{float(padLeft), float(padBottom), 0};
    const Vector3 max = content.max() + Vector3{float(padRight), float(padTop), 0};
    widget->SetRect(min.x, min.y, max.x - min.x, max.y - min.y);
    BroadcastMessage(FixedTexts::kUpdateAnchorsMessage, SendMessageOptions::DontRequireReceiver);
}

} // namespace UlmarEngine::Brix
