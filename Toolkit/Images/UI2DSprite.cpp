/*
 * Draws an engine sprite as a widget, or the material's texture when there is no sprite. Setters
 * ignore an unchanged value; a new sprite, material or shader in use asks for a new draw call,
 * while a new border only marks the widget as changed. OnUpdate takes up nextSprite before the
 * base class updates, so that the update already sees the new picture.
 */
#include "Toolkit/Images/UI2DSprite.h"
#include "ScriptApi/Object/Attributes.h"
#include "Toolkit/Images/ImageShaders.h"

namespace UlmarEngine::Brix {

void UI2DSprite::Describe(Description<UI2DSprite>& type) {
    type.Class<UIBasicSprite>("UI2DSprite", ExecuteInEditMode(), AddComponentMenu{"Brix/UI/Brix Ulmar2D Sprite"});
    type.Field("mSprite", &UI2DSprite::mSprite, SerializeField(), HideInInspector());
    type.Field("mMat", &UI2DSprite::mMat, SerializeField(), HideInInspector());
    type.Field("mShader", &UI2DSprite::mShader, SerializeField(), HideInInspector());
    type.Field("mBorder", &UI2DSprite::mBorder, SerializeField(), HideInInspector());
    type.Field("mFixedAspect", &UI2DSprite::mFixedAspect, SerializeField(), HideInInspector());
    type.Field("mPixelSize", &UI2DSprite::mPixelSize, SerializeField(), HideInInspector());
    type.Field("nextSprite", &UI2DSprite::nextSprite);
    type.Property("sprite2D", &UI2DSprite::sprite2D, &UI2DSprite::SetSprite2D);
}

void UI2DSprite::SetSprite2D(const Ref<Sprite>& sprite) {
    if (mSprite == sprite) return;
    mSprite = sprite;
    // A sprite set directly cancels a waiting one, which would otherwise replace it in the next
    // update.
    nextSprite = nullptr;
    ChangeDrawCall();
}

Ref<Texture> UI2DSprite::mainTexture() {
    return mSprite ? Ref<Texture>(mSprite->texture()) : UIBasicSprite::mainTexture();
}

void UI2DSprite::SetMaterial(const Ref<Material>& material) {
    if (mMat == material) return;
    mMat = material;
    mPMA = -1;
    ChangeDrawCall();
}

Ref<Shader> UI2DSprite::shader() { return ChooseShader(mMat, mShader); }

void UI2DSprite::SetShader(const Ref<Shader>& newShader) {
    if (mShader == newShader) return;
    mShader = newShader;
    // While there is a material, shader() returns the material's, so the new value is only kept
    // for later.
    if (mMat) return;
    mPMA = -1;
    ChangeDrawCall();
}

bool UI2DSprite::premultipliedAlpha() {
    // The answer is kept as 0 or 1 until a setter puts back -1.
    if (mPMA == -1) mPMA = IsPremultiplied(shader());
    return mPMA == 1;
}

void UI2DSprite::SetBorder(const Vector4& border) {
    if (mBorder == border) return;
    mBorder = border;
    MarkAsChanged();
}

// Gives the margins trimmed from the sprite, first those before the picture and then those after
// it. A 64 by 64 rect with a 50 by 40 texture rect at offset (4, 10) gives 4, 10, 10, 14.
Vector4 UI2DSprite::GetPadding() const {
    if (!mSprite) return Vector4::zero();
    const Vector2 before = mSprite->textureRectOffset();
    const Vector2 after = mSprite->rect().size() - mSprite->textureRect().size() - before;
    return {Mathf::Round(before.x), Mathf::Round(before.y), Mathf::Round(after.x), Mathf::Round(after.y)};
}

Vector2 UI2DSprite::GetImageSize() {
    if (mSprite) return {Mathf::Round(mSprite->rect().width), Mathf::Round(mSprite->rect().height)};
    // Without a sprite there has to be a main texture; OnUpdate checks this before it calls.
    const Ref<Texture> texture = mainTexture();
    return {float(texture->width()), float(texture->height())};
}

Vector4 UI2DSprite::drawingDimensions() {
    Vector4 edges = LocalEdges();
    if (mFixedAspect) edges = ApplyDrawRegion(edges, Vector4::zero()); // the region fits the image with its margins
    if (mSprite) edges = PaddedEdges(edges, GetPadding(), GetImageSize());
    return mFixedAspect ? edges : ApplyDrawRegion(edges, border() * pixelSize());
}

void UI2DSprite::MakePixelPerfect() {
    UIBasicSprite::MakePixelPerfect();
    if (HasNativeSize()) SetEvenSize(GetImageSize());
}

void UI2DSprite::OnUpdate() {
    // Emptied here because SetSprite2D returns early for the sprite already shown and would leave
    // it waiting.
    if (nextSprite) SetSprite2D(std::exchange(nextSprite, nullptr));
    UIBasicSprite::OnUpdate();
    if (mFixedAspect && mainTexture()) FitDrawRegion(GetImageSize());
}

void UI2DSprite::OnFill(BetterList<Vector3>& verts, BetterList<Vector2>& uvs, BetterList<Color32>& cols) {
    const Ref<Texture> texture = mainTexture();
    if (!texture) return;
    const Rect whole{0, 0, float(texture->width()), float(texture->height())};
    FillFromTexels(verts, uvs, cols, *texture, mSprite ? mSprite->textureRect() : whole);
}

} // namespace UlmarEngine::Brix
