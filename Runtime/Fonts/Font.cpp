#include "Runtime/Fonts/Font.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/Text/Compare.h"
#include "Runtime/GfxDevice/Properties/StaticPropertyName.h"
#include "Runtime/Objects/InstanceIDMap.h"
#include "Runtime/Objects/Loading/Duplicate.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Textures/Texture.h"
#include "Runtime/Transfer/Transfer.h"

static constinit StaticPropertyName s_MainTex("_MainTex");
static constexpr CharacterInfo kMissingGlyph;

template <class Kind> void Font::Transfer(Kind& transfer) {
    if (transfer.IsReading()) m_FaceCache.CloseAll(); // open faces read m_FontData, which is about to be replaced
    Super::Transfer(transfer);
    transfer.SetVersion(4);
    transfer.Transfer(m_AsciiStartOffset, "m_AsciiStartOffset");
    transfer.Transfer(m_Kerning, "m_Kerning");
    transfer.Transfer(m_LineSpacing, "m_LineSpacing");
    transfer.Transfer(m_CharacterSpacing, "m_CharacterSpacing");
    transfer.Transfer(m_CharacterPadding, "m_CharacterPadding");
    transfer.Transfer(m_ConvertCase, "m_ConvertCase");
    transfer.Transfer(m_DefaultMaterial, "m_DefaultMaterial");
    decltype(m_CharacterRects) none; // a dynamic font's glyphs last no longer than its texture's pixels
    transfer.Transfer(IsDynamic() ? none : m_CharacterRects, "m_CharacterRects");
    transfer.Transfer(m_Texture, "m_Texture", kHiddenField);
    transfer.Transfer(m_KerningValues, "m_KerningValues", kHiddenField, "map");
    transfer.Transfer(m_PixelScale, "m_PixelScale", kHiddenField);
    transfer.Align();
    transfer.Transfer(m_FontData, "m_FontData", kHiddenField);
    transfer.Align();
    transfer.TransferProperty(
        "m_FontSize", [&] { return float(m_FontSize); }, [&](float size) { m_FontSize = FloatToInt(size); },
        kHiddenField);
    transfer.Transfer(m_Ascent, "m_Ascent", kHiddenField);
    transfer.Transfer(m_DefaultStyle, "m_DefaultStyle", kHiddenField);
    transfer.Transfer(m_FontNames, "m_FontNames", kHiddenField);
    transfer.Transfer(m_FallbackFonts, "m_FallbackFonts", kHiddenField);
    transfer.Align();
    transfer.Transfer(m_FontRenderingMode, "m_FontRenderingMode");
}
IMPLEMENT_TRANSFER(Font)

void Font::ResetToDefaults() {
    Super::ResetToDefaults();
    m_Kerning = 1;
    m_LineSpacing = 0.1f;
    m_AsciiStartOffset = 0;
    m_ConvertCase = kKeepCase;
}

void Font::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    if (m_PixelScale < 0) ConvertLegacyData();
    RebuildCharacterLookup();
    if (!IsDynamic()) return;

    if (m_FontNames.empty()) {
        ReportErrorAbout(GetInstanceID(), "Font does not contain font names!");
        m_FontNames.push_back("Arial");
    }
    LoadFaceFromFontData();
    if (mode == kAwakeCreated) LeaveSharedTexture();
    ResetDynamicTexture();
}

/// A copied font starts with the texture of its source, and would draw over the source's glyphs.
void Font::LeaveSharedTexture() {
    Texture* texture = m_Texture;
    const auto sharesIt = [&](const Font* font) { return font != this && font->m_Texture == m_Texture; };
    if (!texture || std::ranges::none_of(FindObjectsOfClass<Font>(), sharesIt)) return;
    m_Texture = texture = DuplicateObject(*texture);
    if (Material* material = m_DefaultMaterial) {
        m_DefaultMaterial = material = DuplicateObject(*material);
        material->SetTexture(s_MainTex, texture);
    }
}

void Font::ReleaseMainThreadResources() {
    m_FaceCache.CloseAll();
    m_FontData = decltype(m_FontData)();
    Super::ReleaseMainThreadResources();
}

/// Older data has a grid of square glyphs, measured as fractions of the texture.
void Font::ConvertLegacyData() {
    const Texture* texture = m_Texture;
    if (const Material* material = texture ? nullptr : m_DefaultMaterial.Deref())
        texture = material->GetTexture(s_MainTex);
    const int width = texture ? texture->GetDataWidth() : 0;
    m_PixelScale = width ? -m_PixelScale / float(width) : 1;
    for (CharacterInfo& glyph : m_CharacterRects) {
        glyph.vert = {0, 0, 1 / m_PixelScale, -1 / m_PixelScale};
        glyph.width /= m_PixelScale;
    }
    m_LineSpacing /= m_PixelScale;
}

float Font::GetLineSpacing(int size) const {
    return size && m_FontSize ? m_LineSpacing * float(size) / float(m_FontSize) : m_LineSpacing;
}

// ---- Looking glyphs up

bool Font::IsInDirectTable(const CharacterInfo& glyph) const {
    return glyph.index < m_AsciiGlyphs.size() && glyph.size == 0 && glyph.style == 0;
}

void Font::RebuildCharacterLookup() {
    m_AsciiGlyphs.fill({});
    m_DynamicGlyphs.clear();
    for (uint32_t i = 0; i < m_CharacterRects.size(); ++i) {
        CharacterInfo& glyph = m_CharacterRects[i];
        if (glyph.index == CharacterInfo::kNoIndex) glyph.index = i;
        SetGlyphLookup(glyph);
    }
}

void Font::SetGlyphLookup(const CharacterInfo& glyph) {
    if (IsInDirectTable(glyph)) {
        m_AsciiGlyphs[glyph.index] = glyph;
        return;
    }
    const auto place = std::ranges::lower_bound(m_DynamicGlyphs, glyph.GetKey(), {}, &CharacterInfo::GetKey);
    if (place == m_DynamicGlyphs.end() || place->GetKey() != glyph.GetKey()) m_DynamicGlyphs.insert(place, glyph);
}

uint32_t Font::ConvertCharacter(uint32_t code) const {
    // A font that converts case sees only the low byte, as a signed one. Stored fonts may rely on that.
    const char byte = char(code);
    if (m_ConvertCase == kLowerCase) code = uint32_t(int8_t(ToLower(byte)));
    if (m_ConvertCase == kUpperCase) code = uint32_t(int8_t(byte >= 'a' && byte <= 'z' ? byte - 'a' + 'A' : byte));
    return code - uint32_t(m_AsciiStartOffset);
}

/// Returns null if the glyph is missing.
const CharacterInfo* Font::FindGlyph(uint32_t code, int size, int style) const {
    CharacterInfo wanted = {.index = ConvertCharacter(code), .size = size == m_FontSize ? 0 : size, .style = style};
    if (!IsDynamic() && (wanted.size || wanted.style)) [[unlikely]] {
        ReportErrorAbout(GetInstanceID(), "Font size and style overrides are only supported for dynamic fonts.");
        wanted.size = wanted.style = 0;
    }
    if (IsInDirectTable(wanted)) {
        const CharacterInfo& entry = m_AsciiGlyphs[wanted.index];
        return entry.index == CharacterInfo::kNoIndex ? nullptr : &entry;
    }
    const auto found = std::ranges::lower_bound(m_DynamicGlyphs, wanted.GetKey(), {}, &CharacterInfo::GetKey);
    return found != m_DynamicGlyphs.end() && found->GetKey() == wanted.GetKey() ? &*found : nullptr;
}

bool Font::HasCharacter(uint32_t code) const {
    return IsDynamic() ? code >= kFirstPrintable : HasCharacterInTexture(code);
}

bool Font::HasCharacterInTexture(uint32_t code, int size, int style) const {
    const CharacterInfo* glyph = FindGlyph(code, size, style);
    return glyph && (glyph->width != 0 || !IsInDirectTable(*glyph));
}

void Font::GetCharacterRenderInfo(uint32_t code, int size, int style, Rectf& vert, Rectf& uv, bool& flipped) const {
    const CharacterInfo* found = FindGlyph(code, size, style);
    const CharacterInfo& glyph = found ? *found : kMissingGlyph;
    vert = glyph.vert;
    uv = glyph.uv;
    flipped = glyph.flipped;
}

float Font::GetCharacterWidth(uint32_t code, int size, int style) const {
    const CharacterInfo* glyph = FindGlyph(code, size, style);
    return glyph ? glyph->width * m_Kerning : 0;
}
