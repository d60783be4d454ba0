/*
 * Looks up a symbol's sprite in an atlas and copies its rectangle, padding and texture coordinates
 * into the symbol, which answers from these copies afterwards.
 */
#include "Toolkit/Text/BMSymbol.h"
#include "ScriptApi/Graphics/Texture.h"
#include "Toolkit/Images/UIAtlas.h"
#include "Toolkit/Utilities/BrixMath.h"

namespace UlmarEngine::Brix {

void BMSymbol::Describe(Description<BMSymbol>& type) {
    type.Class<ScriptObject>("BMSymbol", Serializable());
    type.Field("sequence", &BMSymbol::sequence);
    type.Field("spriteName", &BMSymbol::spriteName);
}

bool BMSymbol::Validate(const Ref<UIAtlas>& atlas) {
    if (!atlas) return false;
    // After a success the atlas passed in is only checked for null, so a change of atlas or sprite
    // name takes effect after MarkAsChanged.
    if (mIsValid) return true;
    if (String::IsNullOrEmpty(spriteName)) return false;
    const Ref<UISpriteData> sprite = atlas->GetSprite(spriteName);
    const Ref<Texture> texture = atlas->texture();
    if (!sprite || !texture) return false;

    const Rect pixels{float(sprite->x), float(sprite->y), float(sprite->width), float(sprite->height)};
    mUV = BrixMath::ConvertToTexCoords(pixels, texture->width(), texture->height());
    mOffsetX = sprite->paddingLeft;
    mOffsetY = sprite->paddingTop;
    mWidth = sprite->width;
    mHeight = sprite->height;
    // Paddings of 1 and 2 around a width of 20 give an advance of 23.
    mAdvance = int(int64_t(sprite->paddingLeft) + sprite->width + sprite->paddingRight);
    mIsValid = true;
    return true;
}

} // namespace UlmarEngine::Brix
