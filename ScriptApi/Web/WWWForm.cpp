#include "ScriptApi/Web/WWWForm.h"
#include "ScriptApi/Math/Random.h"
#include "ScriptApi/Web/WWWTranscoder.h"

namespace UlmarEngine {
namespace {
void Write(Bytes& to, std::string_view text) { to.insert(to.end(), text.begin(), text.end()); }
void Write(Bytes& to, const Bytes& bytes) { to.insert(to.end(), bytes.begin(), bytes.end()); }

bool IsPNG(const Bytes& contents) {
    constexpr uint8_t kSignature[] = {137, 80, 78, 71, 13, 10, 26, 10};
    return contents.size() > sizeof kSignature && std::equal(kSignature, std::end(kSignature), contents.begin());
}

/// A name for a quoted parameter of a header: unchanged, or as an encoded word (RFC 2047) if it could be misread.
std::string GetParameterText(const String& text) {
    const std::string utf8 = text.Utf8();
    const bool isPlain = WWWTranscoder::SevenBitClean(text, Encoding::UTF8) && utf8.find("=?") == utf8.npos &&
                         utf8.find_first_of("\"\\") == utf8.npos;
    if (isPlain) return utf8;
    return std::string("=?") + Encoding::UTF8.WebName() + "?Q?" + WWWTranscoder::QPEncode(text, Encoding::UTF8).Utf8() +
           "?=";
}
} // namespace

void WWWForm::Describe(Description<WWWForm>& type) { type.Class<ScriptObject>("UlmarEngine.WWWForm"); }

WWWForm::WWWForm() {
    constexpr size_t kBoundaryLength = 40;
    constexpr std::string_view kCharacters = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
    while (boundary.size() < kBoundaryLength) boundary += kCharacters[size_t(Random::Range(0, kCharacters.size()))];
}

void WWWForm::AddField(const String& fieldName, const String& value, const Encoding& e) {
    m_Fields.Add({fieldName, nullptr, String("text/plain; charset=\"") + e.WebName() + "\"", e.GetBytes(value)});
}

void WWWForm::AddBinaryData(const String& fieldName, Bytes contents, String fileName, String mimeType) {
    if (mimeType.View().find_first_of(u"\r\n") != std::u16string_view::npos)
        throw ArgumentException("The media type of the field '" + fieldName + "' has a line break.");
    const bool isPNG = IsPNG(contents);
    if (fileName == nullptr) fileName = fieldName + (isPNG ? ".png" : ".dat");
    if (mimeType == nullptr) mimeType = isPNG ? "image/png" : "application/octet-stream";
    containsFiles = true;
    m_Fields.Add({fieldName, fileName, mimeType, std::move(contents)});
}

Dictionary<String, String> WWWForm::headers() const {
    Dictionary<String, String> headers;
    headers.Set("Content-Type", containsFiles ? "multipart/form-data; boundary=\"" + boundary + "\""
                                              : "application/x-www-form-urlencoded");
    return headers;
}

Bytes WWWForm::data() const { return containsFiles ? GetMultipartData() : GetURLEncodedData(); }

Bytes WWWForm::GetURLEncodedData() const {
    Bytes body;
    for (const Field& field : m_Fields) {
        if (!body.empty()) Write(body, "&");
        Write(body, WWWTranscoder::URLEncode(Encoding::UTF8.GetBytes(field.name)));
        Write(body, "=");
        Write(body, WWWTranscoder::URLEncode(field.data));
    }
    return body;
}

Bytes WWWForm::GetMultipartData() const {
    Bytes body;
    for (const Field& field : m_Fields) {
        Write(body, "\r\n--" + boundary + "\r\n");
        Write(body, "Content-Type: " + field.type.Utf8() + "\r\n");
        Write(body, "Content-Disposition: form-data; name=\"" + GetParameterText(field.name) + "\"");
        if (field.fileName != nullptr) Write(body, "; filename=\"" + GetParameterText(field.fileName) + "\"");
        Write(body, "\r\n\r\n");
        Write(body, field.data);
    }
    Write(body, "\r\n--" + boundary + "--\r\n");
    return body;
}

} // namespace UlmarEngine
