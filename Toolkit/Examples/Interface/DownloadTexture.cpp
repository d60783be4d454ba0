#include "Toolkit/Examples/Interface/DownloadTexture.h"
#include "ScriptApi/Graphics/Texture2D.h"
#include "ScriptApi/Web/WWW.h"
#include "Toolkit/Images/UITexture.h"

namespace UlmarEngine::Brix {

void DownloadTexture::Describe(Description<DownloadTexture>& type) {
    type.Class<ScriptBehaviour>("DownloadTexture");
    type.Field("url", &DownloadTexture::url);
    type.Field("pixelPerfect", &DownloadTexture::pixelPerfect);
    type.Method("Start", &DownloadTexture::Start);
    type.Method("OnDestroy", &DownloadTexture::OnDestroy);
}

Coroutine DownloadTexture::Start() {
    if (String::IsNullOrEmpty(url)) co_return;
    const Ref<WWW> request = New<WWW>(url);
    co_yield request;
    if (request->error() == nullptr) mTex = request->texture(); // a failed request has a placeholder texture
    if (const Ref<UITexture> widget = GetComponent<UITexture>(); widget && mTex) {
        widget->SetMainTexture(mTex);
        if (pixelPerfect) widget->MakePixelPerfect();
    }
    request->Dispose();
}

void DownloadTexture::OnDestroy() {
    if (mTex) Destroy(mTex);
}

} // namespace UlmarEngine::Brix
