#include "ScriptApi/Web/WWW.h"
#include "ScriptApi/Graphics/Texture2D.h"
#include "ScriptApi/Media/AudioClip.h"
#include "ScriptApi/Object/UlmarException.h"
#include "ScriptApi/Resources/AssetBundle.h"
#include "ScriptApi/Services/Debug.h"
#include "ScriptApi/Web/WWWTranscoder.h"

namespace UlmarEngine {
namespace {
Native<void(WWW*, const String&, std::span<const uint8_t>, const Array<String>&)> initWWW{"UlmarEngine.WWW::InitWWW"};
Native<void(WWW*, bool)> destroyWWW{"UlmarEngine.WWW::DestroyWWW"};
Native<String(const WWW*)> getResponseHeadersString{"UlmarEngine.WWW::get_responseHeadersString"};
Native<Bytes(const WWW*)> getBytes{"UlmarEngine.WWW::get_bytes"};
Native<String(const WWW*)> getError{"UlmarEngine.WWW::get_error"};
Native<Ref<Texture2D>(const WWW*, bool)> getTexture{"UlmarEngine.WWW::GetTexture"};
Native<Ref<AudioClip>(const WWW*, bool, bool, bool, AudioType)> getAudioClip{"UlmarEngine.WWW::GetAudioClipInternal"};
Native<bool(const WWW*)> getIsDone{"UlmarEngine.WWW::get_isDone"};
Native<float(const WWW*)> getProgress{"UlmarEngine.WWW::get_progress"};
Native<Ref<AssetBundle>(const WWW*)> getAssetBundle{"UlmarEngine.WWW::get_assetBundle"};
Native<Waitable::Answer(WWW*, std::function<void()>)> whenDone{"UlmarEngine.WWW::WhenDone"};
Native<void(const WWW*)> waitUntilDone{"UlmarEngine.WWW::WaitUntilDone"};

Array<String> FlattenedHeadersFrom(const WWW::Headers& headers) {
    Array<String> flat;
    for (auto [name, value] : headers) {
        if (value == nullptr) throw NullReferenceException("The header '" + name + "' has no value.");
        flat.Add(name);
        flat.Add(value);
    }
    return flat;
}

/// The character set of a content type such as `text/plain; charset="koi8-r"; format=flowed`, or null.
String FindCharset(const String& contentType) {
    const String lowerCase = contentType.ToLower();
    const int parameter = lowerCase.IndexOf("charset");
    const int equals = parameter < 0 ? -1 : lowerCase.IndexOf(u'=', parameter);
    if (equals < 0) return nullptr;
    return lowerCase.Substring(equals + 1).Split(u";", 2)[0].Trim().Trim(u"'\"").Trim();
}
} // namespace

void WWW::Describe(Description<WWW>& type) { type.Class<ScriptObject>("UlmarEngine.WWW"); }

WWW::WWW(const String& url) { initWWW(this, url, {}, {}); }
WWW::WWW(const String& url, const Ref<WWWForm>& form) : WWW(url, form->data(), form->headers()) {}
WWW::WWW(const String& url, const Bytes& postData, const Headers& headers) {
    initWWW(this, url, postData, FlattenedHeadersFrom(headers));
}
WWW::~WWW() {
    if (m_Ptr) destroyWWW(this, false);
}
void WWW::Dispose() { destroyWWW(this, true); }

bool WWW::isDone() const { return getIsDone(this); }
float WWW::progress() const { return getProgress(this); }
String WWW::error() const { return getError(this); }
Waitable::Answer WWW::WhenDone(std::function<void()> resume) { return whenDone(this, std::move(resume)); }
void WWW::WaitUntilDone() const { waitUntilDone(this); }

WWW::Headers WWW::responseHeaders() const {
    if (!isDone())
        throw UlmarException("The download is not done yet: wait for it before reading its headers or text.");
    return ParseHTTPHeaderString(getResponseHeadersString(this));
}

String WWW::text() const {
    const Encoding encoding = GetTextEncoder(responseHeaders());
    return encoding.GetString(bytes());
}

Bytes WWW::bytes() const { return getBytes(this); }
Ref<Texture2D> WWW::texture() const { return getTexture(this, false); }
Ref<AssetBundle> WWW::assetBundle() const { return getAssetBundle(this); }
Ref<AudioClip> WWW::audioClip() const { return GetAudioClip(true); }
Ref<AudioClip> WWW::GetAudioClip(bool threeD, bool stream, AudioType audioType) const {
    return getAudioClip(this, threeD, stream, false, audioType);
}

String WWW::EscapeURL(const String& s, const Encoding& e) {
    return String::IsNullOrEmpty(s) ? s : WWWTranscoder::URLEncode(s, e);
}

String WWW::UnEscapeURL(const String& s, const Encoding& e) {
    return s.View().find_first_of(u"%+") == std::u16string_view::npos ? s : WWWTranscoder::URLDecode(s, e);
}

WWW::Headers WWW::ParseHTTPHeaderString(const String& input) {
    if (input == nullptr) throw ArgumentException("There is no text to take headers from.");
    Headers headers;
    const Array<String> lines = input.Split(u"\r\n");
    for (int i = 0; i < lines.Count(); ++i) {
        const std::u16string_view line = lines[i].View();
        const size_t separator = line.find(u": ");
        if (i == 0 && line.starts_with(u"HTTP/"))
            headers.Set("STATUS", lines[i]);
        else if (separator != line.npos)
            headers.Set(String(line.substr(0, separator)).ToUpper(), String(line.substr(separator + 2)));
    }
    return headers;
}

Encoding WWW::GetTextEncoder(const Headers& responseHeaders) {
    const String* contentType = responseHeaders.Find("CONTENT-TYPE");
    const String charset = contentType ? FindCharset(*contentType) : nullptr;
    if (charset == nullptr) return Encoding::UTF8;
    try {
        return Encoding::GetEncoding(charset);
    } catch (const ArgumentException&) {
        Debug::Log("The download names the character set '" + charset + "', which is unknown: it is read as UTF-8.");
        return Encoding::UTF8;
    }
}

} // namespace UlmarEngine
