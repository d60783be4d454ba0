#include "Toolkit/Examples/Interface/TypewriterEffect.h"
#include "ScriptCore/StringBuilder.h"
#include "Toolkit/Core/CurrentScope.h"
#include "Toolkit/Core/FixedTexts.h"
#include "Toolkit/Events/EventDelegate.h"
#include "Toolkit/Scrolling/UIScrollView.h"
#include "Toolkit/Text/BrixText.h"
#include "Toolkit/Text/UIFont.h"
#include "Toolkit/Text/UILabel.h"
#include "Toolkit/Utilities/RealTime.h"

namespace UlmarEngine::Brix {

void TypewriterEffect::Describe(Description<TypewriterEffect>& type) {
    type.Class<ScriptBehaviour>("TypewriterEffect");
    type.Field("charsPerSecond", &TypewriterEffect::charsPerSecond);
    type.Field("fadeInTime", &TypewriterEffect::fadeInTime);
    type.Field("delayOnPeriod", &TypewriterEffect::delayOnPeriod);
    type.Field("delayOnNewLine", &TypewriterEffect::delayOnNewLine);
    type.Field("scrollView", &TypewriterEffect::scrollView);
    type.Field("keepFullDimensions", &TypewriterEffect::keepFullDimensions);
    type.Field("onFinished", &TypewriterEffect::onFinished);
    type.Property("isActive", &TypewriterEffect::isActive);
    type.Method("OnEnable", &TypewriterEffect::OnEnable);
    type.Method("OnDisable", &TypewriterEffect::OnDisable);
    type.Method("Update", &TypewriterEffect::Update);
    type.Method("ResetToBeginning", &TypewriterEffect::ResetToBeginning);
    type.Method("Finish", &TypewriterEffect::Finish);
    type.ResetStatics([] { current = nullptr; });
}

void TypewriterEffect::OnEnable() {
    mNextChar = 0; // characters that were due while the component was disabled would appear at once
    // A text that a handler began while the component was disabled continues: the label holds only its typed part.
    if (mActive) return;
    mActive = true;
    mReset = true;
    SetLabelShown(false);
}

void TypewriterEffect::ResetToBeginning() {
    Finish();
    if (mActive) return; // a handler has restarted it
    OnEnable();
    Update();
}

/// Hides the label until the first update: a frame may be drawn before it, in which the whole text would flash up.
void TypewriterEffect::SetLabelShown(bool isShown) {
    mLabel = GetComponent<UILabel>();
    if (!mLabel) return;
    if (!isShown) mLabel->geometry.Clear();
    mLabel->fillGeometry = isShown;
    mLabel->MarkAsChanged();
}

void TypewriterEffect::Restart() {
    mReset = false;
    mCurrentOffset = 0;
    mNextChar = 0; // otherwise all characters that were due since the last text would appear at once
    SetLabelShown(true);
    mFullText = mSource = mShown = mLabel ? mLabel->text() : String();
    if (mLabel) Wrap();
    mFade.Clear();
    if (keepFullDimensions && scrollView) scrollView->UpdatePosition();
}

/// Wraps the whole text at once, so that no word jumps while it is typed.
void TypewriterEffect::Wrap() {
    Show(mSource);
    mFullText = mLabel->processedText();
    mWidth = mLabel->width();
}

/// Whether somebody else has given the label another text, as a change of the language does.
bool TypewriterEffect::HasNewText() const { return mLabel && mLabel->text() != mShown && mLabel->text() != mSource; }

void TypewriterEffect::Show(const String& text) {
    mLabel->SetText(text);
    mShown = mLabel->text();
}

void TypewriterEffect::Update() {
    if (!mActive) return;
    if (mReset || HasNewText()) Restart();
    if (!mLabel || String::IsNullOrEmpty(mSource)) return; // waits for the next text

    // The label of a stretched window gets its width after the window has opened, and another when the device is
    // turned.
    const bool hasNewWidth = mLabel->width() != mWidth && mLabel->overflowMethod() != UILabel::Overflow::ResizeFreely;
    if (hasNewWidth || String::IsNullOrEmpty(mFullText)) Wrap();
    if (String::IsNullOrEmpty(mFullText)) return; // waits until the label has room

    const int typedBefore = mCurrentOffset;
    TypeDueCharacters();
    const bool isDone = mCurrentOffset >= mFullText.Length();
    const bool hasGrown = mCurrentOffset != typedBefore;
    if (isDone) {
        Show(mSource); // without the typed text's line breaks, which would stay in a label that changes its size
    } else if (hasGrown || hasNewWidth || !mFade.empty()) {
        for (FadeEntry& entry : mFade) entry.alpha += RealTime::deltaTime() / fadeInTime;
        mFade.RemoveAll([](const FadeEntry& entry) { return entry.alpha >= 1; });
        ShowTyped();
    }
    if (hasGrown && fadeInTime == 0 && !keepFullDimensions && scrollView) scrollView->UpdatePosition();
    if (isDone) NotifyFinished();
}

void TypewriterEffect::TypeDueCharacters() {
    charsPerSecond = Mathf::Max(charsPerSecond, 1);
    while (mCurrentOffset < mFullText.Length() && mNextChar <= RealTime::time()) {
        const int start = mCurrentOffset;
        // Markup is typed with the next character.
        bool isMarkup = mLabel->supportEncoding();
        while (isMarkup) isMarkup = BrixText::ParseSymbol(mFullText, mCurrentOffset);
        if (mCurrentOffset >= mFullText.Length()) return;

        mCurrentOffset += GetLengthAt(mCurrentOffset);
        mNextChar = (mNextChar == 0 ? RealTime::time() : mNextChar) + GetDelayAfter(start);
        if (fadeInTime != 0) mFade.Add({start, mFullText.Substring(start, mCurrentOffset - start), 0});
    }
}

/// The length of the symbol at the index, or 1 for a plain character.
int TypewriterEffect::GetLengthAt(int index) const {
    const Ref<UIFont>& font = mLabel->bitmapFont();
    const bool drawsSymbols = mLabel->supportEncoding() && mLabel->symbolStyle() != BrixText::SymbolStyle::None;
    if (!font || font->isDynamic() || !drawsSymbols) return 1;
    const BMSymbol* symbol = font->GetLastFont().MatchSymbol(mFullText, index, mFullText.Length());
    return symbol ? symbol->length() : 1;
}

float TypewriterEffect::GetDelayAfter(int index) const {
    const float delay = 1 / float(charsPerSecond);
    const char16_t typed = mFullText[index];
    if (typed == '\n') return delay + delayOnNewLine;
    const bool endsWord = index + 1 == mFullText.Length() || mFullText[index + 1] <= ' ';
    return endsWord && (typed == '.' || typed == '!' || typed == '?') ? delay + delayOnPeriod : delay;
}

/// Alpha codes would show what follows them, and take no room.
static String RemoveAlphaCodes(const String& text) {
    const std::u16string_view source = text.View();
    std::u16string kept;
    for (size_t i = 0; i < source.size(); ++i) {
        const std::u16string_view code = source.substr(i, 4);
        const bool isAlpha = code.size() == 4 && code[0] == '[' && code[3] == ']' && BrixText::IsHex(code[1]) &&
                             BrixText::IsHex(code[2]);
        if (isAlpha)
            i += 3;
        else
            kept += source[i];
    }
    return String(kept);
}

void TypewriterEffect::ShowTyped() {
    StringBuilder shown(mFullText.Substring(0, mFade.empty() ? mCurrentOffset : mFade[0].index));
    for (const FadeEntry& entry : mFade)
        shown.Append(u'[').Append(BrixText::EncodeAlpha(entry.alpha)).Append(u']').Append(entry.text);
    if (keepFullDimensions)
        shown.Append(FixedTexts::kHidingMarker).Append(RemoveAlphaCodes(mFullText.Substring(mCurrentOffset)));
    Show(shown.ToString());
}

void TypewriterEffect::Finish() {
    if (!mActive) return;
    if (mReset) {
        SetLabelShown(true);
    } else if (mLabel && !HasNewText()) {
        mCurrentOffset = int(mFullText.View().size());
        mFade.Clear();
        Show(mSource);
    }
    if (keepFullDimensions && scrollView) scrollView->UpdatePosition();
    NotifyFinished();
}

void TypewriterEffect::NotifyFinished() {
    mActive = false;                  // first, so that a handler can begin the next text
    if (current == Ref(this)) return; // a text that a handler began has ended at once
    const CurrentScope scope(current, this);
    EventDelegate::Execute(onFinished);
}

} // namespace UlmarEngine::Brix
