#include "Toolkit/Layout/UIRoot.h"
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/Object/Attributes.h"
#include "ScriptApi/Services/Debug.h"
#include "Toolkit/Core/FixedTexts.h"
#include "Toolkit/Core/Snapshot.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Layout/UIOrthoCamera.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

constexpr float kViewHeight = 2; // what an orthographic camera of size 1 sees, in world units
constexpr int kLeastScreenHeight = 2;

void UIRoot::Describe(Description<UIRoot>& type) {
    type.Class<ScriptBehaviour>("UIRoot", ExecuteInEditMode(), AddComponentMenu{"Brix/UI/Root"});
    type.Field("scalingStyle", &UIRoot::scalingStyle);
    type.Field("manualWidth", &UIRoot::manualWidth);
    type.Field("manualHeight", &UIRoot::manualHeight);
    type.Field("minimumHeight", &UIRoot::minimumHeight);
    type.Field("maximumHeight", &UIRoot::maximumHeight);
    type.Field("fitWidth", &UIRoot::fitWidth);
    type.Field("fitHeight", &UIRoot::fitHeight);
    type.Field("adjustByDPI", &UIRoot::adjustByDPI);
    type.Field("shrinkPortraitUI", &UIRoot::shrinkPortraitUI);
    type.Property("activeHeight", &UIRoot::activeHeight);
    type.Method("Awake", &UIRoot::Awake);
    type.Method("OnEnable", &UIRoot::OnEnable);
    type.Method("OnDisable", &UIRoot::OnDisable);
    type.Method("Start", &UIRoot::Start);
    type.Method("Update", &UIRoot::Update);
    type.ResetStatics([] {
        list = {};
        onUnitsChanged = nullptr;
    });
}

void UIRoot::Awake() { mTrans = transform(); }
void UIRoot::OnEnable() { list.Add(this); }
void UIRoot::OnDisable() { list.Remove(this); }

void UIRoot::Start() {
    const Ref<UIOrthoCamera> rival = GetComponentInChildren<UIOrthoCamera>();
    if (!rival) return UpdateScale(false);
    Debug::LogWarning("A UIRoot and a UIOrthoCamera can't both scale a UI. The UIOrthoCamera is disabled.", rival);
    rival->SetEnabled(false);
    if (const Ref<Camera> camera = rival->camera()) camera->SetOrthographicSize(1);
}

static void BroadcastToRoots(const String& funcName, const Value& param) {
    for (const Ref<UIRoot>& root : Snapshot(UIRoot::list))
        if (root->isActiveAndEnabled())
            root->BroadcastMessage(funcName, param, SendMessageOptions::DontRequireReceiver);
}

void UIRoot::Broadcast(const String& funcName) { BroadcastToRoots(funcName, Value()); }

void UIRoot::Broadcast(const String& funcName, const Value& param) {
    if (param == nullptr)
        Debug::LogError("UIRoot.Broadcast can't pass null to '" + funcName + "'. Use the form without a parameter.");
    else
        BroadcastToRoots(funcName, param);
}

// --- Scaling

void UIRoot::AddScreenHandler(const Delegate<void()>& handler) {
    UICamera::onScreenResize += handler;
    onUnitsChanged += handler;
}

void UIRoot::RemoveScreenHandler(const Delegate<void()>& handler) {
    UICamera::onScreenResize -= handler;
    onUnitsChanged -= handler;
}

UIRoot::Constraint UIRoot::constraint() const {
    if (fitWidth) return fitHeight ? Constraint::Fit : Constraint::FitWidth;
    return fitHeight ? Constraint::FitHeight : Constraint::Fill;
}

UIRoot::Scaling UIRoot::activeScaling() const {
    return scalingStyle == Scaling::ConstrainedOnMobiles ? Scaling::Constrained : scalingStyle;
}

int UIRoot::activeHeight() const {
    const Vector2 screen = BrixTools::screenSize();
    return activeScaling() == Scaling::Flexible ? FlexibleHeight(screen) : ConstrainedHeight(screen);
}

int UIRoot::FlexibleHeight(const Vector2& screen) const {
    float height = Mathf::Clamp(screen.y, float(minimumHeight), float(maximumHeight));
    if (shrinkPortraitUI && screen.y > screen.x) height /= screen.x / screen.y;
    const int rounded = Mathf::RoundToInt(height);
    return adjustByDPI ? BrixMath::AdjustByDPI(float(rounded)) : rounded;
}

int UIRoot::ConstrainedHeight(const Vector2& screen) const {
    const float aspect = screen.x / screen.y, designAspect = float(manualWidth) / float(manualHeight);
    const Constraint rule = constraint();
    const bool goesByWidth = rule == Constraint::FitWidth || (rule == Constraint::Fit && designAspect > aspect) ||
                             (rule == Constraint::Fill && designAspect < aspect);
    return goesByWidth ? Mathf::RoundToInt(float(manualWidth) / aspect) : manualHeight;
}

float UIRoot::pixelSizeAdjustment() const {
    const int height = Mathf::RoundToInt(BrixTools::screenSize().y);
    return height == -1 ? 1 : GetPixelSizeAdjustment(height);
}

float UIRoot::GetPixelSizeAdjustment(int height) const {
    height = std::max(height, kLeastScreenHeight);
    const bool isFlexible = activeScaling() == Scaling::Flexible;
    return float(isFlexible ? FlexibleHeight({BrixTools::screenSize().x, float(height)}) : activeHeight()) /
           float(height);
}

float UIRoot::GetPixelSizeAdjustment(const Ref<GameObject>& go) {
    const Ref<UIRoot> root = BrixTools::FindInParents<UIRoot>(go);
    return root ? root->pixelSizeAdjustment() : 1;
}

void UIRoot::UpdateScale(bool updateAnchors) {
    const int height = activeHeight();
    if (!mTrans || height <= 0) return;
    const Vector3 scale = Vector3::one() * (kViewHeight / float(height));
    if (mTrans->localScale().Equals(scale)) return;
    mTrans->SetLocalScale(scale);
    if (!updateAnchors) return;
    BroadcastMessage(FixedTexts::kUpdateAnchorsMessage, SendMessageOptions::DontRequireReceiver);
    if (onUnitsChanged != nullptr) onUnitsChanged();
}

} // namespace UlmarEngine::Brix
