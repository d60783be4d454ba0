#include "Platform/Web/URL.h"
#include <curl/curl.h>
#include <memory>

namespace Web {
static std::string GetPart(CURLU* url, CURLUPart part, unsigned flags = CURLU_URLDECODE) {
    char* text = nullptr;
    const std::string result = curl_url_get(url, part, &text, flags) == CURLUE_OK ? text : "";
    curl_free(text);
    return result;
}

URL URL::Parse(const std::string& text) {
    URL url;
    url.text = text;
    const std::unique_ptr<CURLU, void (*)(CURLU*)> parts(curl_url(), curl_url_cleanup);
    if (text.find('\0') != text.npos) return url;
    if (curl_url_set(parts.get(), CURLUPART_URL, text.c_str(), CURLU_NON_SUPPORT_SCHEME | CURLU_ALLOW_SPACE))
        return url;

    url.scheme = GetPart(parts.get(), CURLUPART_SCHEME, 0);
    url.host = GetPart(parts.get(), CURLUPART_HOST);
    url.path = GetPart(parts.get(), CURLUPART_PATH);
    url.user = GetPart(parts.get(), CURLUPART_USER);
    url.password = GetPart(parts.get(), CURLUPART_PASSWORD);
    if (url.user.empty() && url.password.empty()) return url;

    curl_url_set(parts.get(), CURLUPART_USER, nullptr, 0);
    curl_url_set(parts.get(), CURLUPART_PASSWORD, nullptr, 0);
    url.text = GetPart(parts.get(), CURLUPART_URL, 0);
    return url;
}
} // namespace Web
