#include "Toolkit/Images/UITexture.h"
#include "ScriptApi/Object/Attributes.h"
#include "Toolkit/Images/ImageShaders.h"
#include "Toolkit/Utilities/BrixMath.h"

namespace UlmarEngine::Brix {

void UITexture::Describe(Description<UITexture>& type) {
    type.Class<UIBasicSprite>("UITexture", ExecuteInEditMode(), AddComponentMenu{"Brix/UI/Brix Texture"});
    type.Field("mRect", &UITexture::mRect, SerializeField(), HideInInspector());
    type.Field("mTexture", &UITexture::mTexture, SerializeField(), HideInInspector());
    type.Field("mMat", &UITexture::mMat, SerializeField(), HideInInspector());
    type.Field("mShader", &UITexture::mShader, SerializeField(), HideInInspector());
    type.Field("mBorder", &UITexture::mBorder, SerializeField(), HideInInspector());
    type.Field("mFixedAspect", &UITexture::mFixedAspect, SerializeField(), HideInInspector());
    type.Property("uvRect", &UITexture::uvRect, &UITexture::SetUvRect);
    type.Property("fixedAspect", &UITexture::fixedAspect, &UITexture::SetFixedAspect);
}

static Vector2 SizeOf(const Texture& texture) { return {float(texture.width()), float(texture.height())}; }

Ref<Texture> UITexture::mainTexture() { return mTexture ? mTexture : UIBasicSprite::mainTexture(); }

void UITexture::SetMainTexture(const Ref<Texture>& texture) {
    if (mTexture == texture) return;
    mTexture = texture;
    mPMA = -1;
    if (!OwnsDrawCall()) return ChangeDrawCall();
    drawCall->SetMainTexture(texture); // spares the panel a rebuild
    MarkAsChanged();                   // its quads depend on the texture's size
}

void UITexture::SetMaterial(const Ref<Material>& material) {
    if (mMat == material) return;
    mMat = material;
    mShader = nullptr;
    mPMA = -1;
    ChangeDrawCall();
}

Ref<Shader> UITexture::shader() { return ChooseShader(mMat, mShader); }

void UITexture::SetShader(const Ref<Shader>& newShader) {
    if (mShader == newShader) return;
    mShader = newShader;
    mPMA = -1;
    if (!OwnsDrawCall()) {
        mMat = nullptr;
        return ChangeDrawCall();
    }
    drawCall->SetShader(shader());
    MarkAsChanged(); // its colours depend on the shader
}

bool UITexture::premultipliedAlpha() {
    if (mPMA == -1) mPMA = IsPremultiplied(shader());
    return mPMA == 1;
}

void UITexture::SetBorder(const Vector4& border) {
    if (mBorder == border) return;
    mBorder = border;
    MarkAsChanged();
}

void UITexture::SetUvRect(const Rect& rect) {
    if (std::exchange(mRect, rect) != rect) MarkAsChanged();
}

void UITexture::SetFixedAspect(bool fixed) {
    if (std::exchange(mFixedAspect, fixed) == fixed) return;
    mDrawRegion = {0, 0, 1, 1};
    MarkAsChanged();
}

Vector4 UITexture::drawingDimensions() {
    const Vector4 edges = mTexture ? PaddedEdges(LocalEdges(), Vector4::zero(), SizeOf(*mTexture)) : LocalEdges();
    return ApplyDrawRegion(edges, mFixedAspect ? Vector4::zero() : border());
}

void UITexture::MakePixelPerfect() {
    UIBasicSprite::MakePixelPerfect();
    if (HasNativeSize()) SetEvenSize(SizeOf(*mainTexture()));
}

void UITexture::OnUpdate() {
    UIBasicSprite::OnUpdate();
    if (const Ref<Texture> texture = mFixedAspect ? mainTexture() : nullptr)
        FitDrawRegion({float(BrixMath::EvenAbove(texture->width())), float(BrixMath::EvenAbove(texture->height()))});
}

void UITexture::OnFill(BetterList<Vector3>& verts, BetterList<Vector2>& uvs, BetterList<Color32>& cols) {
    const Ref<Texture> texture = mainTexture();
    if (!texture) return;
    const Vector2 size = SizeOf(*texture);
    FillFromTexels(verts, uvs, cols, *texture,
                   {mRect.x * size.x, mRect.y * size.y, mRect.width * size.x, mRect.height * size.y});
}

} // namespace UlmarEngine::Brix
