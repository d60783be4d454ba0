// Fitting a label's text to its rectangle, or the rectangle to the text.
#include "Toolkit/Layout/UIRoot.h"
#include "Toolkit/Text/UIFont.h"
#include "Toolkit/Text/UILabel.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

static constexpr int kShrinkStep = 2;          ///< the difference between the font sizes that are tried
static constexpr int kLargestFinalSize = 4096; ///< bounds the attempts, whatever size a file states
static constexpr int kRoomToMeasure = 100000;  ///< a widget's size while its text's natural size is found

// ---- The text engine's settings

void UILabel::LoadRectangle(int width, int height) const {
    BrixText::rectWidth = width;
    BrixText::rectHeight = height;
    BrixText::regionWidth = Mathf::RoundToInt(float(width) * (mDrawRegion.z - mDrawRegion.x));
    BrixText::regionHeight = Mathf::RoundToInt(float(height) * (mDrawRegion.w - mDrawRegion.y));
}

void UILabel::LoadFonts() const {
    BrixText::dynamicFont = mFont ? mFont->dynamicFont() : mTrueTypeFont;
    BrixText::bitmapFont = mFont && !BrixText::dynamicFont ? &mFont->GetLastFont() : nullptr;
}

float UILabel::GetFontScale() const {
    if (trueTypeFont() || !mFont) return mScale;
    return mScale * float(mFontSize) / float(std::max(mFont->defaultSize(), 1));
}

float UILabel::GetPixelDensity(float withoutRoot) {
    if (!keepCrisp()) return 1;
    const Ref<UIRoot> above = root();
    return above ? above->pixelSizeAdjustment() : withoutRoot;
}

UILabel::Alignment UILabel::GetEffectiveAlignment() const {
    if (mAlignment != Alignment::Automatic) return mAlignment;
    const float x = pivotOffset().x;
    return x == 0 ? Alignment::Left : x == 1 ? Alignment::Right : Alignment::Center;
}

void UILabel::UpdateBrixText() {
    BrixText::fontSize = mFinalFontSize;
    BrixText::fontStyle = mFontStyle;
    LoadRectangle(mWidth, mHeight);
    BrixText::gradient = mApplyGradient && !(mFont && mFont->packedFontShader());
    BrixText::gradientTop = mGradientTop;
    BrixText::gradientBottom = mGradientBottom;
    BrixText::encoding = mEncoding;
    BrixText::premultiply = mPremultiply;
    BrixText::symbolStyle = mSymbols;
    BrixText::maxLines = mMaxLineCount;
    BrixText::spacingX = effectiveSpacingX();
    BrixText::spacingY = effectiveSpacingY();
    BrixText::fontScale = GetFontScale();
    LoadFonts();

    BrixText::pixelDensity = GetPixelDensity(BrixText::pixelDensity);
    if (mDensity != BrixText::pixelDensity) {
        ProcessText(false, false);
        LoadRectangle(mWidth, mHeight);
    }
    BrixText::alignment = GetEffectiveAlignment();
    BrixText::Update();
}

// ---- Fitting

void UILabel::ProcessText(bool legacyMode, bool full) {
    if (!isValid()) return;
    mShouldBeProcessed = false;
    mChanged = true;

    const auto orUnlimited = [](int limit) { return limit != 0 ? limit : BrixText::kUnlimited; };
    LoadRectangle(legacyMode ? orUnlimited(mMaxLineWidth) : mWidth, legacyMode ? orUnlimited(mMaxLineHeight) : mHeight);
    const int size = legacyMode ? Mathf::RoundToInt(cachedTransform()->localScale().x) : defaultFontSize();
    mFinalFontSize = std::min(Mathf::Abs(size), kLargestFinalSize);
    mScale = 1;
    if (BrixText::regionWidth < 1 || BrixText::regionHeight < 0) {
        mProcessedText = "";
        return;
    }

    mDensity = GetPixelDensity(mDensity);
    if (full) UpdateBrixText();
    if (mOverflow == Overflow::ResizeFreely) BrixText::rectWidth = BrixText::regionWidth = BrixText::kUnlimited;
    if (mOverflow == Overflow::ResizeFreely || mOverflow == Overflow::ResizeHeight)
        BrixText::rectHeight = BrixText::regionHeight = BrixText::kUnlimited;

    if (mFinalFontSize < 1) {
        cachedTransform()->SetLocalScale(Vector3::one());
        mProcessedText = "";
    } else if (WrapAtBestSize()) {
        mCalculatedSize = BrixText::CalculatePrintedSize(mProcessedText);
        FollowPrintedSize();
        if (legacyMode) {
            SetWidth(Mathf::RoundToInt(mCalculatedSize.x));
            SetHeight(Mathf::RoundToInt(mCalculatedSize.y));
            cachedTransform()->SetLocalScale(Vector3::one());
        }
    }
    if (full) BrixText::ClearFonts();
}

/// Returns false if the text must shrink to fit, but fits at no size.
bool UILabel::WrapAtBestSize() {
    const bool rasterisesAnew = keepCrisp();
    const bool useEllipsis = mOverflowEllipsis && mOverflow == Overflow::ClampContent;
    for (int size = mFinalFontSize; size >= 1; size -= kShrinkStep) {
        if (rasterisesAnew) {
            BrixText::fontSize = mFinalFontSize = size;
        } else {
            mScale = float(size) / float(mFinalFontSize);
            BrixText::fontScale = GetFontScale();
        }
        BrixText::Update(false);
        if (BrixText::WrapText(mText, mProcessedText, true, false, useEllipsis) || !shrinkToFit()) return true;
    }
    return false;
}

void UILabel::FollowPrintedSize() {
    const auto sizeFor = [](float printed, int least, float drawnFraction) {
        const int size = std::max(least, Mathf::RoundToInt(printed));
        return BrixMath::EvenAbove(drawnFraction == 1 ? size : Mathf::RoundToInt(float(size) / drawnFraction));
    };
    if (mOverflow == Overflow::ResizeFreely)
        mWidth = sizeFor(mCalculatedSize.x, minWidth(), mDrawRegion.z - mDrawRegion.x);
    if (mOverflow == Overflow::ResizeFreely || mOverflow == Overflow::ResizeHeight)
        mHeight = sizeFor(mCalculatedSize.y, minHeight(), mDrawRegion.w - mDrawRegion.y);
}

void UILabel::ProcessIfStale() {
    if (mShouldBeProcessed) ProcessText();
}

const String& UILabel::processedText() {
    if (mLastWidth != mWidth || mLastHeight != mHeight) {
        mLastWidth = mWidth;
        mLastHeight = mHeight;
        SetShouldBeProcessed(true);
    }
    ProcessIfStale();
    return mProcessedText;
}

Vector2 UILabel::printedSize() {
    ProcessIfStale();
    return mCalculatedSize;
}

// ---- Sizes from the text

void UILabel::AssumeNaturalSize() {
    if (!isValid()) return;
    mWidth = mHeight = kRoomToMeasure;
    ProcessText();
    mWidth = BrixMath::EvenAbove(Mathf::RoundToInt(mCalculatedSize.x));
    mHeight = BrixMath::EvenAbove(Mathf::RoundToInt(mCalculatedSize.y));
    MarkAsChanged();
}

void UILabel::MakePixelPerfect() {
    if (!isValid()) return UIWidget::MakePixelPerfect();
    cachedTransform()->SetLocalPosition(BrixTools::Round(cachedTransform()->localPosition()));
    cachedTransform()->SetLocalScale(Vector3::one());
    if (mOverflow == Overflow::ResizeFreely) return AssumeNaturalSize();

    const int width = mWidth, height = mHeight;
    const Overflow overflow = std::exchange(mOverflow, Overflow::ShrinkContent);
    if (overflow != Overflow::ResizeHeight) mWidth = kRoomToMeasure;
    mHeight = kRoomToMeasure;
    ProcessText();
    mOverflow = overflow;
    mWidth = std::max(width, BrixMath::EvenAbove(std::max(Mathf::RoundToInt(mCalculatedSize.x), minWidth())));
    mHeight = std::max(height, BrixMath::EvenAbove(std::max(Mathf::RoundToInt(mCalculatedSize.y), minHeight())));
    MarkAsChanged();
}

void UILabel::UpgradeFrom265() {
    ProcessText(true, true);
    if (mShrinkToFit) {
        SetOverflowMethod(Overflow::ShrinkContent);
        mMaxLineCount = 0;
    }
    if (mMaxLineWidth != 0) {
        SetWidth(mMaxLineWidth);
        SetOverflowMethod(mMaxLineCount > 0 ? Overflow::ResizeHeight : Overflow::ShrinkContent);
    } else {
        SetOverflowMethod(Overflow::ResizeFreely);
    }
    if (mMaxLineHeight != 0) SetHeight(mMaxLineHeight);
    if (mFont) {
        if (mHeight < mFont->defaultSize()) SetHeight(mFont->defaultSize());
        SetFontSize(mFont->defaultSize());
    }
    mMaxLineWidth = mMaxLineHeight = 0;
    mShrinkToFit = false;
    BrixTools::UpdateWidgetCollider(gameObject(), true);
}

// ---- As a widget, whose size may depend on its text

bool UILabel::isAnchoredHorizontally() {
    return UIWidget::isAnchoredHorizontally() || mOverflow == Overflow::ResizeFreely;
}

bool UILabel::isAnchoredVertically() {
    return UIWidget::isAnchoredVertically() || mOverflow == Overflow::ResizeFreely ||
           mOverflow == Overflow::ResizeHeight;
}

void UILabel::OnAnchor() {
    const bool isHeightGiven = mOverflow == Overflow::ResizeHeight && topAnchor.target && bottomAnchor.target;
    const bool isSizeGiven = mOverflow == Overflow::ResizeFreely && isFullyAnchored();
    if (isHeightGiven || isSizeGiven) mOverflow = Overflow::ShrinkContent;
    const int width = mWidth;
    UIWidget::OnAnchor();
    if (mOverflow == Overflow::ResizeHeight && mWidth != width) SetShouldBeProcessed(true); // its height follows
}

Vector2 UILabel::localSize() {
    ProcessIfStale();
    return UIWidget::localSize();
}

Corners UILabel::localCorners() {
    ProcessIfStale();
    return UIWidget::localCorners();
}

Corners UILabel::worldCorners() {
    ProcessIfStale();
    return UIWidget::worldCorners();
}

Vector4 UILabel::drawingDimensions() {
    ProcessIfStale();
    return UIWidget::drawingDimensions();
}

Sides UILabel::GetSides(const Ref<Transform>& relativeTo) {
    ProcessIfStale();
    return UIWidget::GetSides(relativeTo);
}

} // namespace UlmarEngine::Brix
