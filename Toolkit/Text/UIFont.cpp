/*
 * A font that draws from a bitmap font, whose image comes from an atlas or a material, or from a
 * dynamic font. It may instead forward to another font, and then the getters and setters for
 * image, size and dynamic font work on the last font of that chain. The sprite and the shader
 * tests are worked out on first use and cached. MarkAsChanged drops the cached sprites along the
 * chain and makes related labels take their font again, but the shader tests are reset by the
 * setters that swap a material or atlas.
 */
#include "Toolkit/Text/UIFont.h"
#include "ScriptApi/Object/Attributes.h"
#include "Toolkit/Core/FixedTexts.h"
#include "Toolkit/Core/ReplacementChain.h"
#include "Toolkit/Images/UIAtlas.h"
#include "Toolkit/Text/UILabel.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

// The cached sprite and shader tests are not described here, since they can be worked out again
// from the serialized fields.
void UIFont::Describe(Description<UIFont>& type) {
    type.Class<ScriptBehaviour>("UIFont", ExecuteInEditMode(), AddComponentMenu{"Brix/UI/Brix Font"});
    type.Field("mMat", &UIFont::mMat, SerializeField());
    type.Field("mUVRect", &UIFont::mUVRect, SerializeField());
    type.Field("mFont", &UIFont::mFont, SerializeField());
    type.Field("mAtlas", &UIFont::mAtlas, SerializeField());
    type.Field("mReplacement", &UIFont::mReplacement, SerializeField());
    type.Field("mSymbols", &UIFont::mSymbols, SerializeField());
    type.Field("mDynamicFont", &UIFont::mDynamicFont, SerializeField());
    type.Field("mDynamicFontSize", &UIFont::mDynamicFontSize, SerializeField());
    type.Field("mDynamicFontStyle", &UIFont::mDynamicFontStyle, SerializeField());
    type.Property("replacement", &UIFont::replacement, &UIFont::SetReplacement);
    type.Property("defaultSize", &UIFont::defaultSize, &UIFont::SetDefaultSize);
    type.Method("MarkAsChanged", &UIFont::MarkAsChanged);
}

// ---- The chain of replacements

UIFont& UIFont::GetLastFont() {
    return WalkReplacements(*this, [](const UIFont&) {});
}

bool UIFont::References(const Ref<UIFont>& font) { return LeadsTo(*this, font); }

void UIFont::SetReplacement(Ref<UIFont> font) {
    if (!AcceptsReplacement(*this, font)) return;
    // The old chain is still linked here, so its sprites and labels are refreshed too. The call at
    // the end then walks the new chain.
    if (mReplacement) MarkAsChanged();
    mReplacement = font;
    // The replacement supplies the glyphs from now on. Removing it later does not bring the
    // cleared sources back.
    if (font) {
        mPMA = mPacked = ShaderTest::NotYet;
        mMat = nullptr;
        mFont = nullptr;
        mDynamicFont = nullptr;
    }
    MarkAsChanged();
}

// The font must be dynamic, because its dynamic font is used without a null check. CheckIfRelated
// tests that first.
static String GetFirstFontName(UIFont& font) {
    const Array<String> names = font.dynamicFont()->fontNames();
    return names.empty() ? String() : names[0];
}

bool UIFont::CheckIfRelated(const Ref<UIFont>& a, const Ref<UIFont>& b) {
    if (!a || !b) return false;
    if (a->isDynamic() && b->isDynamic()) {
        const String name = GetFirstFontName(*a);
        // Different dynamic fonts with the same first name count as related, but a null name
        // matches nothing.
        if (name != nullptr && name == GetFirstFontName(*b)) return true;
    }
    return a->References(b) || b->References(a);
}

// Looks at this font's own sources, not at the end of the chain, so it is false once
// SetReplacement has cleared them for a replacement.
bool UIFont::isValid() const { return mDynamicFont || (mFont && mFont->isValid()); }

void UIFont::MarkAsChanged() {
    // Needs its own pass before any label is refreshed. In a combined pass, labels of the first
    // link could still read an old sprite from a later one.
    WalkReplacements(*this, [](UIFont& link) { link.mSprite = nullptr; });
    MarkSymbolsAsChanged();
    WalkReplacements(*this, [](UIFont& link) { link.RefreshLabels(); });
}

void UIFont::RefreshLabels() {
    for (const Ref<UILabel>& label : BrixTools::FindActive<UILabel>()) {
        const Ref<UIFont> font = label->bitmapFont();
        if (!CheckIfRelated(this, font)) continue;
        // Taking the font away and putting it back gives the label a change to react to, although
        // the font is the same. The local reference holds the font meanwhile.
        label->SetBitmapFont(nullptr);
        label->SetBitmapFont(font);
    }
}

// ---- Glyphs

int UIFont::texWidth() { return bmFont() ? bmFont()->texWidth() : 1; }
// Without a bitmap font the size is 1, so that Printer can divide by it when it converts pixels to
// texture coordinates.
int UIFont::texHeight() { return bmFont() ? bmFont()->texHeight() : 1; }
void UIFont::SetTexWidth(int width) {
    if (bmFont()) bmFont()->SetTexWidth(width);
}
void UIFont::SetTexHeight(int height) {
    if (bmFont()) bmFont()->SetTexHeight(height);
}

int UIFont::defaultSize() {
    const UIFont& last = GetLastFont();
    // The bitmap font's size counts only if there is no dynamic font. With neither, the dynamic
    // size is the fallback.
    return last.mDynamicFont || !last.mFont ? last.mDynamicFontSize : last.mFont->charSize();
}

// ---- The glyphs' image

Ref<Material> UIFont::material() {
    const UIFont& last = GetLastFont();
    if (last.mAtlas) return last.mAtlas->spriteMaterial();
    if (!last.mDynamicFont) return last.mMat;

    const Ref<Material> ofFont = last.mDynamicFont->material();
    if (!last.mMat) return ofFont;
    // A custom material on a dynamic font must show that font's glyphs, so this getter also
    // updates the material's texture when the two differ.
    if (ofFont && ofFont != last.mMat) {
        const Ref<Texture> glyphs = ofFont->mainTexture();
        if (last.mMat->mainTexture() != glyphs) last.mMat->SetMainTexture(glyphs);
    }
    return last.mMat;
}

void UIFont::SetMaterial(const Ref<Material>& material) {
    UIFont& last = GetLastFont();
    if (last.mMat == material) return;
    last.mPMA = last.mPacked = ShaderTest::NotYet;
    last.mMat = material;
    last.MarkAsChanged();
}

Ref<Texture2D> UIFont::texture() {
    const Ref<Material> used = material();
    return used ? used->mainTexture().As<Texture2D>() : nullptr;
}

// Keeps the answer in result until a setter puts it back to NotYet. A missing material or shader
// is remembered as No as well.
bool UIFont::TestShaderName(ShaderTest& result, const char* marker) {
    if (result == ShaderTest::NotYet) {
        const Ref<Material> used = material();
        const Ref<Shader> shader = used ? used->shader() : nullptr;
        result = shader && shader->name().Contains(marker) ? ShaderTest::Yes : ShaderTest::No;
    }
    return result == ShaderTest::Yes;
}

bool UIFont::premultipliedAlphaShader() {
    UIFont& last = GetLastFont();
    if (last.mAtlas) return last.mAtlas->premultipliedAlpha();
    return TestShaderName(last.mPMA, FixedTexts::kPremultipliedMarker);
}

bool UIFont::packedFontShader() {
    UIFont& last = GetLastFont();
    return !last.mAtlas && TestShaderName(last.mPacked, FixedTexts::kPackedMarker);
}

void UIFont::SetAtlas(Ref<UIAtlas> atlas) {
    UIFont& last = GetLastFont();
    if (last.mAtlas == atlas) return;
    last.mPMA = last.mPacked = ShaderTest::NotYet;
    last.mAtlas = atlas;
    if (atlas) {
        last.mMat = atlas->spriteMaterial();
        // Called for its side effect: if no sprite is cached, it looks one up and sets mUVRect.
        last.sprite();
    }
    last.MarkAsChanged();
}

String UIFont::spriteName() { return bmFont() ? bmFont()->spriteName() : String(); }

void UIFont::SetSpriteName(const String& name) {
    if (!bmFont() || spriteName() == name) return;
    bmFont()->SetSpriteName(name);
    GetLastFont().MarkAsChanged();
}

Ref<UISpriteData> UIFont::sprite() {
    UIFont& last = GetLastFont();
    if (last.mSprite) return last.mSprite;
    if (!last.mAtlas || String::IsNullOrEmpty(spriteName())) return nullptr;

    // The sprite name is tried first, then the font's own name. If both fail, the sprite name is
    // cleared, so later calls stop at the check above instead of searching the atlas again.
    last.mSprite = last.mAtlas->GetSprite(spriteName());
    if (!last.mSprite) last.mSprite = last.mAtlas->GetSprite(last.name());
    if (last.mSprite)
        last.UpdateUVRect();
    else
        last.mFont->SetSpriteName(nullptr);
    MarkSymbolsAsChanged();
    return last.mSprite;
}

// The call to sprite() must come before mUVRect is read, because finding the sprite is what
// updates the rectangle.
Rect UIFont::uvRect() { return atlas() && sprite() ? GetLastFont().mUVRect : Rect{0, 0, 1, 1}; }

void UIFont::SetUvRect(const Rect& rect) {
    UIFont& last = GetLastFont();
    // With a sprite, the rectangle is derived from the atlas and can't be set by hand.
    if (sprite() || last.mUVRect == rect) return;
    last.mUVRect = rect;
    last.MarkAsChanged();
}

void UIFont::UpdateUVRect() {
    const Ref<Texture> image = mAtlas ? mAtlas->texture() : nullptr;
    if (!image || !mSprite) return;
    const UISpriteData& s = *mSprite;
    const float left = float(s.paddingLeft), top = float(s.paddingTop);
    // Restores the image's size before its transparent border was cut off. A sprite at x = 10, 20
    // wide, with padding 2 on the left and 3 on the right, gives x = 8 and width 25.
    const Rect untrimmed{float(s.x) - left, float(s.y) - top, float(s.width) + left + float(s.paddingRight),
                         float(s.height) + top + float(s.paddingBottom)};
    mUVRect = BrixMath::ConvertToTexCoords(untrimmed, image->width(), image->height());
    if (mSprite->hasPadding()) Trim();
}

void UIFont::Trim() {
    const Ref<Texture2D> image = mAtlas && mSprite && mFont ? texture() : nullptr;
    if (!image) return;
    const Rect full = BrixMath::ConvertToPixels(mUVRect, image->width(), image->height(), true);
    // The part of the untrimmed image that the atlas really holds, relative to that image's
    // corner. The sprite at x = 10 in an image starting at 8 gives 2 to 22.
    const Rect kept{float(mSprite->x) - full.x, float(mSprite->y) - full.y, float(mSprite->width),
                    float(mSprite->height)};
    mFont->Trim(Mathf::RoundToInt(kept.xMin()), Mathf::RoundToInt(kept.yMin()), Mathf::RoundToInt(kept.xMax()),
                Mathf::RoundToInt(kept.yMax()));
}

bool UIFont::UsesSprite(const String& name) {
    if (String::IsNullOrEmpty(name)) return false;
    if (name == spriteName()) return true;
    return symbols().FindIndex([&](const Ref<BMSymbol>& symbol) { return symbol && symbol->spriteName == name; }) >= 0;
}

// ---- Dynamic fonts

void UIFont::SetDynamicFont(const Ref<Font>& font) {
    UIFont& last = GetLastFont();
    if (last.mDynamicFont == font) return;
    // Drops the custom material that went with the old dynamic font. One set before the first
    // dynamic font is kept.
    if (last.mDynamicFont) last.SetMaterial(nullptr);
    last.mDynamicFont = font;
    last.MarkAsChanged();
}

void UIFont::SetDynamicFontStyle(FontStyle style) {
    UIFont& last = GetLastFont();
    if (last.mDynamicFontStyle == style) return;
    last.mDynamicFontStyle = style;
    last.MarkAsChanged();
}

Ref<Texture> UIFont::dynamicTexture() {
    const Ref<Material> ofFont = isDynamic() ? dynamicFont()->material() : nullptr;
    return ofFont ? ofFont->mainTexture() : nullptr;
}

// ---- Symbols

void UIFont::MarkSymbolsAsChanged() {
    for (const Ref<BMSymbol>& symbol : symbols())
        if (symbol) symbol->MarkAsChanged();
}

// The first entry with the sequence wins. With createIfMissing the result is not null, which
// AddSymbol relies on.
Ref<BMSymbol> UIFont::GetSymbol(const String& sequence, bool createIfMissing) {
    for (const Ref<BMSymbol>& symbol : mSymbols)
        if (symbol && symbol->sequence == sequence) return symbol;
    if (!createIfMissing) return nullptr;
    const Ref<BMSymbol> symbol = New<BMSymbol>();
    symbol->sequence = sequence;
    mSymbols.Add(symbol);
    return symbol;
}

// Here textLength counts from the start of the text, not from the offset: with 10 and offset 8,
// only two characters can match. The result belongs to the symbol list and must not outlive its
// entry there.
BMSymbol* UIFont::MatchSymbol(const String& text, int offset, int textLength) {
    const std::u16string_view whole = text.View().substr(0, size_t(std::max(textLength, 0)));
    if (size_t(offset) >= whole.size()) return nullptr;
    const std::u16string_view rest = whole.substr(size_t(offset));
    for (const Ref<BMSymbol>& symbol : mSymbols) {
        // An empty sequence would match everywhere, and Printer::Run would not advance past it.
        // List order decides between matches, so ":)" placed before ":))" hides the longer one.
        if (!symbol || symbol->length() == 0 || !rest.starts_with(symbol->sequence.View())) continue;
        // A symbol that fails to validate against the atlas doesn't end the search, so a later
        // entry may still match.
        if (symbol->Validate(atlas())) return &*symbol;
    }
    return nullptr;
}

void UIFont::AddSymbol(const String& sequence, const String& spriteName) {
    // A known sequence gets the new sprite in place, without a second entry.
    GetSymbol(sequence, true)->spriteName = spriteName;
    MarkAsChanged();
}

void UIFont::RemoveSymbol(const String& sequence) {
    if (const Ref<BMSymbol> symbol = GetSymbol(sequence, false)) symbols().Remove(symbol);
    MarkAsChanged();
}

void UIFont::RenameSymbol(const String& before, const String& after) {
    // The symbol keeps its place in the list, and with it its priority in MatchSymbol.
    if (const Ref<BMSymbol> symbol = GetSymbol(before, false)) symbol->sequence = after;
    MarkAsChanged();
}

} // namespace UlmarEngine::Brix
