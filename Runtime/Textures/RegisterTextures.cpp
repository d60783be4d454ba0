#include "Runtime/Textures/RegisterTextures.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/Modules/ITextures.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Serialize/Load/LoadingCallbacks.h"
#include "Runtime/Settings/QualitySettings.h"
#include "Runtime/Textures/BuiltinTextures.h"
#include "Runtime/Textures/Cubemap.h"
#include "Runtime/Textures/EarlyUploads.h"
#include "Runtime/Textures/LowerResBlitTexture.h"
#include "Runtime/Textures/RenderBufferManager.h"
#include "Runtime/Textures/RenderTexture.h"
#include "Runtime/Textures/Texture3D.h"
#include "Runtime/Textures/Video/WebCamTexture.h"

namespace {
class TexturesModule final : public ITextures {
    static Texture& Get(Object& texture) { return static_cast<Texture&>(texture); }
    bool HasMipMaps(Object& texture) override { return Get(texture).HasMipMap(); }
    float GetMipBias(Object& texture) override { return Get(texture).GetSettings().mipBias; }
    void SetMipBias(Object& texture, float bias) override { Get(texture).SetMipMapBias(bias); }
    AnisoLimits GetGlobalAnisoLimits() override {
        const ::AnisoLimits limits = ::GetGlobalAnisoLimits();
        return {limits.lowest, limits.highest};
    }
    void SetGlobalAnisoLimits(AnisoLimits limits) override { ::SetGlobalAnisoLimits({limits.lowest, limits.highest}); }
} s_Module;

void Install() {
    CreateRenderBufferManager();
    SetITextures(&s_Module);
    gPlayerLoopCallbacks.collectRenderTextures = [](int frames) { GetRenderBufferManager().GarbageCollect(frames); };
    gLoadingCallbacks.flushPendingUploads = Texture2D::FlushPendingUploads;
    QualitySettings::listeners.setAnisotropicFiltering = [](int mode) { Texture::SetAnisotropicFilteringMode(mode); };
    QualitySettings::listeners.setTextureMipLimit = [](int limit) { Texture::SetGlobalMipLimit(limit, true); };
    RegisterGraphicsResources(kTextureResources, [] {
        MarkEarlyUploadsLost();
        Texture::ReloadAllToGfxDevice(true, true, false);
        if (const auto rebuild = Texture::reloadListeners.rebuildFontTextures) rebuild();
    });
    RegisterGraphicsResources(kRenderTextureResources, RenderTexture::ReleaseAll);
}

void Uninstall() {
    RegisterGraphicsResources(kTextureResources, nullptr);
    RegisterGraphicsResources(kRenderTextureResources, nullptr);
    QualitySettings::listeners.setAnisotropicFiltering = QualitySettings::listeners.setTextureMipLimit = nullptr;
    Texture::reloadListeners = {};
    gPlayerLoopCallbacks.collectRenderTextures = PlayerLoopCallbacks().collectRenderTextures;
    SetITextures(nullptr);
    DestroyRenderBufferManager();
}
} // namespace

void RegisterTextures() {
    AddClassRegistrationCallbacks(Texture::kClassID, ClassRegistry::AddAbstractClass<Texture>, nullptr,
                                  InitBuiltinTextures, Uninstall);
    ClassRegistry::AddClass<Texture2D>();
    ClassRegistry::AddClass<Cubemap>();
    ClassRegistry::AddClass<Texture3D>();
    ClassRegistry::AddClass<RenderTexture>();
    ClassRegistry::AddClass<WebCamTexture>();
    ClassRegistry::AddClass<LowerResBlitTexture>();
    Install();
}
