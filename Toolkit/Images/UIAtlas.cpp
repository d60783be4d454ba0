/*
 * Finds named sprites on a texture and tells the widgets and fonts that show them about changes.
 * Questions about the material, pixel size and sprites follow the chain of replacements to its
 * last atlas, whose fields give the answer. Lookups by name use an index that is rebuilt when its
 * recorded length differs from the list's, or when a scan finds a name that the index lacks.
 * Sprites in the old layout are converted when the list is read and a material is there.
 * MarkAsChanged makes users drop what they cached.
 */
#include "Toolkit/Images/UIAtlas.h"
#include "ScriptApi/Math/Random.h"
#include "ScriptApi/Object/Attributes.h"
#include "ScriptApi/Resources/Resources.h"
#include "Toolkit/Core/ReplacementChain.h"
#include "Toolkit/Images/ImageShaders.h"
#include "Toolkit/Images/UISprite.h"
#include "Toolkit/Text/UIFont.h"
#include "Toolkit/Text/UILabel.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

constexpr float kLeastPixelSize = 0.25f, kMostPixelSize = 4;

// The caches mPMA, mSpriteIndices and mIndexedCount are not registered. They start as unknown or
// empty and are filled on demand.
void UIAtlas::Describe(Description<UIAtlas>& type) {
    type.Class<ScriptBehaviour>("UIAtlas", AddComponentMenu{"Brix/UI/Atlas"});
    type.Field("material", &UIAtlas::material, SerializeField(), HideInInspector());
    type.Field("mSprites", &UIAtlas::mSprites, SerializeField(), HideInInspector());
    type.Field("mPixelSize", &UIAtlas::mPixelSize, SerializeField(), HideInInspector());
    type.Field("mReplacement", &UIAtlas::mReplacement, SerializeField(), HideInInspector());
    type.Field("mCoordinates", &UIAtlas::mCoordinates, SerializeField(), HideInInspector());
    type.Field("sprites", &UIAtlas::sprites, SerializeField(), HideInInspector());
    type.Property("spriteMaterial", &UIAtlas::spriteMaterial, &UIAtlas::SetSpriteMaterial);
    type.Property("pixelSize", &UIAtlas::pixelSize, &UIAtlas::SetPixelSize);
    type.Property("replacement", &UIAtlas::replacement, &UIAtlas::SetReplacement);
    type.Method("MarkAsChanged", &UIAtlas::MarkAsChanged);
}

void UIAtlas::Sprite::Describe(Description<Sprite>& type) {
    type.Struct("UIAtlas+Sprite", Serializable());
    type.Field("name", &Sprite::name);
    type.Field("outer", &Sprite::outer);
    type.Field("inner", &Sprite::inner);
    type.Field("rotated", &Sprite::rotated);
    type.Field("paddingLeft", &Sprite::paddingLeft);
    type.Field("paddingRight", &Sprite::paddingRight);
    type.Field("paddingTop", &Sprite::paddingTop);
    type.Field("paddingBottom", &Sprite::paddingBottom);
}

// The chain of replacements

UIAtlas& UIAtlas::Last() {
    return WalkReplacements(*this, [](UIAtlas&) {});
}

bool UIAtlas::References(const Ref<UIAtlas>& atlas) { return LeadsTo(*this, atlas); }

// Related means that one leads to the other, in either direction. Two atlases that merely share a
// replacement don't count, and neither does null.
bool UIAtlas::CheckIfRelated(const Ref<UIAtlas>& a, const Ref<UIAtlas>& b) {
    return a && b && (a->References(b) || b->References(a));
}

void UIAtlas::SetReplacement(Ref<UIAtlas> atlas) {
    if (!AcceptsReplacement(*this, atlas)) return;
    // The users are told before and after the assignment, because MarkAsChanged walks the chain as
    // it stands: the first call still reaches those of the old replacement, the second those of
    // the new one.
    if (mReplacement) MarkAsChanged();
    mReplacement = atlas;
    // From here on the replacement's material answers, so this one is let go. Ending the
    // replacement later doesn't bring it back.
    if (atlas) material = nullptr;
    MarkAsChanged();
}

void UIAtlas::MarkAsChanged() {
    List<Ref<UIAtlas>> chain;
    // Inserting at the front puts the last replacement first and this atlas at the end, so users
    // of the atlas that holds the data are renewed before those that reach it through others.
    WalkReplacements(*this, [&](UIAtlas& link) { chain.Insert(0, &link); });
    for (const Ref<UIAtlas>& link : chain) link->NotifyUsers();
}

/// Each user is given its atlas or font again, so that it drops everything that it has derived from it.
void UIAtlas::NotifyUsers() {
    for (const Ref<UISprite>& sprite : BrixTools::FindActive<UISprite>()) {
        const Ref<UIAtlas> atlas = sprite->atlas();
        if (!CheckIfRelated(this, atlas)) continue;
        // SetAtlas returns at once when given the atlas it already has, so null has to come in
        // between. The local reference keeps the atlas for the second call.
        sprite->SetAtlas(nullptr);
        sprite->SetAtlas(atlas);
    }
    for (const Ref<Object>& object : Resources::FindObjectsOfTypeAll(&TypeOf<UIFont>())) {
        const Ref<UIFont> font(object);
        const Ref<UIAtlas> atlas = font->atlas();
        if (!CheckIfRelated(this, atlas)) continue;
        font->SetAtlas(nullptr);
        font->SetAtlas(atlas);
    }
    // Labels come after the fonts, so that they take up fonts that have already been renewed.
    for (const Ref<UILabel>& label : BrixTools::FindActive<UILabel>()) {
        const Ref<UIFont> font = label->bitmapFont();
        if (!font || !CheckIfRelated(this, font->atlas())) continue;
        label->SetBitmapFont(nullptr);
        label->SetBitmapFont(font);
    }
}

// The material

Ref<Material> UIAtlas::spriteMaterial() { return Last().material; }

void UIAtlas::SetSpriteMaterial(const Ref<Material>& newMaterial) {
    UIAtlas& last = Last();
    const bool hadMaterial = bool(last.material);
    if (hadMaterial) last.MarkAsChanged();
    // Reset only after the first notification, during which a user could fill the cache from the
    // old shader, and before the second, when users ask again.
    last.mPMA = -1;
    last.material = newMaterial;
    if (hadMaterial) last.MarkAsChanged();
}

Ref<Texture> UIAtlas::texture() {
    const Ref<Material> used = spriteMaterial();
    return used ? used->mainTexture() : nullptr;
}

bool UIAtlas::premultipliedAlpha() {
    UIAtlas& last = Last();
    // Asks the shader once and keeps 0 or 1. Without a material the answer is 0, and it stays
    // until SetSpriteMaterial resets it.
    if (last.mPMA == -1) last.mPMA = last.material && IsPremultiplied(last.material->shader());
    return last.mPMA == 1;
}

float UIAtlas::pixelSize() { return Last().mPixelSize; }

void UIAtlas::SetPixelSize(float size) {
    UIAtlas& last = Last();
    // Clamped before the comparison, so setting 7 when the size is already 4 notifies nobody.
    size = Mathf::Clamp(size, kLeastPixelSize, kMostPixelSize);
    if (last.mPixelSize == size) return;
    last.mPixelSize = size;
    last.MarkAsChanged();
}

// The sprites

static bool HasName(const Ref<UISpriteData>& sprite) { return sprite && !String::IsNullOrEmpty(sprite->name); }

List<Ref<UISpriteData>>& UIAtlas::spriteList() {
    // Old sprites must be converted first, or the list would look empty to the caller.
    Upgrade();
    return Last().mSprites;
}

// Neither rebuilds the index nor notifies users; both are left to the caller.
void UIAtlas::SetSpriteList(const List<Ref<UISpriteData>>& list) { Last().mSprites = list; }

void UIAtlas::MarkSpriteListAsChanged() {
    mSpriteIndices.Clear();
    // Counts the null and nameless entries too, though they get no index. It is compared with the
    // list's length, and leaving them out would cause a rebuild at every lookup.
    mIndexedCount = mSprites.Count();
    for (int i = 0; i < mIndexedCount; ++i)
        if (HasName(mSprites[i])) mSpriteIndices.Set(mSprites[i]->name, i);
}

void UIAtlas::SortAlphabetically() {
    mSprites.Sort([](const Ref<UISpriteData>& a, const Ref<UISpriteData>& b) {
        return String::Compare(a ? a->name : nullptr, b ? b->name : nullptr);
    });
    // Sorting moves entries but keeps their count, so GetSprite wouldn't notice that the indices
    // are out of date.
    MarkSpriteListAsChanged();
}

Ref<UISpriteData> UIAtlas::GetSprite(const String& name) {
    if (String::IsNullOrEmpty(name)) return nullptr;
    const List<Ref<UISpriteData>>& list = spriteList();
    UIAtlas& last = Last();
    // Catches sprites that were added or removed without a call to MarkSpriteListAsChanged.
    if (last.mIndexedCount != list.Count()) last.MarkSpriteListAsChanged();
    if (const int* index = last.mSpriteIndices.Find(name)) return list[*index];

    // A sprite renamed in place leaves the count as it was, so its new name is missing from the
    // index. The scan finds it and the index is rebuilt. A name that doesn't exist costs this scan
    // each time.
    const int renamed = list.FindIndex([&](const Ref<UISpriteData>& sprite) { return sprite && sprite->name == name; });
    if (renamed < 0) return nullptr;
    last.MarkSpriteListAsChanged();
    return list[renamed];
}

String UIAtlas::GetRandomSprite(const String& startsWith) {
    // An exact name wins over chance: with "coin" and "coin1" in the atlas, "coin" gives "coin".
    if (GetSprite(startsWith)) return startsWith;
    List<String> choices;
    for (const String& name : GetListOfSprites())
        if (name.StartsWith(startsWith)) choices.Add(name);
    // The upper bound of an integer range is exclusive, so the index stays within the list.
    return choices.empty() ? nullptr : choices[Random::Range(0, choices.Count())];
}

BetterList<String> UIAtlas::GetListOfSprites() {
    BetterList<String> names;
    for (const Ref<UISpriteData>& sprite : spriteList())
        if (HasName(sprite)) names.Add(sprite->name);
    return names;
}

BetterList<String> UIAtlas::GetListOfSprites(const String& match) {
    const BetterList<String> names = GetListOfSprites();
    if (String::IsNullOrEmpty(match)) return names;

    // The words may stand in any order: "btn red" finds "Red_Btn_1".
    const Array<String> keywords = match.ToLower().Split(u" ", INT32_MAX, true);
    BetterList<String> found;
    for (const String& name : names) {
        if (name.EqualsIgnoreCase(match)) {
            // A full match discards the partial ones found before it and ends the search.
            found.Clear();
            found.Add(name);
            break;
        }
        const String lower = name.ToLower();
        if (std::ranges::all_of(keywords, [&](const String& keyword) { return lower.Contains(keyword); }))
            found.Add(name);
    }
    return found;
}

// The old layout

bool UIAtlas::Upgrade() { return Last().ConvertOldSprites(); }

bool UIAtlas::ConvertOldSprites() {
    // Runs only while the new list is empty, so sprites already converted are never overwritten.
    if (!mSprites.empty() || sprites.empty() || !material) return false;
    const Ref<Texture> sheet = material->mainTexture();
    const bool areTexCoords = mCoordinates == Coordinates::TexCoords;
    if (areTexCoords && !sheet) return false; // the conversion waits for a texture, whose size it needs

    const auto toPixels = [&](const Rect& rect) {
        return areTexCoords ? BrixMath::ConvertToPixels(rect, sheet->width(), sheet->height(), true) : rect;
    };
    constexpr auto round = Mathf::RoundToInt;
    for (const Sprite& old : sprites) {
        const Rect outer = toPixels(old.outer), inner = toPixels(old.inner);
        const Ref<UISpriteData> sprite = New<UISpriteData>();
        sprite->name = old.name;
        sprite->SetRect(round(outer.x), round(outer.y), round(outer.width), round(outer.height));
        // Old padding is a fraction of the outer size: 0.1 of a width of 50 becomes 5 pixels.
        sprite->SetPadding(round(old.paddingLeft * outer.width), round(old.paddingBottom * outer.height),
                           round(old.paddingRight * outer.width), round(old.paddingTop * outer.height));
        // Borders are the gaps between the two rectangles: outer 10 to 60 and inner 14 to 54 give
        // 4 on the left and 6 on the right. The y axis points down here, so the gap at yMax is the
        // bottom border.
        sprite->SetBorder(round(inner.xMin() - outer.xMin()), round(outer.yMax() - inner.yMax()),
                          round(outer.xMax() - inner.xMax()), round(inner.yMin() - outer.yMin()));
        mSprites.Add(sprite);
    }
    // Emptied so that the conversion can't run again. The index is left to GetSprite, which
    // compares the counts.
    sprites.Clear();
    return true;
}

} // namespace UlmarEngine::Brix
