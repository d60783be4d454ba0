#pragma once
#include "ScriptApi/Input/KeyCode.h"
#include "ScriptCore/Dictionary.h"
#include "Toolkit/Core/UIWidget.h"
#include "Toolkit/Text/BrixText.h"

namespace UlmarEngine::Brix {

/// The text widget, in a UIFont or directly in a dynamic Font. A change marks it; its text is then "processed"
/// (wrapped, and fitted as the overflow method says) on first need, and printed when the panel asks for geometry.
class UILabel : public UIWidget {
public:
    enum class Effect { None, Shadow, Outline, Outline8 };
    enum class Overflow {
        ShrinkContent, ///< the text gets smaller, two sizes at a time
        ClampContent,  ///< the rest is cut off
        ResizeFreely,  ///< the widget follows the text
        ResizeHeight
    };
    /// Whether a dynamic font that shrinks is rasterised at its new size, or scaled. OnDesktop acts as Never.
    enum class Crispness { Never, OnDesktop, Always };
    using Alignment = BrixText::Alignment;
    using SymbolStyle = BrixText::SymbolStyle;

    static void Describe(Description<UILabel>& type);

    // --- Text
    const String& text() const { return mText; }
    void SetText(const String& text);
    const String& processedText(); ///< the text after wrapping
    Vector2 printedSize();
    bool supportEncoding() const { return mEncoding; } ///< whether markup is read
    void SetSupportEncoding(bool support) { SetAndMark(mEncoding, support); }
    SymbolStyle symbolStyle() const { return mSymbols; }
    void SetSymbolStyle(SymbolStyle style) { SetAndMark(mSymbols, style); }
    // For the callback lists of progress bars and popup lists: these show the value of the control that calls them.
    void SetCurrentProgress();
    void SetCurrentPercent();
    void SetCurrentSelection();

    // --- Font. Setting one kind clears the other.
    const Ref<UIFont>& bitmapFont() const { return mFont; }
    void SetBitmapFont(Ref<UIFont> font);
    const Ref<UIFont>& font() const { return mFont; }
    void SetFont(const Ref<UIFont>& font) { SetBitmapFont(font); }
    Ref<Font> trueTypeFont() const; ///< the dynamic font, also if a UIFont wraps it
    void SetTrueTypeFont(Ref<Font> font);
    Ref<Object> ambigiousFont() const;
    void SetAmbigiousFont(const Ref<Object>& font);
    bool isValid() const { return mFont || mTrueTypeFont; }
    int fontSize() const { return mFontSize; }
    void SetFontSize(int size);
    int defaultFontSize() const;
    int finalFontSize() const; ///< after shrinking
    FontStyle fontStyle() const { return mFontStyle; }
    void SetFontStyle(FontStyle style);
    Crispness keepCrispWhenShrunk = Crispness::OnDesktop;
    bool keepCrisp() const;
    Ref<Material> material() override;
    void SetMaterial(const Ref<Material>& material) override;

    // --- Layout
    Alignment alignment() const { return mAlignment; } ///< Automatic follows the pivot
    void SetAlignment(Alignment alignment);
    Overflow overflowMethod() const { return mOverflow; }
    void SetOverflowMethod(Overflow overflow) { SetAndMark(mOverflow, overflow); }
    bool overflowEllipsis() const { return mOverflowEllipsis; } ///< ends a text that ClampContent cuts off
    void SetOverflowEllipsis(bool ellipsis) { SetAndMark(mOverflowEllipsis, ellipsis); }
    bool shrinkToFit() const { return mOverflow == Overflow::ShrinkContent; }
    void SetShrinkToFit(bool shrink);                  ///< false does nothing
    int maxLineCount() const { return mMaxLineCount; } ///< 0 means unlimited
    void SetMaxLineCount(int count);
    bool multiLine() const { return mMaxLineCount != 1; }
    void SetMultiLine(bool multiLine);
    int lineWidth() const { return width(); }
    void SetLineWidth(int width) { SetWidth(width); }
    int lineHeight() const { return height(); }
    void SetLineHeight(int height) { SetHeight(height); }

    // Extra pixels between characters and between lines.
    int spacingX() const { return mSpacingX; }
    void SetSpacingX(int spacing) { SetAndMark(mSpacingX, spacing); }
    int spacingY() const { return mSpacingY; }
    void SetSpacingY(int spacing) { SetAndMark(mSpacingY, spacing); }
    bool useFloatSpacing() const { return mUseFloatSpacing; }
    void SetUseFloatSpacing(bool use) { SetAndMark(mUseFloatSpacing, use); }
    float floatSpacingX() const { return mFloatSpacingX; }
    void SetFloatSpacingX(float spacing);
    float floatSpacingY() const { return mFloatSpacingY; }
    void SetFloatSpacingY(float spacing);
    float effectiveSpacingX() const { return mUseFloatSpacing ? mFloatSpacingX : float(mSpacingX); }
    float effectiveSpacingY() const { return mUseFloatSpacing ? mFloatSpacingY : float(mSpacingY); }

    void ProcessText() { ProcessText(false, true); }
    /// In legacy mode the transform's scale is the font size. If `full` is false, BrixText has the settings already.
    void ProcessText(bool legacyMode, bool full);
    void UpdateBrixText(); ///< loads the label's settings into the text engine
    void AssumeNaturalSize();
    void MakePixelPerfect() override;
    void MarkAsChanged() override;
    bool shouldBeProcessed() const { return mShouldBeProcessed; }
    void SetShouldBeProcessed(bool should);

    // --- Looks
    bool applyGradient() const { return mApplyGradient; }
    void SetApplyGradient(bool apply) { SetAndMark(mApplyGradient, apply); }
    Color gradientTop() const { return mGradientTop; }
    void SetGradientTop(const Color& color);
    Color gradientBottom() const { return mGradientBottom; }
    void SetGradientBottom(const Color& color);
    Effect effectStyle() const { return mEffectStyle; }
    void SetEffectStyle(Effect effect) { SetAndMark(mEffectStyle, effect); }
    Color effectColor() const { return mEffectColor; }
    void SetEffectColor(const Color& color);
    Vector2 effectDistance() const { return mEffectDistance; }
    void SetEffectDistance(const Vector2& distance) { SetAndMark(mEffectDistance, distance); }

    void OnFill(BetterList<Vector3>& verts, BetterList<Vector2>& uvs, BetterList<Color32>& cols) override;
    Vector2 ApplyOffset(BetterList<Vector3>& verts, int start); ///< moves the text engine's output to the pivot
    /// Appends a copy of the vertices from start to end, and turns the originals into a shadow, moved by (x, y).
    void ApplyShadow(BetterList<Vector3>& verts, BetterList<Vector2>& uvs, BetterList<Color32>& cols, int start,
                     int end, float x, float y);

    // --- Questions about the printed text. A Vector3 is in world space, a Vector2 in the label's.
    int GetCharacterIndexAtPosition(const Vector3& worldPos, bool precise);
    int GetCharacterIndexAtPosition(const Vector2& localPos, bool precise);
    int GetCharacterIndex(const Vector3& worldPos) { return GetCharacterIndexAtPosition(worldPos, false); }
    int GetCharacterIndex(const Vector2& localPos) { return GetCharacterIndexAtPosition(localPos, false); }
    int GetCharacterIndex(int currentIndex, KeyCode key); ///< where Up, Down, Home or End leads
    // These return null if there is no word or link.
    String GetWordAtPosition(const Vector3& worldPos);
    String GetWordAtPosition(const Vector2& localPos);
    String GetWordAtCharacterIndex(int characterIndex) const;
    String GetUrlAtPosition(const Vector3& worldPos);
    String GetUrlAtPosition(const Vector2& localPos);
    String GetUrlAtCharacterIndex(int characterIndex) const;
    int CalculateOffsetToFit(const String& text);
    bool Wrap(const String& text, String& final, int height = BrixText::kUnlimited);
    /// Fills the geometry of a caret before `end` and, if given, that of a selection from `start`.
    void PrintOverlay(int start, int end, UIGeometry& caret, UIGeometry* highlight, const Color& caretColor,
                      const Color& highlightColor);

    // --- As a widget
    bool isAnchoredHorizontally() override;
    bool isAnchoredVertically() override;
    Vector2 localSize() override;
    Corners localCorners() override;
    Corners worldCorners() override;
    Vector4 drawingDimensions() override;
    Sides GetSides(const Ref<Transform>& relativeTo) override;

    static void OnFontChanged(const Ref<Font>& font); ///< called when the font's texture was rebuilt

protected:
    void OnInit() override;
    void OnStart() override;
    void OnAnchor() override;
    void OnDisable() override;
    void UpgradeFrom265() override;

private:
    struct FontUsage {
        int labels = 0;
        Delegate<void()> onRebuild; ///< the labels' listener in the font's callback
    };

    template <class T> void SetAndMark(T& field, const T& value) {
        if (field == value) return;
        field = value;
        MarkAsChanged();
    }
    static void ResetStatics();
    static void RefillStaleLabels();
    void OnApplicationPause(bool paused);
    void UpdateAnchorsAndDensity();
    void SetActiveFont(const Ref<Font>& font);
    void ProcessAndRequest();
    void ProcessIfStale();
    void LoadRectangle(int width, int height) const;
    void LoadFonts() const;
    float GetFontScale() const;
    float GetPixelDensity(float withoutRoot);
    bool HasPremultipliedFont() const;
    void MarkAndProcess();
    Alignment GetEffectiveAlignment() const;
    bool WrapAtBestSize();
    void FollowPrintedSize();

    int ApplyEffect(BetterList<Vector3>& verts, BetterList<Vector2>& uvs, BetterList<Color32>& cols, int start);
    void PrintCharacterPositions(bool precise);
    void FinishOverlay(UIGeometry& overlay, const Color& color);

    Ref<Font> mTrueTypeFont;
    Ref<UIFont> mFont;
    String mText = "";
    int mFontSize = 16;
    FontStyle mFontStyle = FontStyle::Normal;
    Alignment mAlignment = Alignment::Automatic;
    bool mEncoding = true;
    int mMaxLineCount = 0;
    Effect mEffectStyle = Effect::None;
    Color mEffectColor = Color::black();
    SymbolStyle mSymbols = SymbolStyle::Normal;
    Vector2 mEffectDistance = Vector2::one();
    Overflow mOverflow = Overflow::ShrinkContent;
    Ref<Material> mMaterial;
    bool mApplyGradient = false;
    Color mGradientTop = Color::white(), mGradientBottom{0.7f, 0.7f, 0.7f};
    int mSpacingX = 0, mSpacingY = 0;
    bool mUseFloatSpacing = false;
    float mFloatSpacingX = 0, mFloatSpacingY = 0;
    bool mOverflowEllipsis = false;
    // Stored by older scenes, and converted when the label starts.
    bool mShrinkToFit = false;
    int mMaxLineWidth = 0, mMaxLineHeight = 0;
    float mLineWidth = 0;
    bool mMultiline = true;

    Ref<Font> mActiveTTF;   ///< the font whose entry in mFontUsage counts this label
    bool mIsListed = false; ///< whether mList contains this label
    bool mShouldBeProcessed = true;
    bool mHasStaleQuads = false; ///< printed before its font's texture was rebuilt
    bool mPremultiply = false;
    String mProcessedText = "";
    Vector2 mCalculatedSize;
    float mDensity = 1; ///< the pixel density that the text was fitted for
    float mScale = 1;   ///< the factor by which the text was shrunk
    int mFinalFontSize = 0;
    int mLastWidth = 0, mLastHeight = 0; ///< the widget's size in the last call of processedText

    static inline List<Ref<UILabel>> mList;              ///< the labels between OnInit and OnDisable
    static inline Dictionary<int, FontUsage> mFontUsage; ///< keyed by the dynamic font's instance ID
    static inline BetterList<Vector3> mTempVerts;
    static inline BetterList<int> mTempIndices;
};

} // namespace UlmarEngine::Brix
