#include "Runtime/Textures/RegisterTextures.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/Modules/FilledSlots.h"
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
FilledSlots s_Slots;

void Install() {
    CreateRenderBufferManager();
    s_Slots.Fill(gPlayerLoopCallbacks.collectRenderTextures,
                 [](int frames) { GetRenderBufferManager().GarbageCollect(frames); });
    s_Slots.Fill(gLoadingCallbacks.flushPendingUploads, Texture2D::FlushPendingUploads);
    s_Slots.Fill(QualitySettings::listeners.setAnisotropicFiltering,
                 [](int mode) { Texture::SetAnisotropicFilteringMode(mode); });
    s_Slots.Fill(QualitySettings::listeners.setTextureMipLimit,
                 [](int limit) { Texture::SetGlobalMipLimit(limit, true); });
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
    Texture::reloadListeners = {};
    s_Slots.Clear();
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
