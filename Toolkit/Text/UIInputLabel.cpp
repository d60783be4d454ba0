// An input field's label: the text, scrolled to the caret, and the overlays for caret and selection.
#include "ScriptApi/Graphics/Screen.h"
#include "ScriptApi/Input/Input.h"
#include "Toolkit/Core/FixedTexts.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Images/UITexture.h"
#include "Toolkit/Text/UIFont.h"
#include "Toolkit/Text/UIInput.h"
#include "Toolkit/Text/UILabel.h"
#include "Toolkit/Utilities/BrixTools.h"
#include "Toolkit/Utilities/RealTime.h"

namespace UlmarEngine::Brix {

using Alignment = BrixText::Alignment;
static constexpr float kBlinkInterval = 0.5f; ///< seconds

void UIInput::UpdateLabel() {
    if (!label) return;
    Init();
    const bool isEdited = isSelected();
    const String composition = isEdited ? Input::compositionString() : String();
    const bool isEmpty = mValue.View().empty() && composition.View().empty();
    label->SetColor(isEmpty && !isEdited ? mDefaultColor : activeTextColor);

    String shown = Mask(mValue);
    int caret = isEdited ? ClampToValue(cursorPosition()) : 0;
    if (!composition.View().empty()) {
        shown = shown.Insert(caret, Mask(composition));
        caret += composition.Length();
    }
    if (isEdited && !isEmpty && label->overflowMethod() == UILabel::Overflow::ClampContent && !label->multiLine()) {
        shown = ScrollToCaret(shown, caret);
    } else {
        ResetScrolling();
        label->SetAlignment(mAlignment);
    }
    label->SetText(isEmpty && !isEdited ? mDefaultText : shown);

    mLastAlpha = label->finalAlpha;
    mLastWidth = label->width();
    // As editing begins, the window may be opening too, and takes no new children until the next frame.
    if (isEdited && !mSelectMe && !KeyboardShowsText())
        UpdateOverlays();
    else
        Cleanup();
}

String UIInput::Mask(const String& text) const {
    if (inputType != InputType::Password) return text;
    const Ref<UIFont>& font = label->bitmapFont();
    const bool lacksMask =
        font && !font->isDynamic() && font->bmFont() && !font->bmFont()->GetGlyph(FixedTexts::kPasswordMask);
    return String(lacksMask ? FixedTexts::kFallbackPasswordMask : FixedTexts::kPasswordMask, text.Length());
}

void UIInput::ResetScrolling() const {
    if (isSelected() || !selection) mDrawStart = 0; // otherwise it belongs to the field that is being edited
}

/// Scrolls just far enough to show the caret, and returns the visible text from mDrawStart on.
String UIInput::ScrollToCaret(const String& shown, int caret) {
    const int showsEnd = label->CalculateOffsetToFit(shown);
    if (showsEnd == 0) {
        mDrawStart = 0;
        label->SetAlignment(mAlignment);
    } else if (caret < mDrawStart || showsEnd < mDrawStart) {
        mDrawStart = caret < mDrawStart ? caret : showsEnd;
        label->SetAlignment(Alignment::Left);
    } else if (const int showsCaret = label->CalculateOffsetToFit(shown.Substring(0, caret)); showsCaret > mDrawStart) {
        mDrawStart = showsCaret;
        label->SetAlignment(Alignment::Right);
    }
    return shown.Substring(mDrawStart);
}

// ---- Caret and highlight: texture widgets whose geometry the label prints

static Ref<Texture2D> MakeBlankTexture() {
    constexpr int kSize = 2;
    const Ref<Texture2D> texture = New<Texture2D>(kSize, kSize, TextureFormat::RGBA32, false);
    texture->SetPixels(Array<Color>(kSize * kSize, Color::white()));
    texture->Apply();
    return texture;
}

void UIInput::RefreshOverlay(Ref<UITexture>& overlay, const char* name) {
    if (!overlay) {
        overlay = BrixTools::AddWidget<UITexture>(label->cachedGameObject(), BrixTools::kNextDepth);
        overlay->SetName(name);
        overlay->fillGeometry = false;
    }
    overlay->SetMainTexture(mBlankTex);
    overlay->SetPivot(label->pivot());
    if (!overlay->isAnchored()) overlay->SetAnchor(label->cachedTransform());
    overlay->SetEnabled(true);
    overlay->MarkAsChanged();
}

void UIInput::UpdateOverlays() {
    const int start = mSelectionStart - mDrawStart;
    const int end = mSelectionEnd + Input::compositionString().Length() - mDrawStart; // composed text is highlighted
    const bool hasSelection = start != end;
    if (!mBlankTex) mBlankTex = MakeBlankTexture();
    if (hasSelection) RefreshOverlay(mHighlight, FixedTexts::kHighlightName);
    RefreshOverlay(mCaret, FixedTexts::kCaretName);

    UIGeometry* highlight = hasSelection ? &mHighlight->geometry : nullptr;
    label->PrintOverlay(start, end, mCaret->geometry, highlight, caretColor, selectionColor);
    if (mHighlight) mHighlight->SetEnabled(highlight && highlight->hasVertices());
    PlaceComposition();
    mNextBlink = RealTime::time() + kBlinkInterval;
}

/// An input method lists its candidates below the caret.
void UIInput::PlaceComposition() {
    if (!mCam) mCam = UICamera::FindCameraForLayer(gameObject()->layer());
    if (!mCam || !mCaret->geometry.hasVertices()) return;
    const Vector3 lowerEnd = label->cachedTransform()->TransformPoint(mCaret->geometry.verts[0]);
    const Vector3 point = mCam->cachedCamera()->WorldToScreenPoint(lowerEnd);
    Input::SetCompositionCursorPos({point.x, float(Screen::height()) - point.y});
}

void UIInput::Blink() {
    if (!mCaret || !mBlankTex || mNextBlink >= RealTime::time()) return;
    mNextBlink = RealTime::time() + kBlinkInterval;
    mCaret->SetEnabled(!mCaret->enabled());
}

void UIInput::Cleanup() {
    if (mHighlight) mHighlight->SetEnabled(false);
    if (mCaret) mCaret->SetEnabled(false);
    if (mBlankTex) BrixTools::Destroy(std::exchange(mBlankTex, nullptr));
}

} // namespace UlmarEngine::Brix
