/*
 * Works out one side of a rectangle from the other, or fits the rectangle to its parent, so that
 * width divided by height gives m_AspectRatio. Setters, enabling, animation and dimension changes
 * all lead to UpdateRect, which handles the one-sided modes itself and passes the parent modes to
 * FitToParent. Properties are claimed in m_Tracker before they are written, and each active update
 * first drops the claims of the previous one.
 */
#include "ScriptApi/UI/Layout/AspectRatioFitter.h"
#include "ScriptApi/UI/Layout/LayoutRebuilder.h"
#include "ScriptApi/UI/Utilities/SetPropertyUtility.h"

namespace UlmarEngine::UI {

using Driven = DrivenTransformProperties;

void AspectRatioFitter::Describe(Description<AspectRatioFitter>& type) {
    using Self = AspectRatioFitter;
    type.Class<UIBehaviour>("UlmarEngine.UI.AspectRatioFitter", RequireComponent{&TypeOf<RectTransform>()});
    type.Implements<ILayoutSelfController>();
    type.Field("m_AspectMode", &Self::m_AspectMode, SerializeField());
    type.Field("m_AspectRatio", &Self::m_AspectRatio, SerializeField());
    // Scripts go through the setters, which resize at once. The serialized fields above are bound
    // to the members and bypass that.
    type.Property("aspectMode", &Self::aspectMode, &Self::SetAspectMode);
    type.Property("aspectRatio", &Self::aspectRatio, &Self::SetAspectRatio);
}

const Ref<RectTransform>& AspectRatioFitter::rectTransform() {
    if (!m_Rect) m_Rect = GetComponent<RectTransform>();
    return m_Rect;
}

void AspectRatioFitter::SetAspectMode(AspectMode mode) {
    if (SetPropertyUtility::SetStruct(m_AspectMode, mode)) SetDirty();
}
void AspectRatioFitter::SetAspectRatio(float ratio) {
    if (SetPropertyUtility::SetStruct(m_AspectRatio, ratio)) SetDirty();
}

void AspectRatioFitter::OnDisable() {
    m_Tracker.Clear();
    LayoutRebuilder::MarkLayoutForRebuild(rectTransform());
}

// Resizing the rectangle calls this function again by way of OnRectTransformDimensionsChange. The recursion ends once
// the size no longer changes.
void AspectRatioFitter::UpdateRect() {
    if (!IsActive()) return;
    // Comes before the checks on ratio and mode, so that None or an unusable ratio also releases
    // the properties.
    m_Tracker.Clear();
    // Written as a negation so that NaN returns here too. Past this line, dividing by the ratio is
    // defined.
    if (!(m_AspectRatio > 0)) return;
    const Ref<RectTransform>& rect = rectTransform();
    auto resize = [&](RectTransform::Axis axis, Driven driven, float size) {
        m_Tracker.Add(this, rect, driven);
        // A tiny ratio can make the quotient overflow to infinity. The old size then stays, though
        // the property remains claimed.
        if (std::isfinite(size)) rect->SetSizeWithCurrentAnchors(axis, size);
    };
    switch (m_AspectMode) {
    case AspectMode::None: return;
    case AspectMode::WidthControlsHeight:
        return resize(RectTransform::Axis::Vertical, Driven::SizeDeltaY, rect->rect().width / m_AspectRatio);
    case AspectMode::HeightControlsWidth:
        return resize(RectTransform::Axis::Horizontal, Driven::SizeDeltaX, rect->rect().height * m_AspectRatio);
    case AspectMode::FitInParent:
    case AspectMode::EnvelopeParent: return FitToParent();
    }
}

void AspectRatioFitter::FitToParent() {
    const Ref<RectTransform>& rect = rectTransform();
    m_Tracker.Add(this, rect, Driven::Anchors | Driven::AnchoredPosition | Driven::SizeDelta);
    rect->SetAnchorMin(Vector2::zero());
    rect->SetAnchorMax(Vector2::one());
    rect->SetAnchoredPosition(Vector2::zero());

    const Vector2 parentSize = GetParentSize();
    // For a 400 x 200 parent and ratio 1, 200 < 400 makes the parent wider. FitInParent then sets
    // sizeDelta.x = 200 - 400 = -200, giving 200 x 200; EnvelopeParent sets sizeDelta.y = 400 -
    // 200 = 200, giving 400 x 400.
    const bool isParentWider = parentSize.y * m_AspectRatio < parentSize.x;
    Vector2 sizeDelta;
    if (isParentWider != (m_AspectMode == AspectMode::FitInParent))
        sizeDelta.y = GetSizeDeltaToProduceSize(parentSize.x / m_AspectRatio, 1);
    else
        sizeDelta.x = GetSizeDeltaToProduceSize(parentSize.y * m_AspectRatio, 0);
    if (std::isfinite(sizeDelta.x + sizeDelta.y)) rect->SetSizeDelta(sizeDelta);
}

Vector2 AspectRatioFitter::GetParentSize() {
    const auto parent = rectTransform()->parent().As<RectTransform>();
    return parent ? parent->rect().size() : Vector2::zero();
}

float AspectRatioFitter::GetSizeDeltaToProduceSize(float size, int axis) {
    // A side is the parent's side times the anchor span, plus sizeDelta; this solves for
    // sizeDelta. The anchors must therefore be set before the call.
    return size - GetParentSize()[axis] * (rectTransform()->anchorMax()[axis] - rectTransform()->anchorMin()[axis]);
}

} // namespace UlmarEngine::UI
