#pragma once
#include "SaveKit/KS9.h"
#include "SaveKit/Records/NamedLoads.h"
#include <functional>

namespace UlmarEngine {
class WWW;
class WWWForm;
} // namespace UlmarEngine

namespace UlmarEngine::SaveKit {

/// Keeps saves on a server, by form posts to the script that the identifier names.
///     Ref<KS9Web> web = New<KS9Web>("https://example.org/saves?tag=gold");
///     co_yield StartCoroutine(web->Download());
///     if (!web->isError) gold = web->Load<int>("gold");
/// Each post has the fields `webfilename`, `tag`, `username`, `password` (see hashType) and `mode`, which decides the
/// answer:
///     upload        with the file `data`: anything
///     download      with `type`, "tag" or "file": the stored bytes
///     delete        with `type`: anything
///     getfilenames  one name a line
/// A failure is answered by two characters: 01 no storage, 02 wrong user or password, 03 no data, 04 unknown mode, 05
/// no such file or tag.
class KS9Web : public ScriptObject, public NamedLoads<KS9Web> {
public:
    enum class HashType { MD5, None };
    static void Describe(Description<KS9Web>& type) { type.Class<ScriptObject>("KS9Web"); }
    explicit KS9Web(const String& identifier, const KS9Settings& settings = {});
    ~KS9Web() override;

    HashType hashType = HashType::MD5; ///< how the web password is sent. Neither way is safe without HTTPS
    bool isDone = false;               ///< stays true once a request has ended
    bool isError = false;              ///< whether the last request that ended has failed
    String error = "", errorCode = "";

    // Requests, for StartCoroutine; one at a time. Without a tag they concern the whole web file.
    template <class C> Coroutine Upload(C param) {
        return UploadWritten([param](KS9Writer& writer) { writer.Write(param, writer.settings.tag()); });
    }
    Coroutine Upload(const char* text) { return Upload(String(text)); }
    Coroutine UploadRaw(KS9::RawData data);
    Coroutine UploadImage(Ref<Texture2D> tex);
    Coroutine Download();
    Coroutine DownloadFilenames();
    Coroutine Delete();

    // The answer to the last request
    Bytes data() const;
    String text() const;
    template <class C> C Load(const String& tag) const { return CreateReader().Read<C>(tag); }
    template <class C> void LoadInto(const String& tag, const C& c) const { CreateReader().ReadInto(tag, c); }
    Bytes LoadRaw(const String& tag = "") const; ///< the whole answer; the tag is ignored
    Ref<Texture2D> LoadImage() const { return KS9::LoadImage(LoadRaw()); }
    Array<String> GetFilenames() const { return text().Split(u"\n", INT32_MAX, true); }
    /// Replaces all that the identifier stores with the answer. Throws InvalidOperationException when the last request
    /// is running or has failed, or when the answer has no records, but the stored save does.
    void SaveToFile(const String& identifier, const KS9Settings& settings = {}) const;

    static String StringToMD5(const String& text); ///< in lower-case hexadecimal

private:
    using AddFields = std::function<void(KS9Web& web, WWWForm& form)>;
    static Coroutine Post(Ref<KS9Web> self, const char* mode, AddFields addFields);
    Coroutine UploadWritten(std::function<void(KS9Writer&)> write);
    Ref<WWWForm> CreateForm(const char* mode) const;
    void SetResult(const WWW& request);
    void CheckWWWUsage() const;
    bool HasDownloadedRecords() const;
    KS9Reader CreateReader() const { return {LoadRaw(), settings}; }

    const KS9Settings settings;
    Ref<WWW> www; // the last request that was started
};

} // namespace UlmarEngine::SaveKit
