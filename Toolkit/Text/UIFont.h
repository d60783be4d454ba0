#pragma once
#include "ScriptApi/Graphics/Font.h"
#include "ScriptApi/Graphics/Texture2D.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "Toolkit/Text/BMFont.h"
#include "Toolkit/Text/BMSymbol.h"

namespace UlmarEngine::Brix {

class UIAtlas;
class UISpriteData;

/// The font of labels, in one of three kinds: a glyph table with a material of its own; a glyph table whose image is a
/// sprite of an atlas, so that text and sprites share a draw call; or a wrapper around a dynamic Font.
/// A font with a replacement stands for the last font of that chain, which its properties read and write. Every change
/// reaches the labels that use it.
class UIFont : public ScriptBehaviour {
public:
    static void Describe(Description<UIFont>& type);

    const Ref<UIFont>& replacement() const { return mReplacement; }
    /// Drops this font's own material, glyphs and dynamic font. A loop of two is opened, a longer one is refused.
    void SetReplacement(Ref<UIFont> font);
    UIFont& GetLastFont();
    bool References(const Ref<UIFont>& font); ///< `font` is this one or one of its replacements
    static bool CheckIfRelated(const Ref<UIFont>& a, const Ref<UIFont>& b);
    bool isValid() const; ///< this font, not its replacement, has glyphs or a dynamic font
    void MarkAsChanged();

    // --- Glyphs
    const Ref<BMFont>& bmFont() { return GetLastFont().mFont; }
    void SetBmFont(const Ref<BMFont>& font) { GetLastFont().mFont = font; }
    int texWidth();
    void SetTexWidth(int width);
    int texHeight();
    void SetTexHeight(int height);
    int defaultSize();
    void SetDefaultSize(int size) { GetLastFont().mDynamicFontSize = size; } ///< for dynamic fonts only
    int size() { return defaultSize(); }
    void SetSize(int size) { SetDefaultSize(size); }

    // --- The glyphs' image
    Ref<Material> material();
    void SetMaterial(const Ref<Material>& material);
    Ref<Texture2D> texture();
    bool premultipliedAlphaShader();
    bool premultipliedAlpha() { return premultipliedAlphaShader(); }
    bool packedFontShader(); ///< glyphs lie in single channels of the texture
    const Ref<UIAtlas>& atlas() { return GetLastFont().mAtlas; }
    void SetAtlas(Ref<UIAtlas> atlas);
    String spriteName();
    void SetSpriteName(const String& name);
    Ref<UISpriteData> sprite(); ///< found by spriteName, else by the name of the font's game object
    Rect uvRect();              ///< the image's place in the texture
    void SetUvRect(const Rect& rect);
    void UpdateUVRect();
    void Trim(); ///< clips the glyphs to what the atlas has kept of the image
    bool UsesSprite(const String& name);

    // --- Dynamic fonts
    bool isDynamic() { return bool(dynamicFont()); }
    const Ref<Font>& dynamicFont() { return GetLastFont().mDynamicFont; }
    void SetDynamicFont(const Ref<Font>& font);
    FontStyle dynamicFontStyle() { return GetLastFont().mDynamicFontStyle; }
    void SetDynamicFontStyle(FontStyle style);
    Ref<Texture> dynamicTexture();

    // --- Symbols
    bool hasSymbols() { return !symbols().empty(); }
    List<Ref<BMSymbol>>& symbols() { return GetLastFont().mSymbols; }
    Ref<BMSymbol> GetSymbol(const String& sequence, bool createIfMissing); ///< of this font, not of its replacement
    /// Returns this font's first symbol, not the longest, that matches the text at the offset and has a sprite.
    BMSymbol* MatchSymbol(const String& text, int offset, int textLength);
    void AddSymbol(const String& sequence, const String& spriteName);
    void RemoveSymbol(const String& sequence);
    void RenameSymbol(const String& before, const String& after);

private:
    enum class ShaderTest { NotYet, No, Yes };
    bool TestShaderName(ShaderTest& result, const char* marker);
    void RefreshLabels();
    void MarkSymbolsAsChanged();

    Ref<Material> mMat;
    Rect mUVRect{0, 0, 1, 1};
    Ref<BMFont> mFont = New<BMFont>();
    Ref<UIAtlas> mAtlas;
    Ref<UIFont> mReplacement;
    List<Ref<BMSymbol>> mSymbols;
    Ref<Font> mDynamicFont;
    int mDynamicFontSize = 16;
    FontStyle mDynamicFontStyle = FontStyle::Normal;

    Ref<UISpriteData> mSprite;
    ShaderTest mPMA = ShaderTest::NotYet, mPacked = ShaderTest::NotYet;
};

} // namespace UlmarEngine::Brix
