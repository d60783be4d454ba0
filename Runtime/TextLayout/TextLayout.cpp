#include "Runtime/TextLayout/TextLayout.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Fonts/Font.h"
#include "Runtime/TextLayout/RichText.h"
#include <cassert>
#include <utility>

static constexpr int kCorners = 4;
static constexpr float kDefaultSpaceWidth = 4; // in pixels, for a font without a space character

static int LimitSize(float size) { return std::clamp(FloatToInt<int>(size), 0, TextLayout::kMaxFontSize); }

TextLayout::TextLayout(Font& font, std::u16string_view text, const TextLayoutSettings& settings, LaidOutText& result)
    : m_Font(font),
      m_Text(text),
      m_Settings(settings),
      m_Result(result) {
    assert(IsMainThread());
    const int size = settings.fontSize != 0 ? settings.fontSize : font.GetFontSize();
    m_BaseSize = LimitSize(float(size) * settings.sizeScale + 0.5f);
}

// ---- Preparing

bool TextLayout::Prepare() {
    if (m_Settings.richText) ParseTextFormat(m_Text, m_Changes);
    m_Text = m_Text.substr(0, kMaxCharacters);
    ResolveSizesAndMaterials();
    m_Formats = MakeTextFormatStack(m_Settings.color, m_BaseSize, m_Settings.fontStyle);

    // The space is measured before the next request, which may rebuild the texture without it.
    m_Font.RequestCharactersInTexture(u" ", m_BaseSize, m_Settings.fontStyle);
    const float space = GetAdvance(' ', m_Formats.back());
    m_TabWidth = std::max(1.f, std::trunc(m_Settings.tabSize * (space != 0 ? space : kDefaultSpaceWidth)));
    if (!m_Font.IsDestroyed()) m_Font.RequestCharactersInTexture(m_Text, m_BaseSize, m_Settings.fontStyle, m_Changes);

    m_LineHeight = m_BaseLineHeight;
    m_FormatLineHeight = GetLineHeightAt(m_BaseSize);
    m_Fits = m_BaseLineHeight <= m_Settings.extents.y;
    return m_Fits;
}

void TextLayout::ResolveSizesAndMaterials() {
    int smallestSize = m_BaseSize;
    bool hasTooManyMaterials = false;
    for (TextFormatChange& change : m_Changes) {
        if (change.flags & TextFormatChange::kClosingTag) continue;
        change.color.a = uint8_t(change.color.a * m_Settings.markupAlpha / 255);
        if (change.flags & TextFormatChange::kHasSize) {
            const float size = change.size != 0 ? float(change.size) * m_Settings.sizeScale : float(m_BaseSize);
            change.size = LimitSize(size * m_Settings.scaleFactor);
            if (change.size != 0) smallestSize = std::min(smallestSize, change.size);
        }
        hasTooManyMaterials |= change.material >= LaidOutText::kMaxMaterials;
        if (change.material < 0 || change.material >= LaidOutText::kMaxMaterials) change.material = 0;
    }
    if (hasTooManyMaterials) ReportWarning("Only %d materials are allowed per TextMesh.", LaidOutText::kMaxMaterials);
    m_BaseLineHeight = GetLineHeightAt(smallestSize);
}

// ---- Metrics. A static font has its glyphs in one size and style only.

float TextLayout::Snap(float value) const { return m_Settings.pixelCorrect ? std::floor(value + 0.5f) : value; }

float TextLayout::GetLineHeightAt(int size) const { return Snap(m_Font.GetLineSpacing(size) * m_Settings.lineSpacing); }

float TextLayout::GetAdvance(char16_t code, const TextFormat& format) const {
    return Snap(m_Font.IsDynamic() ? m_Font.GetCharacterWidth(code, format.size, format.style)
                                   : m_Font.GetCharacterWidth(code));
}

float TextLayout::GetKerning(char16_t code) const {
    const std::span<const Font::KerningValue> table = m_Font.GetKerningValues();
    if (table.empty() || !m_PreviousGlyph) [[likely]]
        return 0;

    // The table is ordered by the low bytes, so a run of entries may stand for several pairs.
    auto lowBytes = [](std::pair<uint16_t, uint16_t> pair) { return uint8_t(pair.first) << 8 | uint8_t(pair.second); };
    const std::pair<uint16_t, uint16_t> wanted(m_PreviousGlyph, code);
    auto entry =
        std::ranges::lower_bound(table, lowBytes(wanted), {}, [&](auto& each) { return lowBytes(each.first); });
    for (; entry != table.end() && lowBytes(entry->first) == lowBytes(wanted); ++entry) {
        if (entry->first != wanted) continue;
        const int size = m_Formats.back().size, ownSize = m_Font.GetFontSize();
        return Snap(size != 0 && ownSize != 0 ? entry->second * float(size) / float(ownSize) : entry->second);
    }
    return 0;
}

Rectf TextLayout::GetBounds() const {
    return {Snap(-m_MaxLineWidth * float(m_Settings.lineAlignment) / 2), 0, m_MaxLineWidth, m_Pen.y};
}

// ---- Characters. The functions that return a bool return false when layout stops.

bool TextLayout::Layout() {
    assert(!m_Formats.empty() && "Prepare comes first");
    m_Result.Clear();
    if (m_Font.IsDestroyed()) m_Text = {}; // the script that hears of its rebuild may have destroyed it
    m_Result.characters.reserve(m_Text.size() + 1);
    m_Result.vertices.reserve((m_Text.size() + 1) * kCorners);

    while (true) {
        ApplyFormatChanges();
        if (GetNextIndex() == std::ssize(m_Text)) break;
        const char16_t code = m_Text[size_t(GetNextIndex())];
        if (code == ' ') {
            EmitWhiteSpace(GetAdvance(' ', m_Formats.back()));
            continue;
        }
        const bool goesOn = code == '\n' ? EmitLineBreak(false) : code == '\t' ? EmitTab() : EmitGlyph(code);
        if (!goesOn) return false;
    }
    EmitLineBreak(true);
    return m_Fits;
}

void TextLayout::ApplyFormatChanges() {
    for (; m_NextChange < m_Changes.size() && m_Changes[m_NextChange].position <= GetNextIndex(); ++m_NextChange) {
        const TextFormatChange& change = m_Changes[m_NextChange];
        const int tagEnd = change.position + change.tagLength;
        while (GetNextIndex() < std::min(tagEnd, int(m_Text.size()))) EmitEmpty();
        if (GetNextIndex() < tagEnd) return; // the text was cut off inside this tag

        ApplyTextFormatChange(m_Formats, change);
        m_FormatLineHeight = GetLineHeightAt(m_Formats.back().size);
        if (change.flags & TextFormatChange::kQuad && change.tagLength > 0) EmitImage(change);
    }
}

void TextLayout::EmitEmpty(float advance) {
    m_Result.characters.push_back({m_Pen, advance, m_BaseLineHeight});
    const ColoredVertex atPen = {{m_Pen.x, m_Pen.y, 0}, m_Formats.back().color, {}};
    m_Result.vertices.insert(m_Result.vertices.end(), kCorners, atPen);
    m_Pen.x += advance;
}

void TextLayout::EmitWhiteSpace(float advance) {
    if (!std::exchange(m_IsInWhiteSpace, true)) m_WidthBeforeBreak = m_Pen.x;
    EmitEmpty(advance);
    m_BreakPosition = GetNextIndex();
    m_PreviousGlyph = 0;
}

bool TextLayout::EmitTab() {
    const float stop = m_TabWidth * (std::floor(m_Pen.x / m_TabWidth) + 1);
    if (m_Settings.extents.x > 0 && stop >= m_Settings.extents.x) return EmitLineBreak(false);
    EmitWhiteSpace(stop - m_Pen.x);
    return true;
}

/// The corners go clockwise from the upper left.
void TextLayout::ShowLastQuad(const Rectf& position, const Rectf& uv, bool isRotated) {
    const size_t first = m_Result.vertices.size() - kCorners;
    ColoredVertex* corner = &m_Result.vertices[first];
    const ColorRGBA32 color = m_Formats.back().color;
    corner[0] = {{position.x, position.y, 0}, color, {uv.x, uv.GetYMax()}};
    corner[1] = {{position.GetXMax(), position.y, 0}, color, {uv.GetXMax(), uv.GetYMax()}};
    corner[2] = {{position.GetXMax(), position.GetYMax(), 0}, color, {uv.GetXMax(), uv.y}};
    corner[3] = {{position.x, position.GetYMax(), 0}, color, {uv.x, uv.y}};
    if (isRotated) std::swap(corner[0].uv, corner[2].uv);

    auto& indices = m_Result.indices[size_t(m_Formats.back().material)];
    for (size_t offset : {1, 2, 0, 2, 3, 0}) indices.push_back(uint16_t(first + offset));
}

/// Shows an image in place of the last character of its tag, standing on the baseline.
void TextLayout::EmitImage(const TextFormatChange& quad) {
    const float ascent = m_Font.GetAscent();
    const int size = m_Formats.back().size, ownSize = m_Font.GetFontSize();
    const float height = size != 0 && ownSize != 0 ? float(size) / float(ownSize) * ascent : ascent;
    constexpr float kWidest = 1e6f; // pixels; keeps the pen finite
    const float width = std::clamp(height * quad.width / (quad.height != 0 ? quad.height : 1), -kWidest, kWidest);
    ShowLastQuad({m_Pen.x, m_Pen.y + ascent - height, width, height}, {quad.x, quad.y, quad.width, quad.height}, false);

    LaidOutText::Character& character = m_Result.characters.back();
    character.width = Snap(width);
    // The width, not the height: existing texts rely on it.
    character.lineHeight = std::max(character.lineHeight, width);
    m_LineHeight = std::max(m_LineHeight, character.lineHeight);
    m_Pen.x += character.width;
    m_IsInWhiteSpace = false;
    m_PreviousGlyph = 0;
}

bool TextLayout::EmitGlyph(char16_t code) {
    const TextFormat& format = m_Formats.back();
    const bool isDynamic = m_Font.IsDynamic();
    Rectf vert, uv;
    bool isRotated;
    m_Font.GetCharacterRenderInfo(code, isDynamic ? format.size : 0, isDynamic ? format.style : 0, vert, uv, isRotated);
    const float advance = GetAdvance(code, format);

    m_Pen.x += GetKerning(code);
    const bool passesEdge = m_Settings.extents.x > 0 && m_Pen.x + advance > m_Settings.extents.x;
    if (passesEdge && m_Pen.x > 0 && !WrapLine()) return false;

    const Rectf position = {m_Pen.x + Snap(vert.x), m_Pen.y - Snap(vert.y), Snap(vert.width), -Snap(vert.height)};
    EmitEmpty(advance);
    ShowLastQuad(position, uv, isRotated);
    m_Result.characters.back().lineHeight = m_FormatLineHeight;
    m_LineHeight = std::max(m_LineHeight, m_FormatLineHeight);
    m_IsInWhiteSpace = false;
    m_PreviousGlyph = code;
    return true;
}

bool TextLayout::EmitLineBreak(bool endsText) {
    EmitEmpty();
    FinishLine(GetNextIndex(), m_Pen.x, m_LineHeight);
    if (m_Pen.y + m_FormatLineHeight > m_Settings.extents.y) { // no room for another line
        m_Fits &= endsText;
        if (!m_Settings.generateOutOfBounds) return false;
    }
    m_Pen.x = 0;
    m_LineHeight = m_BaseLineHeight;
    m_IsInWhiteSpace = false;
    m_PreviousGlyph = 0;
    return true;
}

// ---- Lines

/// Word wrap: begins a new line for the next glyph, and moves the part of its word that was already laid out there.
bool TextLayout::WrapLine() {
    const int next = GetNextIndex();
    const bool breaksAtSpace = m_BreakPosition > m_LineStart;
    const int firstMoved = breaksAtSpace ? m_BreakPosition : next;
    const float finishedHeight = GetTallest(m_LineStart, firstMoved);
    const float newHeight = std::max(GetTallest(firstMoved, next), m_FormatLineHeight);

    if (m_Pen.y + finishedHeight + newHeight > m_Settings.extents.y) {
        m_Fits = false;
        if (!m_Settings.generateOutOfBounds) {
            EmitEmpty(); // stands for the end of the text
            FinishLine(GetNextIndex(), m_Pen.x, m_LineHeight);
            return false;
        }
    }

    const float wordX = firstMoved < next ? m_Result.characters[size_t(firstMoved)].cursorPos.x : m_Pen.x;
    FinishLine(firstMoved, breaksAtSpace ? m_WidthBeforeBreak : wordX, finishedHeight);
    m_MaxLineWidth = std::max(m_MaxLineWidth, wordX);
    const Vector2f shift = {-wordX, finishedHeight};
    Shift(firstMoved, next, shift, shift);
    m_Pen.x -= wordX;
    m_LineHeight = newHeight;
    return true;
}

float TextLayout::GetTallest(int begin, int end) const {
    float height = m_BaseLineHeight;
    for (int i = begin; i < end; ++i) height = std::max(height, m_Result.characters[size_t(i)].lineHeight);
    return height;
}

/// Aligns the line, and lowers its glyphs to the baseline of its tallest ones. The pen goes to the next line's top.
void TextLayout::FinishLine(int end, float width, float height) {
    const float left = m_Settings.lineAlignment == LineAlignment::Center  ? Snap(width / 2)
                       : m_Settings.lineAlignment == LineAlignment::Right ? width
                                                                          : 0;
    float down = height - m_BaseLineHeight;
    if (m_Font.IsDynamic() && m_Font.GetFontSize() != 0)
        down = Snap(m_Font.GetAscent() * (m_Font.GetFontSizeForLineHeight(height) / float(m_Font.GetFontSize()) - 1));
    Shift(m_LineStart, end, {-left, down}, {-left, 0});

    m_Result.lines.push_back({m_LineStart, height});
    m_MaxLineWidth = std::max(m_MaxLineWidth, width);
    m_LineStart = m_BreakPosition = end;
    m_Pen.y += height;
}

void TextLayout::Shift(int begin, int end, Vector2f ofVertices, Vector2f ofCursors) {
    for (int i = begin; i < end; ++i) m_Result.characters[size_t(i)].cursorPos += ofCursors;
    const Vector3f offset = {ofVertices.x, ofVertices.y, 0};
    for (int i = begin * kCorners; i < end * kCorners; ++i) m_Result.vertices[size_t(i)].position += offset;
}
