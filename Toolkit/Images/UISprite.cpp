/*
 * Shows one named sprite of an atlas as a widget. The name is what lasts, while the sprite's data
 * is a cache that setters and OnUpdate drop and that GetAtlasSprite or OnFill looks up again.
 * Methods that need borders or margins call GetAtlasSprite first, because a result from it means
 * that mSprite is set. OnFill turns the sprite's pixel rectangle into texture coordinates and
 * leaves the quads to the base class.
 */
#include "Toolkit/Images/UISprite.h"
#include "ScriptApi/Object/Attributes.h"
#include "Toolkit/Utilities/BrixMath.h"

namespace UlmarEngine::Brix {

void UISprite::Describe(Description<UISprite>& type) {
    type.Class<UIBasicSprite>("UISprite", ExecuteInEditMode(), AddComponentMenu{"Brix/UI/Brix Sprite"});
    type.Field("mAtlas", &UISprite::mAtlas, SerializeField(), HideInInspector());
    type.Field("mSpriteName", &UISprite::mSpriteName, SerializeField(), HideInInspector());
    type.Field("mFillCenter", &UISprite::mFillCenter, SerializeField(), HideInInspector());
    type.Property("atlas", &UISprite::atlas, &UISprite::SetAtlas);
    type.Property("spriteName", &UISprite::spriteName, &UISprite::SetSpriteName);
    type.Property("fillCenter", &UISprite::fillCenter, &UISprite::SetFillCenter);
    type.Property("isValid", &UISprite::isValid);
}

void UISprite::OnInit() {
    // Carries the flag over to centerType and sets it back to true, so a later initialisation
    // doesn't override a centre type chosen since.
    if (!std::exchange(mFillCenter, true)) centerType = AdvancedType::Invisible;
    UIBasicSprite::OnInit();
}

void UISprite::OnUpdate() {
    UIBasicSprite::OnUpdate();
    // Goes on after any change, so that data replaced in the atlas under the same name is picked
    // up, and also when the sprite isn't settled yet.
    if (!mChanged && mSpriteSet) return;
    mSpriteSet = true;
    mSprite = nullptr; // the fill looks it up again
    mChanged = true;
}

// Which image

void UISprite::SetAtlas(const Ref<UIAtlas>& atlas) {
    // Whoever wants a refresh with the same atlas has to set null in between, as UIAtlas does.
    if (mAtlas == atlas) return;
    mAtlas = atlas;
    mSpriteSet = false;
    mSprite = nullptr;
    if (String::IsNullOrEmpty(mSpriteName)) GetAtlasSprite(); // takes the first one's name
    mChanged = true;
    ChangeDrawCall();
}

void UISprite::SetSpriteName(const String& name) {
    if (mSpriteName.View() == name.View()) return;
    // Null is stored as an empty name, which makes GetAtlasSprite choose the atlas's first sprite.
    mSpriteName = name == nullptr ? "" : name;
    mSprite = nullptr;
    mSpriteSet = false;
    mChanged = true;
}

Ref<UISpriteData> UISprite::GetAtlasSprite() {
    if (!mSpriteSet) mSprite = nullptr;
    if (mSprite || !mAtlas) return mSprite;

    Ref<UISpriteData> found;
    if (!String::IsNullOrEmpty(mSpriteName))
        found = mAtlas->GetSprite(mSpriteName);
    else if (!mAtlas->spriteList().empty())
        found = mAtlas->spriteList()[0];
    // Caches the sprite and takes over its name, which matters when the first one was chosen for
    // want of a name. A name the atlas lacks caches nothing and is searched again on the next
    // call.
    if (found) SetAtlasSprite(found);
    return found;
}

void UISprite::SetAtlasSprite(const Ref<UISpriteData>& sp) {
    mChanged = true;
    mSpriteSet = true;
    // Must come before mSprite is replaced: given null, the name of the former sprite is kept, or
    // an empty one if there was none.
    mSpriteName = sp ? sp->name : mSprite ? mSprite->name : "";
    mSprite = sp;
}

void UISprite::SetFillCenter(bool fill) {
    if (fill == fillCenter()) return;
    centerType = fill ? AdvancedType::Sliced : AdvancedType::Invisible;
    MarkAsChanged();
}

// Sizes

static Vector4 BorderOf(const UISpriteData& sprite) {
    return {float(sprite.borderLeft), float(sprite.borderBottom), float(sprite.borderRight), float(sprite.borderTop)};
}

static Vector4 PaddingOf(const UISpriteData& sprite) {
    return {float(sprite.paddingLeft), float(sprite.paddingBottom), float(sprite.paddingRight),
            float(sprite.paddingTop)};
}

static Vector2 SizeWith(const Vector4& padding, const UISpriteData& sprite) {
    // The size before trimming: a width of 30 with margins of 4 and 6 gives 40.
    return {float(sprite.width) + padding.x + padding.z, float(sprite.height) + padding.y + padding.w};
}

Vector4 UISprite::border() { return GetAtlasSprite() ? BorderOf(*mSprite) : Vector4::zero(); }

Vector2 UISprite::LeastSize() {
    if (!KeepsBorders() || !GetAtlasSprite()) return Vector2::zero();
    const Vector4 b = BorderOf(*mSprite) * pixelSize(), p = PaddingOf(*mSprite) * pixelSize();
    // Borders and margins are rounded separately. At pixel size 0.5, borders of 5 and 6 give 5.5,
    // rounded to 6, and margins of 1 and 2 give 1.5, rounded to 2, so 8 in all.
    return {Mathf::Round(b.x + b.z) + Mathf::Round(p.x + p.z), Mathf::Round(b.y + b.w) + Mathf::Round(p.y + p.w)};
}

int UISprite::minWidth() {
    // The base class counts the borders alone; this adds the trimmed margins, and the larger
    // result wins.
    return std::max(UIBasicSprite::minWidth(), BrixMath::EvenAbove(Mathf::RoundToInt(LeastSize().x)));
}

int UISprite::minHeight() {
    return std::max(UIBasicSprite::minHeight(), BrixMath::EvenAbove(Mathf::RoundToInt(LeastSize().y)));
}

Vector4 UISprite::drawingDimensions() {
    if (!GetAtlasSprite()) return ApplyDrawRegion(LocalEdges(), Vector4::zero());
    Vector4 padding = PaddingOf(*mSprite);
    // A simple sprite keeps its margins in texels, since PaddedEdges scales them to the widget.
    // Sliced and advanced ones aren't scaled there, so theirs must already be in widget units.
    if (type() != Type::Simple)
        for (int i = 0; i < 4; ++i) padding[i] = Mathf::Round(padding[i] * pixelSize());
    const Vector4 edges = PaddedEdges(LocalEdges(), padding, SizeWith(padding, *mSprite));
    return ApplyDrawRegion(edges, BorderOf(*mSprite) * pixelSize());
}

void UISprite::MakePixelPerfect() {
    const Ref<UISpriteData> sprite = GetAtlasSprite();
    if (!sprite) return;
    UIBasicSprite::MakePixelPerfect();
    // The margins count towards the size, so sprites trimmed differently from equal images come
    // out equally large.
    if (HasNativeSize()) SetEvenSize(SizeWith(PaddingOf(*sprite), *sprite) * pixelSize());
}

void UISprite::OnFill(BetterList<Vector3>& verts, BetterList<Vector2>& uvs, BetterList<Color32>& cols) {
    const Ref<Texture> texture = mainTexture();
    if (!texture) return;
    // Empty after OnUpdate has dropped it. GetAtlasSprite would set mChanged again in the middle
    // of the fill, so the atlas is asked directly.
    if (!mSprite) mSprite = mAtlas->GetSprite(mSpriteName);
    if (!mSprite) return;

    const Vector4 b = BorderOf(*mSprite);
    const Rect outer{float(mSprite->x), float(mSprite->y), float(mSprite->width), float(mSprite->height)};
    // The atlas counts y downwards, so the inner rectangle starts below the top border: y 100 and
    // height 40 with 6 at the top and 10 at the bottom give y 106 and height 24.
    const Rect inner{outer.x + b.x, outer.y + b.w, outer.width - b.x - b.z, outer.height - b.y - b.w};
    const int width = texture->width(), height = texture->height();
    Fill(verts, uvs, cols, BrixMath::ConvertToTexCoords(outer, width, height),
         BrixMath::ConvertToTexCoords(inner, width, height));
}

} // namespace UlmarEngine::Brix
