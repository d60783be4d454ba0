#include "ScriptApi/Services/Application.h"
#include "ScriptApi/Services/Debug.h"
#include "Toolkit/Core/FixedTexts.h"
#include "Toolkit/Examples/Interface/EnvelopContent.h"
#include "Toolkit/Examples/Interface/ExampleDragDropItem.h"
#include "Toolkit/Examples/Interface/ExampleDragDropSurface.h"
#include "Toolkit/Examples/Interface/LoadLevelOnClick.h"
#include "Toolkit/Examples/Interface/OpenURLOnClick.h"
#include "Toolkit/Text/UILabel.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

// --- EnvelopContent

void EnvelopContent::Describe(Description<EnvelopContent>& type) {
    type.Class<ScriptBehaviour>("EnvelopContent");
    type.Field("targetRoot", &EnvelopContent::targetRoot);
    type.Field("padLeft", &EnvelopContent::padLeft);
    type.Field("padRight", &EnvelopContent::padRight);
    type.Field("padBottom", &EnvelopContent::padBottom);
    type.Field("padTop", &EnvelopContent::padTop);
    type.Method("Start", &EnvelopContent::Start);
    type.Method("OnEnable", &EnvelopContent::OnEnable);
    type.Method("Execute", &EnvelopContent::Execute);
}

void EnvelopContent::Start() {
    mStarted = true;
    Execute();
}

void EnvelopContent::OnEnable() {
    if (mStarted) Execute();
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
    const Bounds content = parent ? BrixMath::CalculateRelativeWidgetBounds(parent, targetRoot)
                                  : BrixMath::CalculateAbsoluteWidgetBounds(targetRoot);
    const Vector3 min = content.min() + Vector3{float(padLeft), float(padBottom), 0};
    const Vector3 max = content.max() + Vector3{float(padRight), float(padTop), 0};
    widget->SetRect(min.x, min.y, max.x - min.x, max.y - min.y);
    BroadcastMessage(FixedTexts::kUpdateAnchorsMessage, SendMessageOptions::DontRequireReceiver);
}

// --- LoadLevelOnClick

void LoadLevelOnClick::Describe(Description<LoadLevelOnClick>& type) {
    type.Class<ScriptBehaviour>("LoadLevelOnClick");
    type.Field("levelName", &LoadLevelOnClick::levelName);
    type.Method("OnClick", &LoadLevelOnClick::OnClick);
}

void LoadLevelOnClick::OnClick() {
    if (!String::IsNullOrEmpty(levelName)) Application::LoadLevel(levelName);
}

// --- OpenURLOnClick

void OpenURLOnClick::Describe(Description<OpenURLOnClick>& type) {
    type.Class<ScriptBehaviour>("OpenURLOnClick");
    type.Method("OnClick", &OpenURLOnClick::OnClick);
}

void OpenURLOnClick::OnClick() {
    const Ref<UILabel> label = GetComponent<UILabel>();
    const String url = label ? label->GetUrlAtPosition(UICamera::lastWorldPosition) : String();
    if (!String::IsNullOrEmpty(url)) Application::OpenURL(url);
}

// --- ExampleDragDropItem and its surface

void ExampleDragDropSurface::Describe(Description<ExampleDragDropSurface>& type) {
    type.Class<ScriptBehaviour>("ExampleDragDropSurface");
    type.Field("rotatePlacedObject", &ExampleDragDropSurface::rotatePlacedObject);
}

void ExampleDragDropItem::Describe(Description<ExampleDragDropItem>& type) {
    type.Class<UIDragDropItem>("ExampleDragDropItem");
    type.Field("prefab", &ExampleDragDropItem::prefab);
}

void ExampleDragDropItem::OnDragDropRelease(const Ref<GameObject>& surface) {
    const Ref<ExampleDragDropSurface> ground = surface ? surface->GetComponent<ExampleDragDropSurface>() : nullptr;
    if (!ground || !prefab) {
        UIDragDropItem::OnDragDropRelease(surface);
        return;
    }
    const Ref<Transform> placed = BrixTools::AddChild(surface, prefab)->transform();
    placed->SetLocalScale(surface->transform()->localScale());
    placed->SetPosition(UICamera::lastWorldPosition);
    if (ground->rotatePlacedObject)
        placed->SetRotation(Quaternion::LookRotation(UICamera::lastHit.normal()) * Quaternion::Euler(90, 0, 0));
    BrixTools::Destroy(gameObject());
    OnDragDropEnd();
}

} // namespace UlmarEngine::Brix
