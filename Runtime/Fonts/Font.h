#pragma once
#include "Runtime/Fonts/CharacterInfo.h"
#include "Runtime/Fonts/Faces/FontFaceCache.h"
#include "Runtime/Fonts/GlyphPacker.h"
#include "Runtime/Objects/NamedObject.h"
#include "Runtime/Objects/PPtr.h"
#include <array>

class Material;
class Texture;
class Texture2D;
struct GlyphBitmap;
struct TextFormatChange;

/// Glyphs in a texture, with their metrics and the material that draws them. A static font comes with all of them. A
/// dynamic one carries a font file, and rasterises glyphs into its texture as they are requested:
///
///     font.RequestCharactersInTexture(text, size, style);
///     for (char16_t code : text) {
///         font.GetCharacterRenderInfo(code, size, style, vert, uv, flipped);
///         pen += font.GetCharacterWidth(code, size, style);
///     }
///
/// A request that finds the texture full rebuilds it: only glyphs that were added in this frame stay, and all move. The
/// text generators are then flushed and the script's callback is called. Sizes are in pixels per em, and 0 is the
/// font's own; only dynamic fonts have other sizes and styles. Main thread only.
class Font : public NamedObject {
    ENGINE_CLASS(Font, NamedObject, 128)
public:
    static constexpr MemLabel kMemLabel = MemLabel::Font;
    enum ConvertCase : int { kDynamicFont = -2, kKeepCase = 0, kUpperCase = 1, kLowerCase = 2 };
    using KerningValue = std::pair<std::pair<uint16_t, uint16_t>, float>; // two characters, and the offset between them

    bool IsDynamic() const { return m_ConvertCase == kDynamicFont; }
    PPtr<Material> GetMaterial() const { return m_DefaultMaterial; }
    PPtr<Texture> GetTexture() const { return m_Texture; }
    std::span<const std::string> GetFontNames() const { return m_FontNames; }

    // Metrics
    int GetFontSize() const { return m_FontSize; }
    float GetAscent() const { return m_Ascent; } // a dynamic font's quads hang from the ascent line
    float GetLineSpacing(int size = 0) const;
    float GetFontSizeForLineHeight(float height) const { return float(m_FontSize) * height / m_LineSpacing; }
    std::span<const KerningValue> GetKerningValues() const { return m_KerningValues; } // at the font's own size

    // Glyphs. The rectangles and the width of a missing one are 0.
    bool HasCharacter(uint32_t code) const; // a dynamic font claims all but the control characters
    bool HasCharacterInTexture(uint32_t code, int size = 0, int style = 0) const;
    void GetCharacterRenderInfo(uint32_t code, int size, int style, Rectf& vert, Rectf& uv, bool& flipped) const;
    float GetCharacterWidth(uint32_t code, int size = 0, int style = 0) const;
    uint32_t ConvertCharacter(uint32_t code) const; // returns the index of the character's glyph

    /// Adds the glyphs that the texture lacks; the changes are ordered by position. Returns false if the glyphs don't
    /// fit into the largest texture, or the font has no texture. A script's callback may run, and may destroy the font.
    bool RequestCharactersInTexture(std::u16string_view text, int size = 0, int style = 0,
                                    std::span<const TextFormatChange> changes = {});

    /// Call it after the graphics context was lost, and the glyphs with it. Scripts are told as of any rebuild.
    static void RebuildAllTextures();

    /// Callback of a cache of laid-out text, which a rebuild of any font makes stale.
    static inline void (*flushTextMeshGeneratorCache)() = nullptr;

    void ResetToDefaults() override;
    void AwakeAfterLoad(AwakeMode mode) override;
    void ReleaseMainThreadResources() override;
    size_t GetExtraMemoryUsed() const override { return m_FontData.size() + std::span(m_CharacterRects).size_bytes(); }

private:
    static constexpr uint32_t kFirstPrintable = 32;
    static constexpr int kFirstTextureSize = 256;
    enum class Placement { Done, TextureFull, Impossible };
    struct Request;

    // Font.cpp
    const CharacterInfo* FindGlyph(uint32_t code, int size, int style) const;
    bool IsInDirectTable(const CharacterInfo& glyph) const;
    void RebuildCharacterLookup();
    void SetGlyphLookup(const CharacterInfo& glyph);
    void ConvertLegacyData();
    void LeaveSharedTexture();

    // FontRequests.cpp
    Placement RequestText(Request& request);
    Placement RequestGlyph(Request& request, uint32_t code, int size, int style);
    void AppendCharactersInUse(Request& request) const;
    void AnnounceRebuild(bool couldRepeat);
    void InvokeTextureRebuilt();

    // FontTexture.cpp
    Texture2D* GetDynamicTexture() const;
    bool HasWantedImage(const Texture2D& texture) const;
    bool ResetDynamicTexture();
    void GrowDynamicTexture(int largestSize);
    void RaiseCellSize(int64_t wanted);
    Placement AddCharacterToTexture(uint32_t code, int size, int style);
    void AddGlyphRecord(CharacterInfo glyph, uint32_t code, int size, int style);

    // FontFaces.cpp
    void LoadFaceFromFontData();
    void OfferOwnFaceAs(const char* name);
    FontFace* LookupFace(const FontRef& key);
    FontFace* LookupFaceWithCharacter(const FontRef& key, uint32_t code);
    FontFace* SelectFaceForCharacter(std::span<const std::string> names, int style, uint32_t code);
    bool RenderGlyphBitmap(uint32_t code, int size, int style, int sizeLimit, GlyphBitmap& glyph);

    Vector<KerningValue, kMemLabel> m_KerningValues;
    float m_Kerning = 1; // multiplies every advance
    float m_LineSpacing = 0.1f;
    int m_CharacterSpacing = 1; // free pixels beside and below a packed glyph
    int m_CharacterPadding = 0; // free pixels on all sides, which its quad covers too
    int m_AsciiStartOffset = 0;
    int m_FontSize = 0;
    ConvertCase m_ConvertCase = kKeepCase;
    PPtr<Material> m_DefaultMaterial{0};
    PPtr<Texture> m_Texture{0};
    float m_PixelScale = 0.1f; // negative in stored fonts of an older layout
    Vector<char, kMemLabel> m_FontData;
    Vector<std::string, kMemLabel> m_FontNames; // font families, in the order in which they are tried
    Vector<PPtr<Font>, kMemLabel> m_FallbackFonts;
    uint32_t m_DefaultStyle = 0; // added to every glyph, but not to its key
    float m_Ascent = 0;
    int m_FontRenderingMode = 0; // a FontRenderingMode

    Vector<CharacterInfo, kMemLabel> m_CharacterRects; // all glyphs; the next two hold copies for fast lookup
    std::array<CharacterInfo, 256> m_AsciiGlyphs;      // those of the font's own size and style, by index
    Vector<CharacterInfo, kMemLabel> m_DynamicGlyphs;  // the others, sorted by key

    FontFaceCache m_FaceCache; // the faces of the font's own file read m_FontData in place
    GlyphPacker m_Packer;
    int m_TexWidth = kFirstTextureSize, m_TexHeight = kFirstTextureSize;
    int m_PackCellSize = 1;
    bool m_IsTextureReady = false; // false while texture, packer and glyph list may disagree
    bool m_MutesCallback = false;
};
