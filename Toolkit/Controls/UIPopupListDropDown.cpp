/*
 * Builds the drop-down of a popup list, places it beside its control or the pointer, animates it,
 * and takes it away again. Show runs the steps in a fixed order, since each uses results of
 * earlier ones: the background gives the borders, the labels give the width and height, and these
 * decide the side and the final place. The widgets are children of mChild, so placing moves that
 * one object while the opening tweens move and scale the widgets inside it. A coroutine then
 * watches the selection and calls CloseSelf, which releases the shared state at once, though the
 * old object may still be fading.
 */
#include "ScriptApi/Physics/BoxCollider.h"
#include "ScriptApi/Physics/BoxCollider2D.h"
#include "ScriptApi/Physics/Rigidbody.h"
#include "ScriptApi/Physics/Rigidbody2D.h"
#include "ScriptApi/Services/Debug.h"
#include "ScriptApi/Services/Time.h"
#include "Toolkit/Controls/UIPopupList.h"
#include "Toolkit/Core/WholeUnits.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Events/UIEventListener.h"
#include "Toolkit/Images/UISprite.h"
#include "Toolkit/Layout/UIRoot.h"
#include "Toolkit/Localization/Localization.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Text/UIFont.h"
#include "Toolkit/Text/UILabel.h"
#include "Toolkit/Tweens/TweenColor.h"
#include "Toolkit/Tweens/TweenPosition.h"
#include "Toolkit/Tweens/TweenScale.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

// The drop-down's origin is the top left corner of its first row, and its rows run down from there. Borders are
// (left, bottom, right, top).

void UIPopupList::Show() {
    // A call while this list is open closes it. If another list is open, nothing happens, since
    // CloseSelf ignores a list that isn't current.
    if (!isActiveAndEnabled() || mChild || !atlas || !isValid() || items.empty()) {
        OnSelect(false);
        return;
    }
    mLabelList.Clear();
    const Ref<GameObject> hovered = UICamera::hoveredObject(), opener = hovered ? hovered : gameObject();
    // A tap has selected the list already. Selecting it again would hover over it, and no finger ends that.
    if (UICamera::currentScheme() != UICamera::ControlScheme::Touch || UICamera::selectedObject() != opener)
        UICamera::SetSelectedObject(opener);
    // Reads the selection back, as this is the object whose loss closes the drop-down. CloseSelf
    // clears mSelection but leaves source for the handlers and later readers.
    source = mSelection = UICamera::selectedObject();
    if (!source) {
        Debug::LogError("A popup list needs a selected object to open beside", this);
        return;
    }
    mOpenFrame = Time::frameCount();
    if (!mPanel) mPanel = UIPanel::Find(transform());
    if (!mPanel) return;

    const Bounds anchor = GetAnchorBox();
    // A provisional place: OpensAbove looks at where this point lies on the screen, and
    // PlaceDropDown sets the final one.
    CreateDropDown(anchor.min());
    mSelectionWatch = StartCoroutine(CloseIfUnselected());

    // In a panel of its own the drop-down can count from 0; otherwise it has to start above the
    // panel's present widgets. The highlight comes one above the background, and the labels one
    // above that.
    const int depth = separatePanel ? 0 : BrixTools::CalculateNextDepth(mPanel->gameObject());
    mBackground = AddDropDownSprite(backgroundSprite, depth, backgroundColor);
    mBgBorder = mBackground->border().y;
    // Raised by its border, so that the rows begin at y = 0, just inside the frame.
    mBackground->transform()->SetLocalPosition({0, mBgBorder, 0});
    mHighlight = AddDropDownSprite(highlightSprite, depth + 1, highlightColor);
    if (!mHighlight->GetAtlasSprite()) return;

    // A value that has left the items is dropped without calling the handlers, and AddLabels then
    // highlights the first row.
    if (!items.Contains(mSelectedItem)) mSelectedItem = nullptr;
    const Vector2 extent = AddLabels(depth + 2);
    // With three rows of height 16, a padding of 4 and a border of 6, extent.y is -64 and bottom
    // is -70, the lower edge of the background.
    const float bottom = extent.y - mBgBorder;
    // Makes the background at least as wide as the control. For a control of 200, side margins of
    // 10 and a widest label of 150, the labels get 180 and the background 200.
    FitToLabels(Mathf::Max(extent.x, anchor.size().x - GetSideMargin() * 2), bottom);

    const bool placeAbove = OpensAbove(anchor);
    if (isAnimated) AnimateOpening(placeAbove, bottom + GetLabelHeight());
    PlaceDropDown(anchor, placeAbove);
}

// --- Building

float UIPopupList::GetLabelHeight() const { return float(activeFontSize()) * activeFontScale(); }

// Needs mBackground, so it can be called only after Show has created that sprite.
float UIPopupList::GetSideMargin() const { return mBackground->border().x + padding.x; }

/// Returns the bounds beside which the drop-down opens, in the panel's space: those of the control or, for a context
/// menu, the pointer's position.
Bounds UIPopupList::GetAnchorBox() {
    const Ref<Transform> panel = mPanel->transform();
    if (openOn != OpenOn::Manual || mSelection == gameObject() || !mPanel->anchorCamera())
        return BrixMath::CalculateRelativeWidgetBounds(panel, transform(), false, false);
    // A box of no size, so the labels alone decide the width.
    return {panel->InverseTransformPoint(mPanel->anchorCamera()->ScreenToWorldPoint(UICamera::lastEventPosition())),
            {}};
}

void UIPopupList::CreateDropDown(const Vector3& localPosition) {
    constexpr int kAboveEverything = 1000000;
    mChild = BrixTools::AddChild(mPanel->gameObject());
    mChild->SetName(FixedTexts::kDropDownName);
    mChild->SetLayer(gameObject()->layer());
    mChild->transform()->SetLocalPosition(localPosition);
    // From here on CloseSelf accepts this list, which it does for the current one alone.
    current = this;
    if (!separatePanel) return;
    // Colliders that move are cheap only below a kinematic body.
    if (collider())
        mChild->AddComponent<Rigidbody>()->SetIsKinematic(true);
    else if (collider2D())
        mChild->AddComponent<Rigidbody2D>()->SetIsKinematic(true);
    mChild->AddComponent<UIPanel>()->SetDepth(kAboveEverything);
}

Ref<UISprite> UIPopupList::AddDropDownSprite(const String& name, int depth, const Color& color) {
    const Ref<UISprite> sprite = BrixTools::AddSprite(mChild, atlas, name, depth);
    // Rows are measured down from the top edge, and AnimateScale relies on that edge staying in
    // place while the height grows.
    sprite->SetPivot(UIWidget::Pivot::TopLeft);
    sprite->SetColor(color);
    return sprite;
}

/// Returns the width of the widest label, and the y below the last one.
Vector2 UIPopupList::AddLabels(int depth) {
    // Tracks the top of the next row. With a label height of 16 and a padding of 4, the rows start
    // at -4, -24 and -44, and the result is -64.
    Vector2 extent{0, -padding.y};
    for (int i = 0; i < items.Count(); ++i) {
        const String item = items[i];
        const Ref<UILabel> label = BrixTools::AddWidget<UILabel>(mChild, depth);
        label->SetName(Format("{0}", i));
        label->SetPivot(UIWidget::Pivot::TopLeft);
        label->SetBitmapFont(bitmapFont);
        label->SetTrueTypeFont(trueTypeFont);
        label->SetFontSize(fontSize);
        label->SetFontStyle(fontStyle);
        label->keepCrispWhenShrunk = UILabel::Crispness::Always; // a large screen would blur it
        label->SetText(isLocalized ? Localization::Get(item) : item);
        label->SetColor(textColor);
        label->transform()->SetLocalPosition({GetSideMargin() - label->pivotOffset().x, extent.y, -1});
        // Lets the label take its natural width, which printedSize reports below. FitToLabels
        // fixes the width once the widest is known.
        label->SetOverflowMethod(UILabel::Overflow::ResizeFreely);
        label->SetAlignment(alignment);

        const Ref<UIEventListener> listener = UIEventListener::Get(label->gameObject());
        listener->onHover = {this, &UIPopupList::OnItemHover};
        listener->onPress = {this, &UIPopupList::OnItemPress};
        // The untranslated item, which OnItemPress makes the new value.
        listener->parameter = item;

        // Comes after the label has its position, because the highlight is placed from it. If the
        // selected text occurs twice, the later row keeps the highlight.
        if (item == mSelectedItem || (i == 0 && String::IsNullOrEmpty(mSelectedItem))) Highlight(label, true);
        mLabelList.Add(label);
        extent.x = Mathf::Max(extent.x, label->printedSize().x);
        extent.y -= GetLabelHeight() + padding.y;
    }
    return extent;
}

static void AddRowCollider(const Ref<UILabel>& label, const Vector2& center, const Vector2& size) {
    BrixTools::AddWidgetCollider(label->gameObject());
    // Otherwise the label could fit the collider to its own size again and undo the values set
    // here.
    label->autoResizeBoxCollider = false;
    if (const Ref<BoxCollider> box = label->GetComponent<BoxCollider>()) {
        box->SetCenter({center.x, center.y, box->center().z});
        box->SetSize({size.x, size.y, 1});
    } else if (const Ref<BoxCollider2D> flatBox = label->GetComponent<BoxCollider2D>()) {
        flatBox->SetCenter(center);
        flatBox->SetSize(size);
    }
}

void UIPopupList::FitToLabels(float labelWidth, float bottom) {
    const float labelHeight = GetLabelHeight();
    for (const Ref<UILabel>& label : mLabelList) {
        // Taller than the label by the padding, so that neighbouring rows touch and the pointer
        // finds no gap. Labels of height 16 at -4 and -24 get colliders from -2 to -22 and from
        // -22 to -42.
        AddRowCollider(label, {labelWidth * 0.5f, -labelHeight * 0.5f}, {labelWidth, labelHeight + padding.y});
        label->SetOverflowMethod(UILabel::Overflow::ShrinkContent);
        label->SetWidth(Mathf::RoundToInt(labelWidth));
    }
    mBackground->SetWidth(Mathf::RoundToInt(labelWidth + GetSideMargin() * 2));
    // The top edge lies at mBgBorder and the lower one at bottom: 6 - (-70) = 76.
    mBackground->SetHeight(Mathf::RoundToInt(mBgBorder - bottom));

    const Ref<UISpriteData> frame = mHighlight->GetAtlasSprite();
    const float bothSides = 2 * atlas->pixelSize();
    // Adds the border on both sides, which matches the shift in GetHighlightPosition. A left
    // border of 3 at a pixel size of 1 makes a label of 180 into a highlight of 186, starting 3 to
    // the left.
    mHighlight->SetWidth(Mathf::RoundToInt(labelWidth + float(frame->borderLeft) * bothSides));
    mHighlight->SetHeight(Mathf::RoundToInt(labelHeight + float(frame->borderTop) * bothSides));
}

// --- Placing

/// A control in the lower half of the screen opens upwards, unless its scrolled window has room only on the other side.
bool UIPopupList::OpensAbove(const Bounds& anchor) const {
    if (position != Position::Auto) return position == Position::Above;
    if (mPanel->hasClipping()) {
        const Vector4 window = mPanel->finalClipRegion();
        // The part that reaches beyond the anchor, since one border overlaps it. FitToLabels must
        // have set the height before.
        const float height = float(mBackground->height()) - mBgBorder;
        const bool fitsAbove = anchor.max().y + height <= window.y + window.w * 0.5f;
        const bool fitsBelow = anchor.min().y - height >= window.y - window.w * 0.5f;
        // For a window from -200 to 200, an anchor from -150 to -110 and a height of 70, below
        // would end at -220 and above at -40, so it opens above. If both sides fit, or neither,
        // the place on the screen decides.
        if (fitsAbove != fitsBelow) return fitsAbove;
    }
    const Ref<UICamera> eventCamera = UICamera::FindCameraForLayer(mSelection->layer());
    // Without a camera for the layer it opens below.
    return eventCamera && eventCamera->cachedCamera()->WorldToViewportPoint(mChild->transform()->position()).y < 0.5f;
}

/// The background overlaps the anchor by its border. Unless the panel clips, the drop-down is kept on the screen.
void UIPopupList::PlaceDropDown(const Bounds& anchor, bool placeAbove) {
    const float height = float(mBackground->height());
    Vector3 min = anchor.min(), max = anchor.max();
    Vector3 origin = min;
    max.x = min.x + float(mBackground->width());
    // For an anchor from -20 to 20, a height of 76 and a border of 6, the background spans 14 to
    // 90 above, with the origin at 84, or -90 to -14 below, with the origin at -20.
    if (placeAbove) {
        min.y = max.y - mBgBorder;
        max.y = min.y + height;
        origin.y = max.y - mBgBorder;
    } else {
        max.y = min.y + mBgBorder;
        min.y = max.y - height;
    }

    const Ref<Transform> panel = mPanel->transform();
    // Just the box used for the constraint changes space. The origin stays in the panel's space,
    // where mChild has its position.
    if (const Ref<Transform> parent = panel->parent()) {
        min = parent->InverseTransformPoint(panel->TransformPoint(min));
        max = parent->InverseTransformPoint(panel->TransformPoint(max));
    }
    // A panel without a clip region covers the screen, and measures it in pixels.
    const bool isScreen = mPanel->clipping() == UIPanel::Clipping::None;
    const float scale = isScreen ? UIRoot::GetPixelSizeAdjustment(gameObject()) : 1;
    if (!mPanel->hasClipping()) origin = origin + mPanel->CalculateConstrainOffset(min / scale, max / scale) * scale;
    mChild->transform()->SetLocalPosition(ToWholeUnits(origin));
}

// --- Animating

static void EaseOut(const Ref<UITweener>& tween) { tween->method = UITweener::Method::EaseOut; }
static Color Transparent(const Color& color) { return {color.r, color.g, color.b, 0}; }

static void SlideFrom(const Ref<UIWidget>& widget, float y, float seconds) {
    // The present position is the goal, so the widget must be in its final place before this call.
    const Vector3 place = widget->transform()->localPosition();
    widget->transform()->SetLocalPosition({place.x, y, place.z});
    EaseOut(TweenPosition::Begin(widget->gameObject(), seconds, place));
}

void UIPopupList::AnimateOpening(bool placeAbove, float bottom) {
    constexpr float kSlowMotion = 0.1f;
    AnimateColor(mBackground);
    // In strong slow motion the background fades in, while the rows and the highlight appear in
    // place at once. A time scale of 0 doesn't count as slow motion and gets the full animation.
    if (Time::timeScale() != 0 && Time::timeScale() < kSlowMotion) return;
    Animate(mHighlight, placeAbove, bottom);
    for (const Ref<UILabel>& label : mLabelList) Animate(label, placeAbove, bottom);
    AnimateScale(mBackground, placeAbove, bottom);
}

void UIPopupList::Animate(const Ref<UIWidget>& widget, bool placeAbove, float bottom) {
    AnimateColor(widget);
    AnimatePosition(widget, placeAbove, bottom);
}

void UIPopupList::AnimateColor(const Ref<UIWidget>& widget) {
    // Read before the widget turns transparent, or the tween would end at an alpha of 0.
    const Color color = widget->color();
    widget->SetColor(Transparent(color));
    EaseOut(TweenColor::Begin(widget->gameObject(), animSpeed, color));
}

void UIPopupList::AnimatePosition(const Ref<UIWidget>& widget, bool placeAbove, float bottom) {
    // The widgets spread out from the row next to the control: the first row at 0 when opening
    // below, the last one when opening above. In the example of three rows, bottom arrives here as
    // -70 + 16 = -54.
    SlideFrom(widget, placeAbove ? bottom : 0, animSpeed);
}

void UIPopupList::AnimateScale(const Ref<UIWidget>& widget, bool placeAbove, float) {
    // The background starts one row high and grows to its full size: with a border of 6 that is 16
    // + 12 = 28 of 76, a scale of about 0.37.
    const float oneRow = GetLabelHeight() + mBgBorder * 2;
    const float height = float(widget->height());
    widget->transform()->SetLocalScale({1, oneRow / height, 1});
    EaseOut(TweenScale::Begin(widget->gameObject(), animSpeed, Vector3::one()));
    // Scaling keeps the top edge fixed, but here the lower edge must stay beside the control.
    // Starting at 6 - 76 + 28 = -42, the background of height 28 ends at -70, its final lower
    // edge.
    if (placeAbove) SlideFrom(widget, widget->transform()->localPosition().y - height + oneRow, animSpeed);
}

// --- Closing

/// Turning the device closes the drop-down too: it would no longer lie beside its control.
Coroutine UIPopupList::CloseIfUnselected() {
    const Vector2 screen = BrixTools::screenSize();
    // Puts the first check in a later frame, when Show has finished building.
    co_yield nullptr;
    while (UICamera::selectedObject() == mSelection && BrixTools::screenSize() == screen) co_yield nullptr;
    CloseSelf();
}

void UIPopupList::StopWatchingSelection() {
    // CloseSelf can be called from this very coroutine. That is its last step, so nothing remains
    // to be done after the stop.
    if (mSelectionWatch != Coroutine()) StopCoroutine(std::exchange(mSelectionWatch, nullptr));
}

void UIPopupList::Close() {
    // The copy keeps the list referenced while CloseSelf sets current to null.
    if (current) Ref(current)->CloseSelf();
    current = nullptr;
}

void UIPopupList::CloseSelf() {
    constexpr float kLeastClosingSeconds = 0.1f;
    if (!mChild || current != Ref(this)) return;
    StopWatchingSelection();
    mSelection = nullptr;
    mLabelList.Clear();
    // An inactive drop-down can't fade. The delay is in game time, so in a paused game it would reappear with its
    // screen.
    const bool fades = isAnimated && mChild->activeInHierarchy();
    // Has to come before mChild is cleared, since it searches the widgets below it.
    if (fades) FadeOutDropDown();
    const float seconds = fades ? animSpeed : 0;
    Destroy(mChild, seconds);
    // An animated closing counts as 0.15 seconds and an immediate one as 0.1.
    mFadeOutComplete = Time::unscaledTime() + Mathf::Max(kLeastClosingSeconds, seconds);
    // The fading object is released now, so Show can build a new drop-down before it is destroyed.
    // Without mHighlight, late hover events have no effect and UpdateTweenPosition ends.
    mBackground = mHighlight = nullptr;
    mChild = nullptr;
    current = nullptr;
}

void UIPopupList::FadeOutDropDown() {
    for (const Ref<UIWidget>& widget : mChild->GetComponentsInChildren<UIWidget>())
        EaseOut(TweenColor::Begin(widget->gameObject(), animSpeed, Transparent(widget->color())));
    // The rows stay visible for the length of the fade, but must no longer take presses or block
    // what lies behind them.
    for (const Ref<Collider>& solid : mChild->GetComponentsInChildren<Collider>()) solid->SetEnabled(false);
    for (const Ref<Collider2D>& flat : mChild->GetComponentsInChildren<Collider2D>()) flat->SetEnabled(false);
}

} // namespace UlmarEngine::Brix
