#pragma once
#include "ScriptApi/Graphics/Material.h"
#include "ScriptApi/Math/Rect.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptCore/Dictionary.h"
#include "Toolkit/Core/BetterList.h"
#include "Toolkit/Images/UISpriteData.h"

namespace UlmarEngine::Brix {

/// Named images on one material's texture. An atlas with a replacement lets the last atlas of that chain answer for it,
/// so that one assignment changes every sprite and font.
class UIAtlas : public ScriptBehaviour {
public:
    static void Describe(Description<UIAtlas>& type);

    // The last atlas of the chain answers these.
    Ref<Material> spriteMaterial();
    void SetSpriteMaterial(const Ref<Material>& material);
    Ref<Texture> texture();
    bool premultipliedAlpha();
    float pixelSize(); ///< a texel's size in widget units, from 0.25 to 4
    void SetPixelSize(float size);
    /// The list itself. After changing it call MarkSpriteListAsChanged, and MarkAsChanged for widgets to follow.
    List<Ref<UISpriteData>>& spriteList();
    void SetSpriteList(const List<Ref<UISpriteData>>& list);
    Ref<UISpriteData> GetSprite(const String& name); ///< null when there is none
    String GetRandomSprite(const String& startsWith);
    BetterList<String> GetListOfSprites();
    /// Returns the sprite of that name or, if there is none, all whose names contain every word of it. Ignores case.
    BetterList<String> GetListOfSprites(const String& match);
    bool Upgrade(); ///< converts sprites of the old layout, and returns true if there were any

    const Ref<UIAtlas>& replacement() const { return mReplacement; }
    /// If this atlas already replaces the given one, that replacement ends. A longer loop is refused with an error.
    void SetReplacement(Ref<UIAtlas> atlas);
    bool References(const Ref<UIAtlas>& atlas); ///< `atlas` is this one or one of its replacements
    static bool CheckIfRelated(const Ref<UIAtlas>& a, const Ref<UIAtlas>& b);

    void SortAlphabetically();
    void MarkSpriteListAsChanged();
    void MarkAsChanged(); ///< has every sprite, font and label that uses the atlas rebuilt

private:
    enum class Coordinates { Pixels, TexCoords };
    /// A sprite in the old layout.
    struct Sprite {
        static void Describe(Description<Sprite>& type);
        bool hasPadding() const { return paddingLeft || paddingRight || paddingTop || paddingBottom; }

        String name = FixedTexts::kDefaultSpriteName;
        Rect outer{0, 0, 1, 1}, inner{0, 0, 1, 1};
        bool rotated = false;
        // In fractions of the size of `outer`.
        float paddingLeft = 0, paddingRight = 0, paddingTop = 0, paddingBottom = 0;
    };

    UIAtlas& Last();
    bool ConvertOldSprites();
    void NotifyUsers();

    Ref<Material> material;
    List<Ref<UISpriteData>> mSprites;
    float mPixelSize = 1;
    Ref<UIAtlas> mReplacement;
    Coordinates mCoordinates = Coordinates::Pixels;
    List<Sprite> sprites;

    int mPMA = -1; ///< premultiplied alpha: -1 while unknown
    Dictionary<String, int> mSpriteIndices;
    int mIndexedCount = 0; ///< the length of mSprites when mSpriteIndices was built
};

} // namespace UlmarEngine::Brix
