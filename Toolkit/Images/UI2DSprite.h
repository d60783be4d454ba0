#pragma once
#include "ScriptApi/Graphics/Sprite.h"
#include "Toolkit/Images/UIBasicSprite.h"

namespace UlmarEngine::Brix {

/// Shows one of the engine's own sprites.
class UI2DSprite : public UIBasicSprite {
public:
    static void Describe(Description<UI2DSprite>& type);

    Ref<Sprite> nextSprite; ///< becomes sprite2D in the next update
    Ref<Sprite> sprite2D() const { return mSprite; }
    void SetSprite2D(const Ref<Sprite>& sprite);

    Ref<Texture> mainTexture() override; ///< the sprite's, or else the material's
    Ref<Material> material() override { return mMat; }
    void SetMaterial(const Ref<Material>& material) override;
    Ref<Shader> shader() override; ///< the material's, its own, or the default one
    void SetShader(const Ref<Shader>& shader) override;
    bool premultipliedAlpha() override;
    float pixelSize() override { return mPixelSize; }
    Vector4 border() override { return mBorder; }
    void SetBorder(const Vector4& border) override;

    Vector4 drawingDimensions() override;
    void MakePixelPerfect() override;
    void OnFill(BetterList<Vector3>& verts, BetterList<Vector2>& uvs, BetterList<Color32>& cols) override;

protected:
    void OnUpdate() override;

private:
    Vector4 GetPadding() const;
    Vector2 GetImageSize(); ///< the sprite's size, or without a sprite the texture's

    Ref<Sprite> mSprite;
    Ref<Material> mMat;
    Ref<Shader> mShader;
    Vector4 mBorder;
    bool mFixedAspect = false;
    float mPixelSize = 1;
    int mPMA = -1; ///< premultiplied alpha: -1 while unknown
};

} // namespace UlmarEngine::Brix
