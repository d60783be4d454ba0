#include "Runtime/Bindings/Web/BindWeb.h"
#include "Platform/Sound/SoundFormat.h"
#include "Runtime/Audio/AudioClip.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Modules/IAudio.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Objects/Managers/ManagerSlots.h"
#include "Runtime/Scripting/Coroutines.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/SameOnBothSides.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Scripting/ScriptingManager.h"
#include "Runtime/Serialize/Load/AssetBundle.h"
#include "Runtime/Textures/LoadImage.h"
#include "Runtime/Textures/Texture2D.h"
#include "Runtime/Web/CachedWWW.h"
#include "ScriptApi/Graphics/Texture2D.h"
#include "ScriptApi/Media/AudioClip.h"
#include "ScriptApi/Resources/AssetBundle.h"
#include "ScriptApi/Web/WWW.h"

namespace Api = UlmarEngine;
using Script::Bytes;
using Script::Ref;
using Script::String;
using SoundKit::SoundType;

ASSERT_SAME_VALUE(SoundType::Unknown, Api::AudioType::UNKNOWN);
ASSERT_SAME_VALUE(SoundType::AIFF, Api::AudioType::AIFF);
ASSERT_SAME_VALUE(SoundType::IT, Api::AudioType::IT);
ASSERT_SAME_VALUE(SoundType::MOD, Api::AudioType::MOD);
ASSERT_SAME_VALUE(SoundType::MPEG, Api::AudioType::MPEG);
ASSERT_SAME_VALUE(SoundType::OggVorbis, Api::AudioType::OGGVORBIS);
ASSERT_SAME_VALUE(SoundType::S3M, Api::AudioType::S3M);
ASSERT_SAME_VALUE(SoundType::WAV, Api::AudioType::WAV);
ASSERT_SAME_VALUE(SoundType::XM, Api::AudioType::XM);

namespace {
WWW& RequestOf(const Api::WWW* self) {
    if (!self->m_Ptr) throw Script::NullReferenceException("WWW class has already been disposed.");
    return *static_cast<WWW*>(self->m_Ptr);
}

bool HasOwnBytes(const WWW& request) {
    if (request.GetRequestKind() != WWW::kFromCache) return true;
    ReportError("WWWCached data can only be accessed using the assetBundle property!");
    return false;
}

std::span<const uint8_t> GetWholeData(const WWW& request) {
    return {request.GetData(), request.IsDownloadDone() ? request.GetSize() : 0};
}

void InitWWW(Api::WWW* self, const String& url, std::span<const uint8_t> postData, const Script::Array<String>& flat) {
    WWWHeaders headers;
    for (int i = 0; i + 1 < flat.Count(); i += 2) headers[flat[i].Utf8()] = flat[i + 1].Utf8();
    const CountedRef<WWW> request = WWW::Create(url.Utf8().c_str(), postData, headers);
    request->Retain();
    self->m_Ptr = request.get();
}

void DestroyWWW(Api::WWW* self, bool cancel) {
    auto* request = static_cast<WWW*>(std::exchange(self->m_Ptr, nullptr));
    if (!request) return;
    if (cancel) request->Cancel();
    // What a script sends arrives even if it doesn't keep the request, unless the game ends, and with it the manager.
    Object* manager = GetManagerInSlot(ManagerSlot::ScriptingManager);
    const auto isWanted = [] { return false; };
    if (!cancel && manager && !request->IsAnswered())
        request->CallWhenDone(
            *manager, [] {}, isWanted);
    request->Release();
}

Bytes GetBytes(const Api::WWW* self) {
    const WWW& request = RequestOf(self);
    if (!HasOwnBytes(request)) return {};
    if (request.GetAccessPolicy() != WWW::kAccessAllowed)
        throw Script::InvalidOperationException("No valid crossdomain policy available to allow access");
    const auto data = GetWholeData(request);
    return Bytes(data.begin(), data.end());
}

Ref<Api::Texture2D> GetTexture(const Api::WWW* self, bool markNonReadable) {
    const WWW& request = RequestOf(self);
    if (!HasOwnBytes(request)) return nullptr;
    auto texture = Script::New<Api::Texture2D>(1, 1, Api::TextureFormat::ARGB32, false);
    LoadImageIntoTexture(*Unwrap<Texture2D>(texture), GetWholeData(request), markNonReadable);
    return texture;
}

Ref<Api::AudioClip> GetAudioClip(const Api::WWW* self, bool threeD, bool stream, bool compressed, Api::AudioType type) {
    WWW& request = RequestOf(self);
    if (!GetIAudio() || !HasOwnBytes(request)) return nullptr;
    return Wrap<Api::AudioClip>(
        GetIAudio()->CreateAudioClipFromWWW(request, threeD, stream, compressed, SoundType(type)));
}

Script::Waitable::Answer CallWhenDone(Api::WWW* self, std::function<void()> resume) {
    // Cancelling does nothing, since several coroutines may wait: each is asked every frame whether it still does.
    if (!self->m_Ptr || !resume) return Script::Waitable::Never;
    // A download is given up once its coroutine has ended, such as by a level change.
    std::function<bool()> isWanted;
    if (const auto* routine = resume.target<ResumeCoroutine>())
        isWanted = [routine = *routine] { return routine.IsStillWaiting(); };
    RequestOf(self).CallWhenDone(GetScriptingManager(), std::move(resume), std::move(isWanted));
    return Script::Waitable::Later;
}

void BindWWWNatives(Script::NativeBinder& binder) {
    using Self = const Api::WWW*;
    binder.Bind("UlmarEngine.WWW::InitWWW", InitWWW);
    binder.Bind("UlmarEngine.WWW::DestroyWWW", DestroyWWW);
    binder.Bind(
        "UlmarEngine.WWW::get_responseHeadersString",
        +[](Self self) { return String(RequestOf(self).GetResponseHeaders()); });
    binder.Bind("UlmarEngine.WWW::get_bytes", GetBytes);
    binder.Bind(
        "UlmarEngine.WWW::get_error", +[](Self self) {
            const char* error = RequestOf(self).GetError();
            return error ? String(error) : String();
        });
    binder.Bind("UlmarEngine.WWW::GetTexture", GetTexture);
    binder.Bind("UlmarEngine.WWW::GetAudioClipInternal", GetAudioClip);
    binder.Bind(
        "UlmarEngine.WWW::get_isDone", +[](Self self) { return RequestOf(self).IsDone(); });
    binder.Bind(
        "UlmarEngine.WWW::get_progress", +[](Self self) { return RequestOf(self).GetProgress(); });
    binder.Bind(
        "UlmarEngine.WWW::get_assetBundle",
        +[](Self self) { return Wrap<Api::AssetBundle>(GetStreamedAssetBundle(RequestOf(self))); });
    binder.Bind("UlmarEngine.WWW::WhenDone", CallWhenDone);
    binder.Bind(
        "UlmarEngine.WWW::WaitUntilDone", +[](Self self) { RequestOf(self).WaitUntilDone(); });
}
} // namespace

void BindWeb() {
    Script::RegisterTypes<Api::WWW, Api::WWWForm>();
    BindNatives(BindWWWNatives);
}
