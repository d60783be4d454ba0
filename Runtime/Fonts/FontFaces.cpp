// Which face draws a character of a dynamic font: its own file, a fallback font's, or one of the system's.
#include "Runtime/Core/Report.h"
#include "Runtime/Fonts/Faces/GlyphBitmap.h"
#include "Runtime/Fonts/Font.h"
#include "Runtime/Fonts/SystemFonts/SystemFonts.h"
#include "Runtime/Serialize/Load/BuiltinResourceTable.h"

void Font::LoadFaceFromFontData() {
    m_FaceCache.CloseAll();
    if (m_FontData.empty()) return;
    FontFace face = FontFace::OpenBytes(m_FontData);
    if (!face) return ReportErrorAbout(GetInstanceID(), "Failed to load font from memory");

    const FontFaceInfo info = face.GetInfo();
    const std::string family = info.familyName.empty() ? "Unreadeable font name." : info.familyName;
    if (m_FontNames.front() != family) m_FontNames.insert(m_FontNames.begin(), family);
    m_FaceCache.faces[{family, info.GetStyle()}] = std::move(face);
    OfferOwnFaceAs(family.c_str()); // a bold or italic file is used for the plain style too
}

void Font::OfferOwnFaceAs(const char* name) {
    FontFace& face = m_FaceCache.faces[{name, 0}];
    if (!face) face = FontFace::OpenBytes(m_FontData);
}

/// Returns null if there is no such face or it could not be opened.
FontFace* Font::LookupFace(const FontRef& key) {
    FontFace* face = m_FaceCache.Find(key);
    for (PPtr<Font> reference : m_FallbackFonts) {
        if (face) break;
        if (Font* fallback = reference) face = fallback->m_FaceCache.Find(key);
    }
    if (!face)
        if (const SystemFontLocation* location = FindSystemFontFace(key))
            face = &(m_FaceCache.faces[key] = FontFace::OpenFile(location->path, location->faceIndex));
    return face && *face ? face : nullptr;
}

FontFace* Font::LookupFaceWithCharacter(const FontRef& key, uint32_t code) {
    FontFace* face = LookupFace(key);
    if (face && face->HasCharacter(code)) return face;
    return key.style ? LookupFaceWithCharacter({key.name, 0}, code) : nullptr;
}

/// "Helvetica Bold" is the family Helvetica in bold.
static FontRef MoveStyleOutOfName(FontRef key) {
    for (auto [word, style] : {std::pair(" Bold", kFontStyleBold), std::pair(" Italic", kFontStyleItalic)}) {
        const size_t position = key.name.find(word);
        if (position == std::string::npos) continue;
        key.name.erase(position, std::string_view(word).size());
        key.style |= style;
    }
    return key;
}

FontFace* Font::SelectFaceForCharacter(std::span<const std::string> names, int style, uint32_t code) {
    for (const std::string& name : names) {
        if (FontFace* face = LookupFaceWithCharacter({name, style}, code)) return face;
        if (FontFace* face = LookupFaceWithCharacter(MoveStyleOutOfName({name, style}), code)) return face;
    }
    for (PPtr<Font> reference : m_FallbackFonts)
        if (const Font* fallback = reference)
            for (const std::string& name : fallback->m_FontNames) // none in a bitmap font
                if (FontFace* face = LookupFaceWithCharacter({name, style}, code)) return face;
    for (const std::string& name : GetFallbackFontNames())
        if (FontFace* face = LookupFaceWithCharacter({name, style}, code)) return face;
    return nullptr;
}

/// Returns false if the glyph is larger than the limit. One that no face can draw is left empty.
bool Font::RenderGlyphBitmap(uint32_t code, int size, int style, int sizeLimit, GlyphBitmap& glyph) {
    if (size < 0) return true;
    FontFace* face = SelectFaceForCharacter(m_FontNames, style, code);
    if (Font* lastResort = face ? nullptr : GetBuiltinResourceTable().GetResource<Font>("Arial.ttf")) {
        lastResort->OfferOwnFaceAs("Arial"); // the first fallback name, which isn't the family name in its file
        face = lastResort->SelectFaceForCharacter(m_FontNames, style, code);
    }
    if (!face) return true;
    const GlyphSettings settings = {size, style, FontRenderingMode(m_FontRenderingMode), m_Ascent, sizeLimit};
    return face->RenderGlyph(code, settings, glyph);
}
