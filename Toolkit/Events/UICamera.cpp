// The list of event cameras, their update, the control scheme and the list of pointers.
#include "Toolkit/Events/UICamera.h"
#include "ScriptApi/Graphics/Screen.h"
#include "ScriptApi/Input/Input.h"
#include "ScriptApi/Object/Attributes.h"
#include "ScriptApi/Services/Application.h"
#include "Toolkit/Controls/UIPopupList.h"
#include "Toolkit/Core/FixedTexts.h"
#include "Toolkit/Events/EventMessages.h"
#include "Toolkit/Events/Reach.h"
#include "Toolkit/Layout/UIRoot.h"
#include "Toolkit/Utilities/BrixDebug.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"
#include "Toolkit/Utilities/RealTime.h"

namespace UlmarEngine::Brix {

using namespace EventMessages;

/// A finger has also moved the mouse, which must not take over from a controller for that.
static constexpr int kMouseFramesIgnored = 2;

void UICamera::ResetStatics() {
    list.Release();
    GetKeyDown = &Input::GetKeyDown;
    GetKeyUp = &Input::GetKeyUp;
    GetKey = &Input::GetKey;
    GetAxis = mEngineAxis = &Input::GetAxis;
    GetAnyKeyDown = nullptr;
    GetInputTouchCount = nullptr;
    GetInputTouch = nullptr;
    onClick = onDoubleClick = onDragStart = onDragEnd = nullptr;
    onHover = onPress = onSelect = onTooltip = nullptr;
    onScroll = nullptr;
    onDrag = onPan = nullptr;
    onDragOver = onDragOut = onDrop = nullptr;
    onKey = onNavigate = nullptr;
    onMouseMove = nullptr;
    onScreenResize = onCustomInput = onSchemeChange = nullptr;

    current = nullptr;
    currentCamera = nullptr;
    currentTouch = nullptr;
    currentTouchID = kNoTouchID;
    controller = New<MouseOrTouch>();
    for (Ref<MouseOrTouch>& button : mMouse) button = New<MouseOrTouch>();
    activeTouches = {};
    mTouchIDs = {};
    fallThrough = mGenericHandler = mTooltip = mRayHitObject = mHover = mSelected = nullptr;
    lastWorldPosition = {};
    mLastPos = {};
    lastHit = {};
    mLastScheme = ControlScheme::Mouse;
    mCurrentKey = KeyCode::Alpha0;
    showTooltips = mUsingTouchEvents = true;
    isDragging = mDisableController = mInputFocus = mHidesCursor = false;
    mWidth = mHeight = mNotifying = 0;
    mTooltipTime = mNextEvent = 0;
    mSteeringAxis = nullptr;
}

void UICamera::MouseOrTouch::Describe(Description<MouseOrTouch>& type) {
    type.Class<ScriptObject>("UICamera+MouseOrTouch");
}

void UICamera::Describe(Description<UICamera>& type) {
    type.Class<ScriptBehaviour>("UICamera", ExecuteInEditMode(), RequireComponent{&TypeOf<Camera>()},
                                AddComponentMenu{"Brix/UI/Brix Event System (UICamera)"});
    type.Field("eventType", &UICamera::eventType);
    type.Field("eventsGoToColliders", &UICamera::eventsGoToColliders);
    type.Field("eventReceiverMask", &UICamera::eventReceiverMask);
    type.Field("debug", &UICamera::debug);
    type.Field("useMouse", &UICamera::useMouse);
    type.Field("useTouch", &UICamera::useTouch);
    type.Field("allowMultiTouch", &UICamera::allowMultiTouch);
    type.Field("useKeyboard", &UICamera::useKeyboard);
    type.Field("useController", &UICamera::useController);
    type.Field("stickyTooltip", &UICamera::stickyTooltip);
    type.Field("tooltipDelay", &UICamera::tooltipDelay);
    type.Field("longPressTooltip", &UICamera::longPressTooltip);
    type.Field("mouseDragThreshold", &UICamera::mouseDragThreshold);
    type.Field("mouseClickThreshold", &UICamera::mouseClickThreshold);
    type.Field("touchDragThreshold", &UICamera::touchDragThreshold);
    type.Field("touchClickThreshold", &UICamera::touchClickThreshold);
    type.Field("rangeDistance", &UICamera::rangeDistance);
    type.Field("horizontalAxisName", &UICamera::horizontalAxisName);
    type.Field("verticalAxisName", &UICamera::verticalAxisName);
    type.Field("horizontalPanAxisName", &UICamera::horizontalPanAxisName);
    type.Field("verticalPanAxisName", &UICamera::verticalPanAxisName);
    type.Field("scrollAxisName", &UICamera::scrollAxisName);
    type.Field("commandClick", &UICamera::commandClick);
    type.Field("submitKey0", &UICamera::submitKey0);
    type.Field("submitKey1", &UICamera::submitKey1);
    type.Field("cancelKey0", &UICamera::cancelKey0);
    type.Field("cancelKey1", &UICamera::cancelKey1);
    type.Field("autoHideCursor", &UICamera::autoHideCursor);
    type.Method("Awake", &UICamera::Awake);
    type.Method("OnEnable", &UICamera::OnEnable);
    type.Method("OnDisable", &UICamera::OnDisable);
    type.Method("Start", &UICamera::Start);
    type.Method("Update", &UICamera::Update);
    type.Method("LateUpdate", &UICamera::LateUpdate);
    type.ResetStatics(ResetStatics);
    ResetStatics();
}

UICamera::UICamera()
    : horizontalAxisName(FixedTexts::kHorizontalAxis),
      verticalAxisName(FixedTexts::kVerticalAxis),
      scrollAxisName(FixedTexts::kScrollAxis) {}

// ---- The event cameras

const Ref<Camera>& UICamera::cachedCamera() { return mCam ? mCam : mCam = camera(); }

int UICamera::CompareFunc(const Ref<UICamera>& a, const Ref<UICamera>& b) {
    if (!a->cachedCamera() || !b->cachedCamera()) return 0;
    const float depthA = a->cachedCamera()->depth(), depthB = b->cachedCamera()->depth();
    return depthA < depthB ? 1 : depthA > depthB ? -1 : 0;
}

Ref<UICamera> UICamera::first() { return list.size > 0 ? list[0] : nullptr; }

Ref<UICamera> UICamera::eventHandler() {
    for (const Ref<UICamera>& candidate : list)
        if (candidate && candidate->isActiveAndEnabled()) return candidate;
    return nullptr;
}

bool UICamera::handlesEvents() const { return eventHandler().Record() == &Record(); }

Ref<Camera> UICamera::mainCamera() {
    const Ref<UICamera> handler = eventHandler();
    return handler ? handler->cachedCamera() : nullptr;
}

Ref<UICamera> UICamera::FindCameraForLayer(int layer) {
    const uint32_t bit = 1u << (layer & 31);
    for (const Ref<UICamera>& candidate : list)
        if (candidate && candidate->cachedCamera() && (uint32_t(candidate->cachedCamera()->cullingMask()) & bit))
            return candidate;
    return nullptr;
}

// ---- Life

void UICamera::Awake() {
    mWidth = Screen::width();
    mHeight = Screen::height();
    SetCurrentScheme(ControlScheme::Touch);
    mLastPos = Input::mousePosition();
    for (int button = 0; button < kMouseButtonCount; ++button) {
        mMouse[button]->pos = mLastPos;
        if (button > 0) mMouse[button]->lastPos = mLastPos;
    }
}

void UICamera::OnEnable() {
    list.Add(this);
    list.Sort(CompareFunc);
}

void UICamera::OnDisable() {
    list.Remove(this);
    if (list.size == 0 && std::exchange(mHidesCursor, false)) Screen::SetShowCursor(true); // nobody else would
}

void UICamera::Start() {
    const Ref<Camera> eye = cachedCamera();
    if (eye && eventType != EventType::World_3D) eye->SetTransparencySortMode(TransparencySortMode::Orthographic);
    if (!Application::isPlaying()) return;

    if (!fallThrough) {
        const Ref<UIRoot> root = BrixTools::FindInParents<UIRoot>(gameObject());
        const Ref<Transform> parent = transform()->parent();
        fallThrough = root ? root->gameObject() : parent ? parent->gameObject() : gameObject();
    }
    if (eye) eye->SetEventMask(0); // spares the engine the raycasts for its own mouse messages
}

void UICamera::Update() {
    if (!handlesEvents()) return;
    current = this;
    BrixDebug::SetDebugRaycast(debug);

    if (useTouch)
        ProcessTouches();
    else if (useMouse)
        ProcessMouse();
    if (onCustomInput != nullptr) onCustomInput();
    if (TakesKeys()) ProcessOthers();
    if (useMouse && mHover) ProcessHoveredObject();
    if (mTooltip && !mTooltip->activeInHierarchy()) HideTooltip();

    current = nullptr;
    currentTouchID = kNoTouchID;
}

/// Sends the scroll wheel's movement, and shows the tooltip when it is due, or at once while Shift is held.
void UICamera::ProcessHoveredObject() {
    const float scroll = ReadAxis(scrollAxisName);
    if (scroll != 0) Raise(onScroll, kOnScroll, mHover, scroll);

    if (!showTooltips || mTooltipTime == 0 || UIPopupList::isOpen() || mMouse[0]->dragged) return;
    if (mTooltipTime < RealTime::time() || GetKey(KeyCode::LeftShift) || GetKey(KeyCode::RightShift)) {
        UseMouseButton(0);
        ShowTooltip(mHover);
        currentTouch = nullptr; // or a key that goes down now would press its button without a release
    }
}

void UICamera::LateUpdate() {
    if (!handlesEvents()) return;
    // Camera depths may have changed. Sorted during Update, two cameras could handle the same frame's input.
    list.Sort(CompareFunc);
    if (mWidth == Screen::width() && mHeight == Screen::height()) return;
    mWidth = Screen::width();
    mHeight = Screen::height();
    UIRoot::Broadcast(FixedTexts::kUpdateAnchorsMessage);
    if (onScreenResize != nullptr) onScreenResize();
}

// ---- The control scheme

bool UICamera::disableController() { return mDisableController && !UIPopupList::isOpen(); }

UICamera::ControlScheme UICamera::FindScheme(KeyCode key) {
    if (key == KeyCode::None) return ControlScheme::Touch;
    if (key >= KeyCode::JoystickButton0) return ControlScheme::Controller;
    if (key >= KeyCode::Mouse0) return ControlScheme::Mouse;
    // The keyboard goes along with any device. What is highlighted beside fingers, which highlight nothing themselves,
    // is what a window begins with, and waits for the keys.
    if (mLastScheme != ControlScheme::Touch) return mLastScheme;
    return BrixTools::GetActive(mHover) && !Reach::IsOutOfReach(mHover) ? ControlScheme::Controller
                                                                        : ControlScheme::Touch;
}

void UICamera::SetCurrentScheme(ControlScheme scheme) {
    switch (scheme) {
    case ControlScheme::Mouse: SetCurrentKey(KeyCode::Mouse0); break;
    case ControlScheme::Touch: SetCurrentKey(KeyCode::None); break;
    case ControlScheme::Controller: SetCurrentKey(KeyCode::JoystickButton0); break;
    default: SetCurrentKey(KeyCode::Alpha0); break;
    }
    mLastScheme = scheme;
}

void UICamera::SetCurrentKey(KeyCode key) {
    mCurrentKey = key;
    const ControlScheme scheme = FindScheme(key), before = std::exchange(mLastScheme, scheme);
    if (before == scheme) return;

    HideTooltip();
    if (scheme == ControlScheme::Controller) mMouse[0]->ignoreDelta = kMouseFramesIgnored;
    // Its movement brings the cursor back. Whether it is locked is the game's business.
    const Ref<UICamera> handler = eventHandler();
    const bool hidesCursor = scheme == ControlScheme::Controller && handler && handler->autoHideCursor;
    if (std::exchange(mHidesCursor, hidesCursor) != hidesCursor) Screen::SetShowCursor(!hidesCursor);
    if (onSchemeChange != nullptr) onSchemeChange();
}

// ---- The current event

Ray UICamera::currentRay() {
    return currentCamera && currentTouch ? currentCamera->ScreenPointToRay(currentTouch->pos) : Ray();
}

Vector2 UICamera::lastEventPosition() {
    const Ref<GameObject> hovered = currentScheme() == ControlScheme::Controller ? hoveredObject() : nullptr;
    const Ref<Camera> eye = hovered ? BrixTools::FindCameraForLayer(hovered->layer()) : nullptr;
    if (!eye) return mLastPos;
    return eye->WorldToScreenPoint(BrixMath::CalculateAbsoluteWidgetBounds(hovered->transform()).center);
}

// ---- Pointers

static bool IsPartOfUI(const Ref<GameObject>& go) {
    return go && go != UICamera::fallThrough && BrixTools::FindInParents<UIRoot>(go);
}

float UICamera::MouseOrTouch::deltaTime() const { return RealTime::time() - pressTime; }
bool UICamera::MouseOrTouch::isOverUI() const { return IsPartOfUI(current); }

bool UICamera::isOverUI() {
    if (currentTouch) return currentTouch->isOverUI();
    for (const Ref<MouseOrTouch>& touch : activeTouches)
        if (IsPartOfUI(touch->pressed)) return true;
    const bool isMouseInUse = currentScheme() != ControlScheme::Touch; // else what it was over may be long gone
    return (isMouseInUse && IsPartOfUI(mMouse[0]->current)) || IsPartOfUI(controller->pressed);
}

template <class P> int UICamera::CountPointers(P matches) {
    return int(std::ranges::count_if(activeTouches, matches) + std::ranges::count_if(mMouse, matches)) +
           int(matches(controller));
}

bool UICamera::IsPressed(const Ref<GameObject>& go) {
    return CountPointers([&](const Ref<MouseOrTouch>& pointer) { return pointer->pressed == go; }) > 0;
}

int UICamera::CountInputSources() {
    return CountPointers([](const Ref<MouseOrTouch>& pointer) { return bool(pointer->pressed); });
}

int UICamera::dragCount() {
    return CountPointers([](const Ref<MouseOrTouch>& pointer) { return bool(pointer->dragged); });
}

Ref<UICamera::MouseOrTouch> UICamera::GetMouse(int button) {
    if (button < 0 || button >= kMouseButtonCount) ThrowIndexOutOfRange();
    return mMouse[button];
}

void UICamera::UseMouseButton(int button) {
    currentTouch = mMouse[button];
    currentTouchID = -1 - button;
}

Ref<UICamera::MouseOrTouch> UICamera::GetTouch(int id, bool createIfMissing) {
    if (id < 0) return GetMouse(-1 - id);
    if (const int index = mTouchIDs.IndexOf(id); index >= 0) return activeTouches[index];
    if (!createIfMissing) return nullptr;

    const Ref<MouseOrTouch> touch = New<MouseOrTouch>();
    touch->pressTime = RealTime::time();
    activeTouches.Add(touch);
    mTouchIDs.Add(id);
    return touch;
}

void UICamera::RemoveTouch(int id) {
    const int index = mTouchIDs.IndexOf(id);
    if (index < 0) return;
    mTouchIDs.RemoveAt(index);
    activeTouches.RemoveAt(index);
}

} // namespace UlmarEngine::Brix
