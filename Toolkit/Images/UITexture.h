#pragma once
#include "Toolkit/Images/UIBasicSprite.h"

namespace UlmarEngine::Brix {

/// Shows a texture, or a part of it, without an atlas. Each texture costs a draw call.
class UITexture : public UIBasicSprite {
public:
    static void Describe(Description<UITexture>& type);

    Ref<Texture> mainTexture() override; ///< the widget's own texture, else the material's
    void SetMainTexture(const Ref<Texture>& texture) override;
    Ref<Material> material() override { return mMat; }
    void SetMaterial(const Ref<Material>& material) override;
    Ref<Shader> shader() override; ///< the material's, its own, or the default one
    void SetShader(const Ref<Shader>& shader) override;
    bool premultipliedAlpha() override;

    Vector4 border() override { return mBorder; }
    void SetBorder(const Vector4& border) override;
    Rect uvRect() const { return mRect; } ///< the drawn part, in texture coordinates
    void SetUvRect(const Rect& rect);
    bool fixedAspect() const { return mFixedAspect; } ///< the texture keeps its proportions inside the widget
    void SetFixedAspect(bool fixed);

    Vector4 drawingDimensions() override;
    void MakePixelPerfect() override;
    void OnFill(BetterList<Vector3>& verts, BetterList<Vector2>& uvs, BetterList<Color32>& cols) override;

protected:
    void OnUpdate() override;

private:
    bool OwnsDrawCall() const { return drawCall && drawCall->widgetCount == 1 && !mMat; }

    Rect mRect{0, 0, 1, 1};
    Ref<Texture> mTexture;
    Ref<Material> mMat;
    Ref<Shader> mShader;
    Vector4 mBorder;
    bool mFixedAspect = false;
    int mPMA = -1; ///< premultiplied alpha: -1 while unknown
};

} // namespace UlmarEngine::Brix
