#pragma once
#include "Toolkit/Images/UIAtlas.h"
#include "Toolkit/Images/UIBasicSprite.h"

namespace UlmarEngine::Brix {

/// Shows a sprite of an atlas, found by its name. An empty name takes the atlas's first sprite; an unknown one draws
/// nothing.
class UISprite : public UIBasicSprite {
public:
    static void Describe(Description<UISprite>& type);

    Ref<UIAtlas> atlas() const { return mAtlas; }
    void SetAtlas(const Ref<UIAtlas>& atlas);
    String spriteName() const { return mSpriteName; }
    void SetSpriteName(const String& name);
    Ref<UISpriteData> GetAtlasSprite();
    bool isValid() { return bool(GetAtlasSprite()); }
    bool fillCenter() const { return centerType != AdvancedType::Invisible; }
    void SetFillCenter(bool fill);

    Ref<Material> material() override { return mAtlas ? mAtlas->spriteMaterial() : nullptr; }
    bool premultipliedAlpha() override { return mAtlas && mAtlas->premultipliedAlpha(); }
    float pixelSize() override { return mAtlas ? mAtlas->pixelSize() : 1; }
    Vector4 border() override;
    int minWidth() override;
    int minHeight() override;
    Vector4 drawingDimensions() override;
    void MakePixelPerfect() override;
    void OnFill(BetterList<Vector3>& verts, BetterList<Vector2>& uvs, BetterList<Color32>& cols) override;

protected:
    void OnInit() override;
    void OnUpdate() override;
    void SetAtlasSprite(const Ref<UISpriteData>& sp);

private:
    Vector2 LeastSize(); ///< the size that borders and padding take up

    Ref<UIAtlas> mAtlas;
    String mSpriteName;
    bool mFillCenter = true; ///< stored by older scenes in place of centerType
    Ref<UISpriteData> mSprite;
    bool mSpriteSet = false; ///< mSprite is up to date with the atlas and the name
};

} // namespace UlmarEngine::Brix
