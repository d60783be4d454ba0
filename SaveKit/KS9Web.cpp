#include "SaveKit/KS9Web.h"
#include "SaveKit/Security/PelvaneSecurity.h"
#include "ScriptApi/Web/WWW.h"
#include <algorithm>

// The names, words and codes in this file are what servers expect and answer: they don't change.

namespace UlmarEngine::SaveKit {
namespace {
struct Failure {
    String code, message;
};

constexpr const char* kNoAnswer = "00";

std::optional<Failure> GetError(const WWW& request) {
    constexpr std::pair<const char*, const char*> kServerErrors[] = {
        {"01", "The server can't reach its storage."},
        {"02", "The server refused the user name or password."},
        {"03", "The server got no data to store."},
        {"04", "The server doesn't know that request."},
        {"05", "The server has no such file or tag."}};
    if (request.error() != nullptr) return Failure{kNoAnswer, "The request failed: " + request.error()};
    const Bytes reply = request.bytes();
    for (const auto& [code, message] : kServerErrors)
        if (std::ranges::equal(reply, std::string_view(code))) return Failure{code, message};
    return std::nullopt;
}
} // namespace

KS9Web::KS9Web(const String& identifier, const KS9Settings& settings) : settings(settings.Clone(identifier)) {}
KS9Web::~KS9Web() = default;

String KS9Web::StringToMD5(const String& text) { return PelvaneSecurity::MD5Encryptor::GetMD5(text).ToLower(); }

// ---- requests

void KS9Web::CheckWWWUsage() const {
    if (www && !www->isDone())
        Debug::LogError("Save kit: this KS9Web's last request is still running. Wait for it first.");
}

Ref<WWWForm> KS9Web::CreateForm(const char* mode) const {
    const Ref<WWWForm> form = New<WWWForm>();
    form->AddField("webfilename", settings.webFilename);
    form->AddField("tag", settings.tag());
    form->AddField("username", settings.webUsername);
    form->AddField("password", hashType == HashType::MD5 ? StringToMD5(settings.webPassword) : settings.webPassword);
    form->AddField("mode", mode);
    return form;
}

Coroutine KS9Web::Post(Ref<KS9Web> self, const char* mode, AddFields addFields) {
    self->CheckWWWUsage();
    const Ref<WWWForm> form = self->CreateForm(mode);
    try {
        if (addFields) addFields(*self, *form);
    } catch (const Exception& exception) { // the caller goes on all the same, and asks isError
        self->isDone = self->isError = true;
        self->errorCode = kNoAnswer;
        self->error = exception.what();
        throw;
    }
    // The file path is the URL without the identifier's parameters.
    const Ref<WWW> request = self->www = New<WWW>(self->settings.filenameData.filePath, form);
    co_yield request;
    self->SetResult(*request);
}

void KS9Web::SetResult(const WWW& request) {
    const std::optional<Failure> failure = GetError(request);
    isError = failure.has_value();
    error = failure ? failure->message : "";
    errorCode = failure ? failure->code : "";
    isDone = true;
}

Coroutine KS9Web::UploadWritten(std::function<void(KS9Writer&)> write) {
    return Post(this, "upload", [write](KS9Web& web, WWWForm& form) {
        KS9Writer writer(web.settings);
        write(writer);
        form.AddBinaryData("data", writer.stream->ReadAllBytes());
    });
}

Coroutine KS9Web::UploadRaw(KS9::RawData data) {
    return UploadWritten([data](KS9Writer& writer) { writer.WriteRaw(data); });
}

Coroutine KS9Web::UploadImage(Ref<Texture2D> tex) {
    return UploadWritten([tex](KS9Writer& writer) { writer.WriteRaw(EncodeImage(*tex)); });
}

Coroutine KS9Web::Download() {
    return Post(this, "download", [](KS9Web& web, WWWForm& form) {
        form.AddField("type", web.settings.filenameData.HasTag() ? "tag" : "file");
    });
}

Coroutine KS9Web::DownloadFilenames() { return Post(this, "getfilenames", nullptr); }

Coroutine KS9Web::Delete() {
    return Post(this, "delete", [](KS9Web& web, WWWForm& form) {
        const KS9FilenameData& name = web.settings.filenameData;
        if (name.hasLostParameters)
            throw ArgumentException("Nothing is deleted: the identifier may have meant only a tag.");
        form.AddField("type", name.HasTag() ? "tag" : "file");
    });
}

// ---- results

Bytes KS9Web::data() const { return www->bytes(); }
String KS9Web::text() const { return www->text(); }

Bytes KS9Web::LoadRaw(const String&) const {
    CheckWWWUsage();
    Bytes bytes = data();
    if (bytes.empty()) Debug::LogError("Save kit: this KS9Web has downloaded nothing.");
    return bytes;
}

static bool BeginsWithARecord(const KS9Settings& stored) {
    try {
        return KS9Reader(stored).Next();
    } catch (const Exception&) { return false; }
}

bool KS9Web::HasDownloadedRecords() const {
    try {
        KS9Reader reader(data(), settings);
        while (reader.Next()) {}
        const int64_t end = reader.currentTag.nextTagPosition;
        return end > 0 && end <= reader.Length();
    } catch (const Exception&) { return false; }
}

void KS9Web::SaveToFile(const String& identifier, const KS9Settings& local) const {
    if (!www || !www->isDone() || GetError(*www))
        throw InvalidOperationException("There is no download to save: the request has not ended well.");
    KS9Settings replacing = local.Clone(identifier);
    replacing.fileMode = KS9FileMode::Create;
    // The login page of a site or a proxy arrives like any answer, without an error.
    if (!HasDownloadedRecords() && BeginsWithARecord(replacing))
        throw InvalidOperationException("The download is no save, and doesn't replace the one that is there.");
    KS9::SaveRaw(data(), identifier, replacing);
}

} // namespace UlmarEngine::SaveKit
