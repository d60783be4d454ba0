#include "Runtime/Textures/Texture.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Objects/InstanceIDMap.h"
#include "Runtime/Objects/KnownClasses.h"
#include "Runtime/Serialize/Persistent/PersistentManager.h"
#include "Runtime/Settings/PlayerSettings.h"
#include "Runtime/Settings/QualityChoices.h"
#include "Runtime/Transfer/Transfer.h"
#include <algorithm>
#include <cmath>
#include <utility>

template <class Kind> void Texture::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(Texture)

Texture::Texture() : m_TextureID(GetGfxDevice().CreateTextureID()) {}
Texture::~Texture() { Texture::ReleaseMainThreadResources(); }

void Texture::ReleaseMainThreadResources() {
    if (m_TextureID == TextureID::None) return;
    GetGfxDevice().FreeTextureID(std::exchange(m_TextureID, TextureID::None));
    // A slot that kept the freed handle would show whatever texture the device had bound last.
    while (!GetPropertyBindings().empty()) GetPropertyBindings().back()->AssignTexture(nullptr);
}

void Texture::ResetToDefaults() {
    Super::ResetToDefaults();
    m_UsageMode = m_ColorSpace = 0;
}
void Texture::CheckConsistency() {
    Super::CheckConsistency();
    m_Settings.CheckConsistency();
}

bool Texture::IsInFile() const { return IsPersistent() && GetPersistentManager().CanLoad(GetInstanceID()); }

int Texture::GetDeviceColorSpace() const { return GetActiveColorSpace() == kLinearColorSpace ? m_ColorSpace : 0; }

void Texture::ApplySettings() {
    m_Settings.Apply(m_TextureID, GetDimension(), HasMipMap(), GetDeviceColorSpace());
    NotifyMipBiasChanged();
}

// Sizes

void Texture::SetTexelSizeFrom(int width, int height) {
    if (width && height) m_TexelSize = {1.f / float(width), 1.f / float(height)};
}
void Texture::SetTexelSizeYFlipped(bool flipped) {
    if (GetGfxDevice().UsesOpenGLTextureCoords()) return;
    m_TexelSize.y = std::copysign(m_TexelSize.y, flipped ? -1.f : 1.f);
}
Vector4f Texture::GetTexelSizeVector() const {
    return {m_TexelSize.x, m_TexelSize.y, float(GetGLWidth()), float(GetGLHeight())};
}

// The slots that show the texture

BindableTexture::Binding Texture::GetBinding() const {
    return {m_TextureID, GetDimension(), m_UVScale, m_Settings.mipBias, GetTexelSizeVector()};
}

void Texture::NotifyMipBiasChanged() {
    for (ShadeWork::TexEnv* texEnv : GetPropertyBindings()) texEnv->SetMipBias(m_Settings.mipBias);
}
void Texture::SetUVScale(Vector2f scale) {
    m_UVScale = scale;
    for (ShadeWork::TexEnv* texEnv : GetPropertyBindings()) texEnv->SetUVScale(scale);
}

// All textures

static int s_AnisotropicFiltering = kAnisoAsSet;
static int s_MipLimit;
constexpr int kForcedAniso = 9, kHighestAniso = 16;

void Texture::SetAnisotropicFilteringMode(int mode, bool force) {
    if (mode == s_AnisotropicFiltering && !force) return;
    s_AnisotropicFiltering = mode;
    SetGlobalAnisoLimits({mode == kAnisoForced ? kForcedAniso : 1, mode == kAnisoDisabled ? 1 : kHighestAniso});
    for (Texture* texture : FindObjectsOfClass<Texture>()) texture->ApplySettings();
}

/// Leaves out procedural textures, which their materials generate again.
template <class F> static void Reload(bool unload, bool upload, F reload) {
    for (Texture* texture : FindObjectsOfClass<Texture>())
        if (texture->GetClassID() != KnownClasses::kProceduralTexture) reload(*texture);
    const TextureReloadListeners& listeners = Texture::reloadListeners;
    if (listeners.reloadProceduralMaterials) listeners.reloadProceduralMaterials(unload, upload);
    if (listeners.refreshSprites) listeners.refreshSprites();
}

int Texture::GetGlobalMipLimit() { return s_MipLimit; }
void Texture::SetGlobalMipLimit(int limit, bool reloadTextures) {
    if (limit == s_MipLimit) return;
    s_MipLimit = limit;
    if (!reloadTextures) return;
    Reload(true, true, [](Texture& texture) {
        texture.UnloadFromGfxDevice(false);
        texture.UploadToGfxDevice();
    });
}

void Texture::ReloadAllToGfxDevice(bool unload, bool upload, bool forceUnloadAll) {
    Reload(unload, upload, [=](Texture& texture) {
        if (unload) {
            texture.UnloadFromGfxDevice(forceUnloadAll);
            texture.DetachAllPropertyBindings();
        }
        if (upload) texture.UploadToGfxDevice();
    });
}
