// A label's quads, and queries about the characters, words and links at a position.
#include "Toolkit/Core/FixedTexts.h"
#include "Toolkit/Text/UIFont.h"
#include "Toolkit/Text/UILabel.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

using Text = std::u16string_view;

/// The shadows' offsets, in units of the effect distance. Shadow uses the first, Outline four, Outline8 all.
static constexpr Vector2 kShadowDirections[] = {{1, -1}, {-1, 1}, {1, 1}, {-1, -1}, {-1, 0}, {1, 0}, {0, 1}, {0, -1}};
static constexpr float kBeyondLineEnd = 1000; ///< pixels that Home and End move the caret

static int CountShadows(UILabel::Effect effect) {
    switch (effect) {
    case UILabel::Effect::Shadow: return 1;
    case UILabel::Effect::Outline: return 4;
    case UILabel::Effect::Outline8: return 8;
    default: return 0;
    }
}

// ---- Filling

bool UILabel::HasPremultipliedFont() const { return mFont && mFont->premultipliedAlphaShader(); }

void UILabel::OnFill(BetterList<Vector3>& verts, BetterList<Vector2>& uvs, BetterList<Color32>& cols) {
    if (!isValid()) return;
    const int start = verts.size;
    const String text = processedText();
    // The text may have been wrapped anew, or changed while the label was hidden.
    if (autoResizeBoxCollider) ResizeCollider();
    mHasStaleQuads = false; // a rebuild of the font from here on sets it again
    UpdateBrixText();
    BrixText::tint = GetVertexColor(HasPremultipliedFont());
    BrixText::Print(text, verts, &uvs, &cols);
    BrixText::ClearFonts();
    ApplyOffset(verts, start);
    if (mFont && mFont->packedFontShader()) return; // its vertex colours select channels: nothing may change them

    const int lastPass = ApplyEffect(verts, uvs, cols, start);
    if (onPostFill != nullptr) onPostFill(this, lastPass, verts, uvs, cols);
}

/// Returns the first vertex of the last shadow.
int UILabel::ApplyEffect(BetterList<Vector3>& verts, BetterList<Vector2>& uvs, BetterList<Color32>& cols, int start) {
    const int count = verts.size - start;
    for (int pass = 0; pass < CountShadows(mEffectStyle); ++pass) {
        if (pass > 0) start += count;
        const Vector2 offset = Vector2::Scale(kShadowDirections[pass], mEffectDistance);
        ApplyShadow(verts, uvs, cols, start, start + count, offset.x, offset.y);
    }
    return start;
}

void UILabel::ApplyShadow(BetterList<Vector3>& verts, BetterList<Vector2>& uvs, BetterList<Color32>& cols, int start,
                          int end, float x, float y) {
    const bool premultiplies = HasPremultipliedFont();
    const auto shadowOf = [&](uint8_t glyphAlpha) -> Color32 {
        Color c = mEffectColor;
        c.a = c.a * finalAlpha * (float(glyphAlpha) / 255);
        return premultiplies ? BrixTools::ApplyPMA(c) : c;
    };
    const Color32 ofOpaque = shadowOf(255);
    for (int i = start; i < end; ++i) {
        verts.Add(verts[i]);
        uvs.Add(uvs[i]);
        cols.Add(cols[i]);
        verts[i].x += x;
        verts[i].y += y;
        cols[i] = cols[i].a == 255 ? ofOpaque : shadowOf(cols[i].a);
    }
}

Vector2 UILabel::ApplyOffset(BetterList<Vector3>& verts, int start) {
    const Vector2 pivot = pivotOffset();
    const float width = float(mWidth), height = float(mHeight);
    const Vector2 offset{
        Mathf::Round(Mathf::Lerp(0, -width, pivot.x)),
        Mathf::Round(Mathf::Lerp(height, 0, pivot.y) + Mathf::Lerp(mCalculatedSize.y - height, 0, pivot.y))};
    for (int i = start; i < verts.size; ++i) {
        verts[i].x += offset.x;
        verts[i].y += offset.y;
    }
    return offset;
}

// ---- Caret and selection

void UILabel::PrintOverlay(int start, int end, UIGeometry& caret, UIGeometry* highlight, const Color& caretColor,
                           const Color& highlightColor) {
    caret.Clear();
    if (highlight) highlight->Clear();
    if (!isValid()) return;

    const String text = processedText();
    const bool hasSelection = highlight && start != end;
    UpdateBrixText();
    BrixText::PrintCaretAndSelection(text, start, end, &caret.verts, hasSelection ? &highlight->verts : nullptr);
    BrixText::ClearFonts();
    FinishOverlay(caret, caretColor);
    if (hasSelection) FinishOverlay(*highlight, highlightColor);
}

void UILabel::FinishOverlay(UIGeometry& overlay, const Color& color) {
    ApplyOffset(overlay.verts, 0);
    for (int i = 0; i < overlay.verts.size; ++i) {
        overlay.uvs.Add({0.5f, 0.5f});
        overlay.cols.Add(Color(color.r, color.g, color.b, color.a * finalAlpha));
    }
}

// ---- Characters by position

/// Fills mTempVerts and mTempIndices, in the label's space.
void UILabel::PrintCharacterPositions(bool precise) {
    mTempVerts.Clear();
    mTempIndices.Clear();
    const String text = processedText();
    if (String::IsNullOrEmpty(text)) return;
    UpdateBrixText();
    if (precise)
        BrixText::PrintExactCharacterPositions(text, mTempVerts, mTempIndices);
    else
        BrixText::PrintApproximateCharacterPositions(text, mTempVerts, mTempIndices);
    BrixText::ClearFonts();
    ApplyOffset(mTempVerts, 0);
}

int UILabel::GetCharacterIndexAtPosition(const Vector3& worldPos, bool precise) {
    const Vector3 local = cachedTransform()->InverseTransformPoint(worldPos);
    return GetCharacterIndexAtPosition(Vector2{local.x, local.y}, precise);
}

int UILabel::GetCharacterIndexAtPosition(const Vector2& localPos, bool precise) {
    if (!isValid()) return 0;
    PrintCharacterPositions(precise);
    if (mTempVerts.size == 0) return 0;
    return precise ? BrixText::GetExactCharacterIndex(mTempVerts, mTempIndices, localPos)
                   : BrixText::GetApproximateCharacterIndex(mTempVerts, mTempIndices, localPos);
}

int UILabel::GetCharacterIndex(int currentIndex, KeyCode key) {
    if (!isValid()) return currentIndex;
    const int length = int(processedText().View().size());
    if (length == 0) return 0;

    PrintCharacterPositions(false);
    if (const int current = mTempIndices.IndexOf(currentIndex); current >= 0) {
        const float line = float(defaultFontSize()) + effectiveSpacingY();
        Vector2 pos = mTempVerts[current];
        if (key == KeyCode::UpArrow) pos.y += line;
        if (key == KeyCode::DownArrow) pos.y -= line;
        if (key == KeyCode::Home) pos.x -= kBeyondLineEnd;
        if (key == KeyCode::End) pos.x += kBeyondLineEnd;
        const int found = BrixText::GetApproximateCharacterIndex(mTempVerts, mTempIndices, pos);
        if (found != currentIndex) return found;
    }
    if (key == KeyCode::UpArrow || key == KeyCode::Home) return 0;
    return key == KeyCode::DownArrow || key == KeyCode::End ? length : currentIndex;
}

// ---- Words and links

String UILabel::GetWordAtPosition(const Vector3& worldPos) {
    return GetWordAtCharacterIndex(GetCharacterIndexAtPosition(worldPos, true));
}
String UILabel::GetWordAtPosition(const Vector2& localPos) {
    return GetWordAtCharacterIndex(GetCharacterIndexAtPosition(localPos, true));
}

String UILabel::GetWordAtCharacterIndex(int characterIndex) const {
    const Text text = mText.View();
    const size_t index = size_t(characterIndex);
    if (index >= text.size()) return nullptr;
    const size_t start = text.find_last_of(u" \n", index) + 1;
    const size_t end = std::min(text.find_first_of(FixedTexts::kWordEnds, index), text.size());
    return start < end ? BrixText::StripSymbols(String(text.substr(start, end - start))) : nullptr;
}

String UILabel::GetUrlAtPosition(const Vector3& worldPos) {
    return GetUrlAtPosition(Vector2(cachedTransform()->InverseTransformPoint(worldPos)));
}
String UILabel::GetUrlAtPosition(const Vector2& localPos) {
    const int index = GetCharacterIndexAtPosition(localPos, true);
    if (index == 0) return nullptr; // no character is there, or the first one, which stands in front of all links
    return GetUrlAtCharacterIndex(index);
}

String UILabel::GetUrlAtCharacterIndex(int characterIndex) const {
    const Text text = mText.View();
    const size_t index = size_t(characterIndex);
    if (characterIndex < 0 || index + FixedTexts::kLinkEnd.size() >= text.size()) return nullptr;
    const size_t link = text.rfind(FixedTexts::kLinkStart, index);
    if (link == Text::npos) return nullptr;
    const size_t address = link + FixedTexts::kLinkStart.size(), bracket = text.find(u']', address);
    if (bracket == Text::npos || text.find(FixedTexts::kLinkEnd, bracket) < index) return nullptr;
    return String(text.substr(address, bracket - address));
}

// ---- Other texts in this label's font and width

int UILabel::CalculateOffsetToFit(const String& text) {
    ProcessIfStale(); // finds the font size
    UpdateBrixText();
    BrixText::encoding = BrixText::useSymbols = false;
    BrixText::symbolStyle = SymbolStyle::None;
    const int offset = BrixText::CalculateOffsetToFit(text);
    BrixText::ClearFonts();
    return offset;
}

bool UILabel::Wrap(const String& text, String& final, int height) {
    ProcessIfStale();
    UpdateBrixText();
    BrixText::rectHeight = BrixText::regionHeight = height;
    const bool fits = BrixText::WrapText(text, final);
    BrixText::ClearFonts();
    return fits;
}

} // namespace UlmarEngine::Brix
