#pragma once
#include "ScriptApi/Web/WWWForm.h"
#include "ScriptCore/Waitable.h"

namespace UlmarEngine {
class AssetBundle;
class AudioClip;
class Texture2D;

enum class AudioType {
    UNKNOWN = 0,
    AIFF = 2,
    IT = 10,
    MOD = 12,
    MPEG = 13,
    OGGVORBIS = 14,
    S3M = 17,
    WAV = 20,
    XM = 21
};

/// Downloads or posts, by HTTP, HTTPS or from a file URL. It starts when it is made, and reaches the server even if the
/// script doesn't keep it:
///     Ref<WWW> request = New<WWW>("https://example.org/news.txt");
///     co_yield request;
///     label = request->error() == nullptr ? request->text() : "No news";
class WWW : public Waitable {
public:
    using Headers = Dictionary<String, String>;
    static void Describe(Description<WWW>& type);

    explicit WWW(const String& url);
    WWW(const String& url, const Ref<WWWForm>& form);
    /// Sends a GET request if there are no bytes.
    WWW(const String& url, const Bytes& postData, const Headers& headers = {});
    WWW(const WWW&) = delete;
    ~WWW() override;
    /// Cancels the transfer. A coroutine that waits for it never resumes, and reading a result throws.
    void Dispose();

    bool isDone() const;
    float progress() const; ///< from 0 to 1; 0 while the length is unknown
    String error() const;   ///< null on success, else a text such as "404: not found"
    Answer WhenDone(std::function<void()> resume) override;
    void WaitUntilDone() const; ///< blocks the game; meant for loaders that must answer at once

    // These two throw until the request is done.
    Headers responseHeaders() const; ///< the names are in upper case
    String text() const;             ///< UTF-8, unless the response names another character set

    Bytes bytes() const; ///< empty until the request is done
    /// A new texture for each call, from a PNG or JPEG file. Any other data gives a question mark. It repeats beyond
    /// its edges: clamp one that is shown alone, or each edge has a trace of the opposite one. Clear pixels keep their
    /// colour: where an art program has saved them as black, the picture gets a dark rim.
    Ref<Texture2D> texture() const;
    Ref<AssetBundle> assetBundle() const;
    Ref<AudioClip> audioClip() const;
    /// A clip that streams can play while it downloads. An unknown type is taken from the URL's extension.
    Ref<AudioClip> GetAudioClip(bool threeD, bool stream = false, AudioType audioType = AudioType::UNKNOWN) const;

    static String EscapeURL(const String& s, const Encoding& e = Encoding::UTF8);
    static String UnEscapeURL(const String& s, const Encoding& e = Encoding::UTF8);
    static const Encoding& DefaultEncoding() { return Encoding::ASCII; }
    static Headers ParseHTTPHeaderString(const String& input);
    static Encoding GetTextEncoder(const Headers& responseHeaders);

    void* m_Ptr = nullptr; ///< the engine object behind this one
};

} // namespace UlmarEngine
