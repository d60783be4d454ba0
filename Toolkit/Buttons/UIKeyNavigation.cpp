#include "Toolkit/Buttons/UIKeyNavigation.h"
#include "ScriptApi/Object/Transform.h"
#include "ScriptApi/Services/Time.h"
#include "Toolkit/Controls/UIPopupList.h"
#include "Toolkit/Core/UIWidget.h"
#include "Toolkit/Events/Reach.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Text/UIInput.h"
#include "Toolkit/Utilities/BrixTools.h"
#include <limits>

namespace UlmarEngine::Brix {

void UIKeyNavigation::Describe(Description<UIKeyNavigation>& type) {
    type.Class<ScriptBehaviour>("UIKeyNavigation");
    type.Field("constraint", &UIKeyNavigation::constraint);
    type.Field("onUp", &UIKeyNavigation::onUp);
    type.Field("onDown", &UIKeyNavigation::onDown);
    type.Field("onLeft", &UIKeyNavigation::onLeft);
    type.Field("onRight", &UIKeyNavigation::onRight);
    type.Field("onClick", &UIKeyNavigation::onClick);
    type.Field("onTab", &UIKeyNavigation::onTab);
    type.Field("startsSelected", &UIKeyNavigation::startsSelected);
    type.Method("Start", &UIKeyNavigation::Start);
    type.Method("OnEnable", &UIKeyNavigation::OnEnable);
    type.Method("OnDisable", &UIKeyNavigation::OnDisable);
    type.Method("OnNavigate", &UIKeyNavigation::OnNavigate);
    type.Method("OnKey", &UIKeyNavigation::OnKey);
    type.Method("OnClick", &UIKeyNavigation::OnClick);
    type.ResetStatics([] {
        list = {};
        mLastFrame = mVisits = 0;
    });
}

Ref<UIKeyNavigation> UIKeyNavigation::current() {
    const Ref<GameObject> hovered = UICamera::hoveredObject();
    return hovered ? hovered->GetComponent<UIKeyNavigation>() : nullptr;
}

static bool IsReachable(const Ref<GameObject>& go) { return BrixTools::GetActive(go) && UICamera::HasCollider(go); }
bool UIKeyNavigation::isColliderEnabled() const { return enabled() && IsReachable(gameObject()); }

void UIKeyNavigation::OnEnable() {
    list.Add(this);
    mLastVisit = 0;
    if (mStarted) Start();
}

void UIKeyNavigation::Start() {
    mStarted = true;
    if (!startsSelected || !isColliderEnabled()) return;
    NoteVisit(); // a page that fades in gets the highlight once the one before has faded out
    const bool isStillClosed = Reach::IsHidden(gameObject()) && UICamera::hoveredObject();
    if (!isStillClosed) UICamera::SetHoveredObject(gameObject());
}

void UIKeyNavigation::OnDisable() { list.Remove(this); }

// --- Neighbours

Ref<GameObject> UIKeyNavigation::GetLeft() const { return GetNeighbour(onLeft, Vector3::left()); }
Ref<GameObject> UIKeyNavigation::GetRight() const { return GetNeighbour(onRight, Vector3::right()); }
Ref<GameObject> UIKeyNavigation::GetUp() const { return GetNeighbour(onUp, Vector3::up()); }
Ref<GameObject> UIKeyNavigation::GetDown() const { return GetNeighbour(onDown, Vector3::down()); }

Ref<GameObject> UIKeyNavigation::GetNeighbour(const Ref<GameObject>& named, const Vector3& direction) const {
    constexpr float kSidewaysWeight = 2; // favours controls in the same row or column
    if (IsReachable(named)) return named;
    const bool isHorizontal = direction.x != 0;
    if (constraint == Constraint::Explicit) return nullptr;
    if (constraint == (isHorizontal ? Constraint::Vertical : Constraint::Horizontal)) return nullptr;
    return isHorizontal ? Get(direction, 1, kSidewaysWeight) : Get(direction, kSidewaysWeight, 1);
}

/// Returns the point unchanged if no event camera sees the layer.
static Vector3 ToScreen(const Vector3& point, int layer) {
    const Ref<UICamera> eventCamera = UICamera::FindCameraForLayer(layer);
    return eventCamera ? Vector3(Vector2(eventCamera->cachedCamera()->WorldToScreenPoint(point))) : point;
}

Ref<GameObject> UIKeyNavigation::Get(const Vector3& myDir, float x, float y) const {
    constexpr float kConeCosine = 0.707f; // of an angle just over 45 degrees
    // Directions are compared in screen space, since a UI in the world may be rotated.
    const int layer = gameObject()->layer();
    const Vector3 origin = ToScreen(transform()->position(), layer);
    const auto seen = [&](const Vector3& axis) {
        return (ToScreen(transform()->TransformPoint(axis), layer) - origin).normalized();
    };
    const Vector3 right = seen(Vector3::right()), up = seen(Vector3::up());
    const Vector3 direction = right * myDir.x + up * myDir.y;
    const Vector3 center = GetCenter(gameObject());

    Ref<GameObject> nearest;
    float nearestDistance = std::numeric_limits<float>::max();
    for (const Ref<UIKeyNavigation>& other : list) {
        if (&*other == this || other->constraint == Constraint::Explicit || !other->isColliderEnabled()) continue;
        const Vector3 offset = GetCenter(other->gameObject()) - center;
        if (Vector3::Dot(direction, offset.normalized()) < kConeCosine) continue;
        const float distance = Vector2(Vector3::Dot(offset, right) * x, Vector3::Dot(offset, up) * y).sqrMagnitude();
        if (distance > nearestDistance || Reach::IsOutOfReach(other->gameObject())) continue;
        nearest = other->gameObject();
        nearestDistance = distance;
    }
    return nearest;
}

Vector3 UIKeyNavigation::GetCenter(const Ref<GameObject>& go) {
    Vector3 center = go->transform()->position();
    if (const Ref<UIWidget> widget = go->GetComponent<UIWidget>()) {
        const auto corners = widget->worldCorners();
        center = (corners[0] + corners[2]) * 0.5f;
    }
    return ToScreen(center, go->layer());
}

// --- Events

// Returns true once a frame: otherwise the newly hovered object would handle the same key press.
bool UIKeyNavigation::ClaimFrame() {
    if (UIPopupList::isOpen() || mLastFrame == Time::frameCount()) return false;
    mLastFrame = Time::frameCount();
    return true;
}

void UIKeyNavigation::OnNavigate(KeyCode key) {
    if (!ClaimFrame()) return;
    Ref<GameObject> next;
    switch (key) {
    case KeyCode::UpArrow: next = GetUp(); break;
    case KeyCode::DownArrow: next = GetDown(); break;
    case KeyCode::LeftArrow: next = GetLeft(); break;
    case KeyCode::RightArrow: next = GetRight(); break;
    default: break;
    }
    if (next) UICamera::SetHoveredObject(next);
}

Ref<GameObject> UIKeyNavigation::GetTabTarget() const {
    using Self = UIKeyNavigation;
    constexpr std::array kForward{&Self::GetRight, &Self::GetDown, &Self::GetUp, &Self::GetLeft};
    constexpr std::array kBackward{&Self::GetLeft, &Self::GetUp, &Self::GetDown, &Self::GetRight};
    if (onTab) return onTab;
    const bool isBackward = UICamera::GetKey(KeyCode::LeftShift) || UICamera::GetKey(KeyCode::RightShift);
    for (const auto search : isBackward ? kBackward : kForward)
        if (const Ref<GameObject> found = (this->*search)()) return found;
    return nullptr;
}

void UIKeyNavigation::OnKey(KeyCode key) {
    if (!ClaimFrame() || key != KeyCode::Tab) return;
    const Ref<GameObject> next = GetTabTarget();
    if (!next) return;
    const Ref<UIInput> input = next->GetComponent<UIInput>();
    UICamera::SetCurrentScheme(UICamera::ControlScheme::Controller);
    UICamera::SetHoveredObject(next);
    if (input) input->SetIsSelected(true);
}

void UIKeyNavigation::OnClick() {
    if (BrixTools::GetActive(onClick)) UICamera::SetHoveredObject(onClick);
}

} // namespace UlmarEngine::Brix
