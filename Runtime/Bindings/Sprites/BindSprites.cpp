#include "Runtime/Bindings/Sprites/BindSprites.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/SameOnBothSides.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Sprites/Sprite.h"
#include "Runtime/Sprites/SpriteRenderer.h"
#include "Runtime/Textures/Texture2D.h"
#include "ScriptApi/Graphics/SpriteRenderer.h"
#include "ScriptApi/Object/UlmarException.h"

namespace Api = UlmarEngine;

ASSERT_SAME_VALUE(SpriteMeshType::FullRect, Api::SpriteMeshType::FullRect);
ASSERT_SAME_VALUE(SpriteMeshType::Tight, Api::SpriteMeshType::Tight);

namespace {
using Self = Api::Sprite;

Script::Ref<Self> Create(const Script::Ref<Api::Texture2D>& texture, const Api::Rect& rect, const Api::Vector2& pivot,
                         float pixelsPerUnit, uint32_t extrude, int32_t meshType, const Api::Vector4& border) {
    auto* sprite = CreateObjectAsleep<Sprite>();
    sprite->Initialize(Unwrap<Texture2D>(&*texture), ToEngine(rect), ToEngine(pivot), pixelsPerUnit, extrude,
                       SpriteMeshType(meshType), ToEngine(border));
    sprite->AwakeAfterLoad(kAwakeCreated);
    return Wrap<Self>(sprite);
}

template <auto method> auto Get(const Self* self) { return ToScript((Unwrap<Sprite>(self).*method)()); }

const SpriteRenderData& GetRectanglePacked(const Self* self, const char* refusal) {
    const SpriteRenderData& data = Unwrap<Sprite>(self).GetRenderData();
    if (data.HasTextureRect()) return data;
    throw Api::UlmarException(refusal);
}
Api::Rect GetTextureRect(const Self* self) {
    return ToScript(GetRectanglePacked(self, "Sprite is not rectangle-packed. TextureRect is invalid.").textureRect);
}
Api::Vector2 GetTextureRectOffset(const Self* self) {
    const char* refusal = "Sprite is not rectangle-packed. TextureRectOffset is invalid.";
    return ToScript(GetRectanglePacked(self, refusal).textureRectOffset);
}

float GetPixelsPerUnit(const Self* self) { return Unwrap<Sprite>(self).GetPixelsToUnits(); }
Script::Ref<Api::Texture2D> GetTexture(const Self* self) {
    return Wrap<Api::Texture2D>(Unwrap<Sprite>(self).GetRenderData().texture);
}
Api::Vector2 GetMinSize(const Self* self) {
    const Vector4f& border = Unwrap<Sprite>(self).GetBorder();
    return {border.x + border.z, border.y + border.w};
}

void SetSprite(Api::SpriteRenderer* self, const Script::Ref<Self>& sprite) {
    Unwrap<SpriteRenderer>(self).SetSprite(Unwrap<Sprite>(sprite));
}
Api::Color GetColor(const Api::SpriteRenderer* self) { return ToScript(Unwrap<SpriteRenderer>(self).GetColor()); }
void SetColor(Api::SpriteRenderer* self, const Api::Color& color) {
    Unwrap<SpriteRenderer>(self).SetColor(ToEngine(color));
}

void BindSpriteNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.Sprite::INTERNAL_CALL_Create", Create);
    binder.Bind("UlmarEngine.Sprite::get_bounds", Get<&Sprite::GetBounds>);
    binder.Bind("UlmarEngine.Sprite::get_rect", Get<&Sprite::GetRect>);
    binder.Bind("UlmarEngine.Sprite::get_pixelsPerUnit", GetPixelsPerUnit);
    binder.Bind("UlmarEngine.Sprite::get_texture", GetTexture);
    binder.Bind("UlmarEngine.Sprite::get_textureRect", GetTextureRect);
    binder.Bind("UlmarEngine.Sprite::Internal_GetTextureRectOffset", GetTextureRectOffset);
    binder.Bind("UlmarEngine.Sprite::get_border", Get<&Sprite::GetBorder>);

    binder.Bind("UlmarEngine.Sprites.DataUtility::GetInnerUV", Get<&Sprite::GetInnerUV>);
    binder.Bind("UlmarEngine.Sprites.DataUtility::GetOuterUV", Get<&Sprite::GetOuterUV>);
    binder.Bind("UlmarEngine.Sprites.DataUtility::GetPadding", Get<&Sprite::GetPadding>);
    binder.Bind("UlmarEngine.Sprites.DataUtility::Internal_GetMinSize", GetMinSize);

    binder.Bind("UlmarEngine.SpriteRenderer::SetSprite_INTERNAL", SetSprite);
    binder.Bind("UlmarEngine.SpriteRenderer::INTERNAL_get_color", GetColor);
    binder.Bind("UlmarEngine.SpriteRenderer::INTERNAL_set_color", SetColor);
}
} // namespace

void BindSprites() {
    Script::RegisterTypes<Self, Api::SpriteRenderer>();
    BindNatives(BindSpriteNatives);
}
