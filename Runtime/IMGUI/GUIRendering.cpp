#include "Runtime/IMGUI/GUIRendering.h"
#include "Runtime/Camera/BuiltinMaterial.h"
#include "Runtime/Camera/CameraUtilities.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/Properties/StaticPropertyName.h"
#include "Runtime/Screen/ScreenManager.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Textures/RenderTexture.h"
#include "Runtime/Textures/Texture2D.h"

namespace {
constexpr int kClipTextureSize = 16; // in texels, with a transparent frame of one texel
constexpr float kFrameWidth = 1.f / kClipTextureSize;

constinit StaticPropertyName s_ClipTextureName("_GUIClipTexture");
InstanceID s_ClipTexture;

Texture2D* GetClipTexture() {
    if (Texture2D* texture = PPtr<Texture2D>(s_ClipTexture)) return texture;
    auto* texture = CreateObjectAsleep<Texture2D>();
    texture->SetHideFlags(kHideAndDontSave);
    texture->InitTexture(kClipTextureSize, kClipTextureSize, Alpha8);
    texture->SetFilterMode(kTexFilterPoint);
    texture->SetWrapMode(kTexWrapClamp);
    texture->SetAnisoLevel(0); // off even when the quality level forces it on
    auto isInside = [](int texel) { return texel > 0 && texel < kClipTextureSize - 1; };
    uint8_t* texel = texture->GetImageData();
    for (int y = 0; y < kClipTextureSize; ++y)
        for (int x = 0; x < kClipTextureSize; ++x) *texel++ = isInside(x) && isInside(y) ? 255 : 0;
    texture->AwakeAfterLoad(kAwakeCreated);
    s_ClipTexture = texture->GetInstanceID();
    return texture;
}

struct ClipMaterial {
    BuiltinMaterial source;
    InstanceID withClipTexture = 0; // the material that has had its clip texture set

    Material* Get() {
        Material* material = HasGfxDevice() ? source.Get() : nullptr;
        if (material && std::exchange(withClipTexture, material->GetInstanceID()) != material->GetInstanceID())
            material->SetTexture(s_ClipTextureName, GetClipTexture());
        return material;
    }
};
constinit ClipMaterial s_TextureMaterial{BuiltinMaterial("Hidden/Internal-GUITextureClip")};
constinit ClipMaterial s_TextMaterial{BuiltinMaterial("Hidden/Internal-GUITextureClipText")};
} // namespace

void SetUpGUIDrawing(const Matrix4x4f& localToScreen) {
    if (!HasGfxDevice()) return;
    const RenderTexture* target = GetActiveRenderTexture();
    const auto width = float(target ? target->GetDataWidth() : GetScreenManager().GetWidth());
    const auto height = float(target ? target->GetDataHeight() : GetScreenManager().GetHeight());
    SetGLViewport({0, 0, width, height});
    LoadPixelMatrix({0, height, width, -height}, GetGfxDevice(), false, true);
    GetGfxDevice().SetViewMatrix(localToScreen);
}

void SetGUIClipRect(const Rectf& rect) {
    if (!HasGfxDevice()) return;
    Matrix4x4f& toTexture = GetGfxDevice().GetBuiltinParamValues().matrices[BuiltinMatrix("_GUIClipTextureMatrix")];
    toTexture = {};
    auto mapAxis = [&](int axis, float start, float length) {
        const float scale = length > 0 ? (1 - 2 * kFrameWidth) / length : 0;
        toTexture.Get(axis, axis) = scale;
        // An empty rectangle maps into the transparent frame.
        toTexture.Get(axis, 3) = length > 0 ? kFrameWidth - start * scale : 0;
    };
    mapAxis(0, rect.x, rect.width);
    mapAxis(1, rect.y, rect.height);
}

Material* GetGUITextureClipMaterial() { return s_TextureMaterial.Get(); }
Material* GetGUITextClipMaterial() { return s_TextMaterial.Get(); }

void ForgetGUIMaterials() { s_ClipTexture = s_TextureMaterial.withClipTexture = s_TextMaterial.withClipTexture = 0; }
