#include "Toolkit/Core/UIWidget.h"
#include "ScriptApi/Graphics/QualitySettings.h"
#include "ScriptApi/Object/Attributes.h"
#include "ScriptApi/Services/Application.h"
#include "ScriptApi/Services/Debug.h"
#include "ScriptApi/Services/Time.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

constexpr int kRaycastDepthsPerPanel = 1000;
constexpr float kLeastSqrMove = 0.000001f; // a corner's movement in the panel's units; less is ignored
constexpr float kLeastLegacyScale = 8;     // old scenes stored a widget's size as its scale, which is longer than this

void UIWidget::Describe(Description<UIWidget>& type) {
    type.Class<UIRect>("UIWidget", ExecuteInEditMode(), AddComponentMenu{"Brix/UI/Brix Widget"});
    type.Field("mColor", &UIWidget::mColor, SerializeField(), HideInInspector());
    type.Field("mPivot", &UIWidget::mPivot, SerializeField(), HideInInspector());
    type.Field("mWidth", &UIWidget::mWidth, SerializeField(), HideInInspector());
    type.Field("mHeight", &UIWidget::mHeight, SerializeField(), HideInInspector());
    type.Field("mDepth", &UIWidget::mDepth, SerializeField(), HideInInspector());
    type.Field("autoResizeBoxCollider", &UIWidget::autoResizeBoxCollider);
    type.Field("hideIfOffScreen", &UIWidget::hideIfOffScreen);
    type.Field("keepAspectRatio", &UIWidget::keepAspectRatio);
    type.Field("aspectRatio", &UIWidget::aspectRatio);
    type.Property("width", &UIWidget::width, &UIWidget::SetWidth);
    type.Property("height", &UIWidget::height, &UIWidget::SetHeight);
    type.Property("pivot", &UIWidget::pivot, &UIWidget::SetPivot);
    type.Property("rawPivot", &UIWidget::rawPivot, &UIWidget::SetRawPivot);
    type.Property("color", &UIWidget::color, &UIWidget::SetColor);
    type.Property("depth", &UIWidget::depth, &UIWidget::SetDepth);
    type.Property("drawRegion", &UIWidget::drawRegion, &UIWidget::SetDrawRegion);
    type.Property("border", &UIWidget::border, &UIWidget::SetBorder);
    type.Property("material", &UIWidget::material, &UIWidget::SetMaterial);
    type.Property("mainTexture", &UIWidget::mainTexture, &UIWidget::SetMainTexture);
    type.Property("shader", &UIWidget::shader, &UIWidget::SetShader);
    type.Property("isVisible", &UIWidget::isVisible);
    type.Method("SetDimensions", &UIWidget::SetDimensions);
    type.Method("MakePixelPerfect", &UIWidget::MakePixelPerfect);
    type.Method("MarkAsChanged", &UIWidget::MarkAsChanged);
    type.Method("ResizeCollider", &UIWidget::ResizeCollider);
    type.Method("OnDestroy", &UIWidget::OnDestroy);
    type.Method("OnApplicationPause", &UIWidget::OnApplicationPause);
    type.Method("OnDidApplyAnimationProperties", &UIWidget::OnDidApplyAnimationProperties);
}

// Messages

void UIWidget::Awake() {
    UIRect::Awake();
    mPlayMode = Application::isPlaying();
}

void UIWidget::OnInit() {
    UIRect::OnInit();
    RemoveFromPanel();
    mMoved = true;
    const bool hasDefaultSize = mWidth == kDefaultSize && mHeight == kDefaultSize;
    if (hasDefaultSize && cachedTransform()->localScale().magnitude() > kLeastLegacyScale) {
        UpgradeFrom265();
        mTrans->SetLocalScale(Vector3::one());
    }
    Update();
}

void UIWidget::OnStart() { CreatePanel(); }

void UIWidget::OnUpdate() {
    if (!panel) CreatePanel();
}

void UIWidget::OnDisable() {
    RemoveFromPanel();
    UIRect::OnDisable();
}

void UIWidget::OnDestroy() { RemoveFromPanel(); }

void UIWidget::OnApplicationPause(bool paused) {
    if (!paused) MarkAsChanged();
}

// Looks

void UIWidget::SetColor(const Color& color) {
    if (mColor == color) return;
    const bool alphaChanges = mColor.a != color.a;
    mColor = color;
    Invalidate(alphaChanges);
}

void UIWidget::SetAlpha(float alpha) {
    if (mColor.a == alpha) return;
    mColor.a = alpha;
    Invalidate(true);
}

Color UIWidget::GetVertexColor(bool premultiplied) const {
    Color c(mColor.r, mColor.g, mColor.b, finalAlpha);
    if (premultiplied) c = BrixTools::ApplyPMA(c);
    if (QualitySettings::activeColorSpace() == ColorSpace::Linear)
        for (float* channel : {&c.r, &c.g, &c.b, &c.a}) *channel = Mathf::GammaToLinearSpace(*channel);
    return c;
}

Ref<Texture> UIWidget::mainTexture() {
    const Ref<Material> used = material();
    return used ? used->mainTexture() : nullptr;
}

Ref<Shader> UIWidget::shader() {
    const Ref<Material> used = material();
    return used ? used->shader() : nullptr;
}

void UIWidget::SetMaterial(const Ref<Material>&) { ThrowNoSetter("material"); }
void UIWidget::SetMainTexture(const Ref<Texture>&) { ThrowNoSetter("mainTexture"); }
void UIWidget::SetShader(const Ref<Shader>&) { ThrowNoSetter("shader"); }

void UIWidget::ThrowNoSetter(const char* property) const {
    throw NotImplementedException(GetType().name + " has no " + property + " setter.");
}

void UIWidget::SetOnRender(const UIDrawCall::OnRenderCallback& callback) {
    if (mOnRender == callback) return;
    if (drawCall) drawCall->onRender -= mOnRender;
    mOnRender = callback;
    if (drawCall) drawCall->onRender += mOnRender;
}

// Order

void UIWidget::SetDepth(int depth) {
    if (mDepth == depth) return;
    if (panel) panel->RemoveWidget(this);
    mDepth = depth;
    if (!panel) return;
    panel->AddWidget(this);
    if (!Application::isPlaying()) {
        panel->SortWidgets();
        panel->RebuildAllDrawCalls();
    }
}

int UIWidget::raycastDepth() {
    if (!CreatePanel()) return mDepth;
    const int64_t depth = mDepth + int64_t(panel->depth()) * kRaycastDepthsPerPanel;
    return int(std::clamp<int64_t>(depth, INT32_MIN, INT32_MAX));
}

int UIWidget::PanelCompareFunc(const Ref<UIWidget>& left, const Ref<UIWidget>& right) {
    if (left->mDepth != right->mDepth) return left->mDepth < right->mDepth ? -1 : 1;
    const Ref<Material> leftMaterial = left->material(), rightMaterial = right->material();
    if (leftMaterial == rightMaterial) return 0;
    if (!leftMaterial) return 1;
    if (!rightMaterial) return -1;
    return leftMaterial->GetInstanceID() < rightMaterial->GetInstanceID() ? -1 : 1;
}

int UIWidget::FullCompareFunc(const Ref<UIWidget>& left, const Ref<UIWidget>& right) {
    // A new widget joins its panel only when it starts.
    const auto findPanel = [](const Ref<UIWidget>& w) { return w->panel ? w->panel : UIPanel::Find(w->transform()); };
    const int byPanel = UIPanel::CompareFunc(findPanel(left), findPanel(right));
    return byPanel != 0 ? byPanel : PanelCompareFunc(left, right);
}

// Alpha and visibility

bool UIWidget::isVisible() {
    return mIsVisibleByPanel && mIsVisibleByAlpha && mIsInFront && finalAlpha > kInvisibleAlpha &&
           BrixTools::GetActive(this);
}

float UIWidget::CalculateFinalAlpha(int frameID) {
    if (mAlphaFrameID != frameID) {
        mAlphaFrameID = frameID;
        UpdateFinalAlpha(frameID);
    }
    return finalAlpha;
}

void UIWidget::UpdateFinalAlpha(int frameID) {
    finalAlpha = mIsVisibleByAlpha && mIsInFront ? CalculateCumulativeAlpha(frameID) : 0;
}

float UIWidget::CalculateCumulativeAlpha(int frameID) {
    const Ref<UIRect>& above = parent();
    return above ? above->CalculateFinalAlpha(frameID) * mColor.a : mColor.a;
}

bool UIWidget::UpdateVisibility(bool visibleByAlpha, bool visibleByPanel) {
    if (mIsVisibleByAlpha == visibleByAlpha && mIsVisibleByPanel == visibleByPanel) return false;
    mIsVisibleByAlpha = visibleByAlpha;
    mIsVisibleByPanel = visibleByPanel;
    mChanged = true;
    mAlphaFrameID = -1; // a child may have asked for the final alpha before the widget was shown again
    return true;
}

// Changes

void UIWidget::Invalidate(bool includeChildren) {
    mChanged = true;
    mAlphaFrameID = -1;
    if (!panel) return;

    const int frame = Time::frameCount();
    const bool isCulled = (hideIfOffScreen || panel->hasCumulativeClipping()) && !panel->IsVisible(this);
    UpdateVisibility(CalculateCumulativeAlpha(frame) > kInvisibleAlpha, !isCulled);
    UpdateFinalAlpha(frame);
    if (includeChildren) UIRect::Invalidate(true);
}

void UIWidget::MarkAsChanged() {
    if (!BrixTools::GetActive(this)) return;
    mChanged = true;
    if (panel && !mPlayMode) { // only a playing game polls the flag every frame
        SetDirty();
        CheckLayer();
    }
}

void UIWidget::SetDirty() {
    if (drawCall)
        drawCall->isDirty = true;
    else if (isVisible() && hasVertices())
        CreatePanel();
}

// The panel

Ref<UIPanel> UIWidget::CreatePanel() {
    if (!mStarted || panel || !BrixTools::GetActive(this)) return panel;
    panel = UIPanel::Find(cachedTransform(), true, cachedGameObject()->layer());
    if (!panel) return nullptr;

    UIRect::ParentHasChanged(); // UIPanel::Find may have put the widget below a new panel
    mMoved = true;              // its vertices may be in another panel's space
    panel->AddWidget(this);
    CheckLayer();
    Invalidate(true);
    return panel;
}

void UIWidget::RemoveFromPanel() {
    if (panel) panel->RemoveWidget(this);
    panel = nullptr;
    drawCall = nullptr;
}

void UIWidget::ChangeDrawCall() {
    RemoveFromPanel();
    CreatePanel();
    MarkAsChanged();
}

void UIWidget::ParentHasChanged() {
    UIRect::ParentHasChanged();
    if (!panel || UIPanel::Find(cachedTransform(), true, cachedGameObject()->layer()) == panel) return;
    RemoveFromPanel();
    CreatePanel();
}

void UIWidget::CheckLayer() {
    if (!panel) return;
    const int layer = panel->cachedGameObject()->layer();
    if (cachedGameObject()->layer() == layer) return;
    Debug::LogWarning("The widget '" + name() + "' is moved to its panel's layer. To have it on another, give it a " +
                          "panel of its own.",
                      this);
    mGo->SetLayer(layer);
    ResetAndUpdateAnchors(); // another camera draws it now
}

bool UIWidget::UpdateTransform(int) {
    mPlayMode = Application::isPlaying();
    const Ref<Transform>& own = cachedTransform();
    if (mMoved || (!panel->widgetsAreStatic && own->hasChanged())) {
        mMatrixFrame = -1;
        own->SetHasChanged(false);
        const auto [left, bottom, right, top] = LocalEdges();
        const Vector3 v0 = panel->worldToLocal.MultiplyPoint3x4(own->TransformPoint(left, bottom, 0));
        const Vector3 v1 = panel->worldToLocal.MultiplyPoint3x4(own->TransformPoint(right, top, 0));
        if (mMoved || (v0 - mOldV0).sqrMagnitude() > kLeastSqrMove || (v1 - mOldV1).sqrMagnitude() > kLeastSqrMove) {
            mMoved = true;
            mOldV0 = v0;
            mOldV1 = v1;
        }
    }
    if (mMoved && onChange != nullptr) onChange();
    return mMoved || mChanged;
}

bool UIWidget::UpdateGeometry(int frame) {
    const float newAlpha = CalculateFinalAlpha(frame);
    if (mIsVisibleByAlpha && mLastAlpha != newAlpha) mChanged = true;
    mLastAlpha = newAlpha;
    if (!mChanged && !mMoved) return false;

    const bool hadVertices = hasVertices();
    if (mChanged) {
        if (fillGeometry) geometry.Clear();
        if (fillGeometry && mIsVisibleByAlpha && newAlpha > kInvisibleAlpha && shader())
            OnFill(geometry.verts, geometry.uvs, geometry.cols);
    }
    mChanged = false;
    mMoved = false;
    if (hasVertices() && panel) TransformGeometry(frame); // onPostFill may have removed the widget from its panel
    return hadVertices || hasVertices();
}

void UIWidget::TransformGeometry(int frame) {
    if (mMatrixFrame != frame) {
        mMatrixFrame = frame;
        mLocalToPanel = panel->worldToLocal * cachedTransform()->localToWorldMatrix();
    }
    geometry.ApplyTransform(mLocalToPanel, panel->generateNormals);
}

} // namespace UlmarEngine::Brix
