#include "Runtime/Shaders/Passes/GrabPass.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/Properties/StaticPropertyName.h"
#include "Runtime/Modules/ICameras.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Objects/PPtr.h"
#include "Runtime/Textures/RenderBufferManager.h"
#include "Runtime/Textures/RenderTexture.h"

namespace {
struct Grab {
    FastPropertyName name; // invalid for the unnamed one
    PPtr<RenderTexture> texture;
};
Vector<Grab, MemLabel::Shader> s_Grabs;
constinit StaticPropertyName s_DefaultName("_GrabTexture");

Grab& FindOrAddGrab(FastPropertyName name) {
    for (Grab& grab : s_Grabs)
        if (grab.name == name) return grab;
    return s_Grabs.emplace_back(name);
}

RenderTexture* CopyScreen(const ICameras::GrabSource& camera) {
    const RenderTexture* target = GetActiveRenderTexture();
    const int width = target ? target->GetDataWidth() : FloatToInt(camera.pixelRect.width + 0.5f);
    const int height = target ? target->GetDataHeight() : FloatToInt(camera.pixelRect.height + 0.5f);
    RenderTexture* texture = GetRenderBufferManager().GetTempBuffer(
        width, height, kDepthFormat24, camera.isHDR ? kRTFormatDefaultHDR : kRTFormatDefault, 0,
        RenderBufferManager::kDefaultColors, 1);
    if (!texture) return nullptr;
    const RectInt& rect = camera.targetRect;
    texture->GrabPixels(rect.x, rect.y, rect.width, rect.height);
    return texture;
}

/// From the camera's space to the texture's, which is upright on every device.
Matrix4x4f GetGrabMatrix(const Matrix4x4f& projection) {
    Matrix4x4f scaleAndBias;
    for (int axis = 0; axis < 3; ++axis) scaleAndBias.Get(axis, axis) = scaleAndBias.Get(axis, 3) = 0.5f;
    return scaleAndBias * projection;
}
} // namespace

bool AreGrabPassesSupported() {
    return RenderTexturesAvailable() && gGraphicsCaps.npotRenderTextureSupport != NPOTSupport::None;
}

void GrabScreenTexture(FastPropertyName name) {
    ICameras::GrabSource camera;
    if (!GetICameras() || !GetICameras()->GetGrabSource(camera)) return;

    Grab& grab = FindOrAddGrab(name);
    RenderTexture* texture = grab.texture;
    if (!texture || !name.IsValid()) {
        GetRenderBufferManager().ReleaseTempBuffer(texture);
        grab.texture = texture = CopyScreen(camera);
    }
    if (!texture) return;

    texture->SetFilterMode(kTexFilterBilinear);
    ShadeWork::TexEnv& slot = texture->SetupProperties(name.IsValid() ? name : s_DefaultName.Get());
    slot.SetMatrix(GetGrabMatrix(camera.projection));
    slot.texGenMode = kTexGenEyeLinear;
}

void ReleaseGrabTextures() {
    for (const Grab& grab : s_Grabs)
        if (RenderTexture* texture = grab.texture) GetRenderBufferManager().ReleaseTempBuffer(texture);
    s_Grabs.clear();
}

void ForgetGrabTextures() { s_Grabs = decltype(s_Grabs)(); }
