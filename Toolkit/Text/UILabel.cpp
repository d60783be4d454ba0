// A label's settings and life, and its share of a dynamic font.
#include "Toolkit/Text/UILabel.h"
#include "ScriptApi/Object/Attributes.h"
#include "ScriptApi/Services/Time.h"
#include "Toolkit/Controls/UIPopupList.h"
#include "Toolkit/Controls/UIProgressBar.h"
#include "Toolkit/Core/FixedTexts.h"
#include "Toolkit/Core/Snapshot.h"
#include "Toolkit/Images/ImageShaders.h"
#include "Toolkit/Localization/Localization.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Text/UIFont.h"

namespace UlmarEngine::Brix {

static constexpr int kLargestFontSize = 256;

void UILabel::Describe(Description<UILabel>& type) {
    type.Class<UIWidget>("UILabel", ExecuteInEditMode(), AddComponentMenu{"Brix/UI/Brix Label"});
    type.Field("keepCrispWhenShrunk", &UILabel::keepCrispWhenShrunk);
    type.Field("mTrueTypeFont", &UILabel::mTrueTypeFont, SerializeField());
    type.Field("mFont", &UILabel::mFont, SerializeField());
    type.Field("mText", &UILabel::mText, SerializeField());
    type.Field("mFontSize", &UILabel::mFontSize, SerializeField());
    type.Field("mFontStyle", &UILabel::mFontStyle, SerializeField());
    type.Field("mAlignment", &UILabel::mAlignment, SerializeField());
    type.Field("mEncoding", &UILabel::mEncoding, SerializeField());
    type.Field("mMaxLineCount", &UILabel::mMaxLineCount, SerializeField());
    type.Field("mEffectStyle", &UILabel::mEffectStyle, SerializeField());
    type.Field("mEffectColor", &UILabel::mEffectColor, SerializeField());
    type.Field("mSymbols", &UILabel::mSymbols, SerializeField());
    type.Field("mEffectDistance", &UILabel::mEffectDistance, SerializeField());
    type.Field("mOverflow", &UILabel::mOverflow, SerializeField());
    type.Field("mMaterial", &UILabel::mMaterial, SerializeField());
    type.Field("mApplyGradient", &UILabel::mApplyGradient, SerializeField());
    type.Field("mGradientTop", &UILabel::mGradientTop, SerializeField());
    type.Field("mGradientBottom", &UILabel::mGradientBottom, SerializeField());
    type.Field("mSpacingX", &UILabel::mSpacingX, SerializeField());
    type.Field("mSpacingY", &UILabel::mSpacingY, SerializeField());
    type.Field("mUseFloatSpacing", &UILabel::mUseFloatSpacing, SerializeField());
    type.Field("mFloatSpacingX", &UILabel::mFloatSpacingX, SerializeField());
    type.Field("mFloatSpacingY", &UILabel::mFloatSpacingY, SerializeField());
    type.Field("mOverflowEllipsis", &UILabel::mOverflowEllipsis, SerializeField());
    type.Field("mShrinkToFit", &UILabel::mShrinkToFit, SerializeField());
    type.Field("mMaxLineWidth", &UILabel::mMaxLineWidth, SerializeField());
    type.Field("mMaxLineHeight", &UILabel::mMaxLineHeight, SerializeField());
    type.Field("mLineWidth", &UILabel::mLineWidth, SerializeField());
    type.Field("mMultiline", &UILabel::mMultiline, SerializeField());

    type.Property("text", &UILabel::text, &UILabel::SetText);
    type.Property("processedText", &UILabel::processedText);
    type.Property("printedSize", &UILabel::printedSize);
    type.Property("bitmapFont", &UILabel::bitmapFont, &UILabel::SetBitmapFont);
    type.Property("trueTypeFont", &UILabel::trueTypeFont, &UILabel::SetTrueTypeFont);
    type.Property("fontSize", &UILabel::fontSize, &UILabel::SetFontSize);
    type.Property("fontStyle", &UILabel::fontStyle, &UILabel::SetFontStyle);
    type.Property("alignment", &UILabel::alignment, &UILabel::SetAlignment);
    type.Property("overflowMethod", &UILabel::overflowMethod, &UILabel::SetOverflowMethod);
    type.Property("overflowEllipsis", &UILabel::overflowEllipsis, &UILabel::SetOverflowEllipsis);
    type.Property("maxLineCount", &UILabel::maxLineCount, &UILabel::SetMaxLineCount);
    type.Property("multiLine", &UILabel::multiLine, &UILabel::SetMultiLine);
    type.Property("supportEncoding", &UILabel::supportEncoding, &UILabel::SetSupportEncoding);
    type.Property("symbolStyle", &UILabel::symbolStyle, &UILabel::SetSymbolStyle);
    type.Property("spacingX", &UILabel::spacingX, &UILabel::SetSpacingX);
    type.Property("spacingY", &UILabel::spacingY, &UILabel::SetSpacingY);
    type.Property("useFloatSpacing", &UILabel::useFloatSpacing, &UILabel::SetUseFloatSpacing);
    type.Property("floatSpacingX", &UILabel::floatSpacingX, &UILabel::SetFloatSpacingX);
    type.Property("floatSpacingY", &UILabel::floatSpacingY, &UILabel::SetFloatSpacingY);
    type.Property("applyGradient", &UILabel::applyGradient, &UILabel::SetApplyGradient);
    type.Property("gradientTop", &UILabel::gradientTop, &UILabel::SetGradientTop);
    type.Property("gradientBottom", &UILabel::gradientBottom, &UILabel::SetGradientBottom);
    type.Property("effectStyle", &UILabel::effectStyle, &UILabel::SetEffectStyle);
    type.Property("effectColor", &UILabel::effectColor, &UILabel::SetEffectColor);
    type.Property("effectDistance", &UILabel::effectDistance, &UILabel::SetEffectDistance);

    type.Method("SetCurrentProgress", &UILabel::SetCurrentProgress);
    type.Method("SetCurrentPercent", &UILabel::SetCurrentPercent);
    type.Method("SetCurrentSelection", &UILabel::SetCurrentSelection);
    type.Method("AssumeNaturalSize", &UILabel::AssumeNaturalSize);
    type.Method("OnApplicationPause", &UILabel::OnApplicationPause);
    type.Method(FixedTexts::kUpdateAnchorsMessage, &UILabel::UpdateAnchorsAndDensity);
    type.ResetStatics(ResetStatics);
}

void UILabel::ResetStatics() {
    mList = {};
    mFontUsage.Clear();
    mTempVerts.Release();
    mTempIndices.Release();
    UIDrawCall::beforeNextRender = nullptr;
}

// ---- Life

void UILabel::OnInit() {
    UIWidget::OnInit();
    if (!std::exchange(mIsListed, true)) mList.Add(this);
    if (GetPixelDensity(mDensity) != mDensity) SetShouldBeProcessed(true); // the screen was turned meanwhile
    SetActiveFont(trueTypeFont());
}

void UILabel::OnStart() {
    UIWidget::OnStart();
    if (mLineWidth > 0) mMaxLineWidth = Mathf::RoundToInt(std::exchange(mLineWidth, 0.0f));
    if (!std::exchange(mMultiline, true)) mMaxLineCount = 1;
    const Ref<Material> used = material();
    mPremultiply = used && IsPremultiplied(used->shader());
    ProcessAndRequest();
}

void UILabel::OnDisable() {
    SetActiveFont(nullptr);
    if (std::exchange(mIsListed, false))
        mList.RemoveAll([this](const Ref<UILabel>& label) { return label.Record() == &Record(); });
    UIWidget::OnDisable();
}

void UILabel::OnApplicationPause(bool paused) {
    UIWidget::OnApplicationPause(paused);
    if (!paused && mTrueTypeFont) Invalidate(false);
}

/// The message comes when the screen or the root has changed, and with them perhaps the size of a unit in pixels.
void UILabel::UpdateAnchorsAndDensity() {
    UpdateAnchors();
    if (GetPixelDensity(mDensity) != mDensity) MarkAsChanged();
}

// ---- Marking

void UILabel::SetShouldBeProcessed(bool should) {
    mShouldBeProcessed = should;
    mChanged |= should;
    if (should && (mOverflow == Overflow::ResizeFreely || mOverflow == Overflow::ResizeHeight)) AnnounceNewSize();
}

void UILabel::MarkAsChanged() {
    SetShouldBeProcessed(true);
    UIWidget::MarkAsChanged();
}

void UILabel::ProcessAndRequest() {
    if (isValid()) ProcessText();
}

void UILabel::MarkAndProcess() {
    MarkAsChanged();
    ProcessAndRequest();
}

// ---- Settings

void UILabel::SetText(const String& text) {
    if (mText.View() == text.View()) return;
    mText = text == nullptr ? "" : text;
    MarkAndProcess();
    if (autoResizeBoxCollider) ResizeCollider();
}

void UILabel::SetCurrentProgress() {
    if (UIProgressBar::current) SetText(Script::ToString(UIProgressBar::current->value(), FixedTexts::kProgressFormat));
}

void UILabel::SetCurrentPercent() {
    if (!UIProgressBar::current) return;
    SetText(Script::ToString(Mathf::RoundToInt(UIProgressBar::current->value() * 100)) + FixedTexts::kPercentSuffix);
}

void UILabel::SetCurrentSelection() {
    const Ref<UIPopupList> popup = UIPopupList::current;
    if (popup) SetText(popup->isLocalized ? Localization::Get(popup->value()) : popup->value());
}

void UILabel::SetFontSize(int size) {
    size = Mathf::Clamp(size, 0, kLargestFontSize);
    if (std::exchange(mFontSize, size) != size) MarkAndProcess();
}

void UILabel::SetFontStyle(FontStyle style) {
    if (std::exchange(mFontStyle, style) != style) MarkAndProcess();
}

void UILabel::SetAlignment(Alignment alignment) {
    if (std::exchange(mAlignment, alignment) != alignment) MarkAndProcess();
}

void UILabel::SetShrinkToFit(bool shrink) {
    if (shrink) SetOverflowMethod(Overflow::ShrinkContent);
}

void UILabel::SetMaxLineCount(int count) {
    if (mMaxLineCount == count) return;
    mMaxLineCount = std::max(count, 0);
    SetShouldBeProcessed(true);
    if (shrinkToFit()) MakePixelPerfect();
}

void UILabel::SetMultiLine(bool isMultiLine) {
    if (multiLine() != isMultiLine) SetAndMark(mMaxLineCount, isMultiLine ? 0 : 1);
}

void UILabel::SetFloatSpacingX(float spacing) {
    if (!Mathf::Approximately(mFloatSpacingX, spacing)) SetAndMark(mFloatSpacingX, spacing);
}

void UILabel::SetFloatSpacingY(float spacing) {
    if (!Mathf::Approximately(mFloatSpacingY, spacing)) SetAndMark(mFloatSpacingY, spacing);
}

void UILabel::SetGradientTop(const Color& color) {
    if (std::exchange(mGradientTop, color) != color && mApplyGradient) MarkAsChanged();
}

void UILabel::SetGradientBottom(const Color& color) {
    if (std::exchange(mGradientBottom, color) != color && mApplyGradient) MarkAsChanged();
}

void UILabel::SetEffectColor(const Color& color) {
    if (std::exchange(mEffectColor, color) != color && mEffectStyle != Effect::None) SetShouldBeProcessed(true);
}

// ---- Fonts

void UILabel::SetBitmapFont(Ref<UIFont> font) {
    if (mFont == font) return;
    mTrueTypeFont = nullptr;
    mFont = std::move(font);
    if (mIsListed) SetActiveFont(trueTypeFont());
    ChangeDrawCall();
}

Ref<Font> UILabel::trueTypeFont() const {
    if (mTrueTypeFont) return mTrueTypeFont;
    return mFont ? mFont->dynamicFont() : nullptr;
}

void UILabel::SetTrueTypeFont(Ref<Font> font) {
    if (mTrueTypeFont == font) return;
    mTrueTypeFont = std::move(font);
    mFont = nullptr;
    if (mIsListed) SetActiveFont(mTrueTypeFont);
    MarkAndProcess();
    ChangeDrawCall();
}

Ref<Object> UILabel::ambigiousFont() const { return mFont ? Ref<Object>(mFont) : Ref<Object>(mTrueTypeFont); }

void UILabel::SetAmbigiousFont(const Ref<Object>& font) {
    if (const Ref<UIFont> bitmap = font.As<UIFont>())
        SetBitmapFont(bitmap);
    else
        SetTrueTypeFont(font.As<Font>());
}

int UILabel::defaultFontSize() const {
    if (trueTypeFont()) return mFontSize;
    return mFont ? mFont->defaultSize() : BrixText::kDefaultFontSize;
}

int UILabel::finalFontSize() const { return Mathf::RoundToInt(float(mFinalFontSize) * mScale); }

bool UILabel::keepCrisp() const { return keepCrispWhenShrunk == Crispness::Always && trueTypeFont(); }

Ref<Material> UILabel::material() {
    if (mMaterial) return mMaterial;
    if (mFont) return mFont->material();
    return mTrueTypeFont ? mTrueTypeFont->material() : nullptr;
}

void UILabel::SetMaterial(const Ref<Material>& material) {
    if (mMaterial == material) return;
    mMaterial = material;
    ChangeDrawCall();
}

// ---- Rebuilds of a dynamic font's texture

/// A font's first label adds a listener to the font's rebuild callback, and its last label removes it. Others share the
/// callback, such as the texts of canvases.
void UILabel::SetActiveFont(const Ref<Font>& font) {
    if (mActiveTTF == font) return;
    if (const Ref<Font> old = std::exchange(mActiveTTF, font)) {
        FontUsage* usage = mFontUsage.Find(old->GetInstanceID());
        if (usage && --usage->labels == 0) {
            Font::FontTextureRebuildCallback callbacks = old->textureRebuildCallback();
            old->SetTextureRebuildCallback(callbacks -= usage->onRebuild);
            mFontUsage.Remove(old->GetInstanceID());
        }
    }
    if (!font) return;
    if (FontUsage* usage = mFontUsage.Find(font->GetInstanceID())) {
        ++usage->labels;
        return;
    }
    const FontUsage first{1, [font] { OnFontChanged(font); }};
    Font::FontTextureRebuildCallback callbacks = font->textureRebuildCallback();
    font->SetTextureRebuildCallback(callbacks += first.onRebuild);
    mFontUsage.Add(font->GetInstanceID(), first);
}

/// This is mostly called from inside the text engine, which is not reentrant, so it only requests the labels' glyphs
/// again. Panels refill the labels; those that they have updated already are refilled before anything is drawn.
void UILabel::OnFontChanged(const Ref<Font>& font) {
    for (Ref<UILabel> label : Snapshot(mList)) {
        if (label->trueTypeFont() != font) continue;
        font->RequestCharactersInTexture(label->mText, label->mFinalFontSize, label->mFontStyle);
        label->MarkAsChanged();
        label->mHasStaleQuads = true;
        UIDrawCall::beforeNextRender = RefillStaleLabels;
    }
}

void UILabel::RefillStaleLabels() {
    // A refill may rebuild the texture once more. That ends soon, since a rebuild keeps the glyphs of its own frame.
    constexpr int kMostRounds = 8;
    List<Ref<UIDrawCall>> drawCalls;
    for (int round = 0; round == 0 || (round < kMostRounds && UIDrawCall::beforeNextRender); ++round) {
        UIDrawCall::beforeNextRender = nullptr;
        for (Ref<UILabel> label : Snapshot(mList)) {
            if (!std::exchange(label->mHasStaleQuads, false)) continue;
            if (!label->panel) label->CreatePanel();
            if (!label->drawCall) continue;
            if (!drawCalls.Contains(label->drawCall)) drawCalls.Add(label->drawCall);
            label->MarkAsChanged();
            label->UpdateGeometry(Time::frameCount());
            label->mChanged = true; // the panel still has to handle any other change
        }
    }
    for (const Ref<UIDrawCall>& refilled : drawCalls)
        if (refilled && refilled->panel) refilled->panel->FillDrawCall(refilled);
}

} // namespace UlmarEngine::Brix
