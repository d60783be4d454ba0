#include "Platform/Web/HTTPConnection.h"
#include "Platform/Web/Unpacker.h"
#include <curl/curl.h>
#include <map>
#include <optional>
#include <utility>

namespace Web {
namespace {
constexpr long kIdleTimeout = 60; // seconds without a byte
constexpr long kMostRedirects = 16;
constexpr long kReceiveBufferSize = 8 * 1024;    // libcurl reads up to a hundred of them in one step
constexpr size_t kMostUnpackedBytes = 512 << 20; // a limit for "zip bombs"
constexpr int kUnauthorized = 401;

// Later requests to a host wait their turn. All at once, hundreds of them would use up the program's file descriptors.
constexpr int kMostTransfersPerHost = 24;
constexpr int kMostWhenGivingWay = 16;        // the rest is for requests whose answers are awaited
std::map<std::string, int> s_TransfersByHost; // only those that are running

/// The cookies of all requests, until the program ends: a server that one request has logged in to knows the next.
CURLSH* GetCookieJar() {
    static CURLSH* const s_Jar = [] {
        CURLSH* jar = curl_share_init();
        curl_share_setopt(jar, CURLSHOPT_SHARE, CURL_LOCK_DATA_COOKIE);
        return jar;
    }();
    return s_Jar;
}

/// One transfer of libcurl. It has a multi handle of its own, so that no other transfer's callbacks run inside its
/// steps. An answered challenge starts it again; libcurl sends the password to no other host that a redirect leads to.
class HTTPConnection final : public URLConnection {
public:
    HTTPConnection(URLRequest request, URLConnectionDelegate& delegate)
        : URLConnection(delegate),
          m_Request(std::move(request)),
          m_Host(URL::Parse(m_Request.url).host) {}
    ~HTTPConnection() override { Close(); }

private:
    /// Returns false while the host is busy with earlier requests.
    bool Begin() {
        int& transfers = s_TransfersByHost[m_Host];
        if (transfers >= (GivesWay() ? kMostWhenGivingWay : kMostTransfersPerHost)) return false;
        ++transfers;
        m_Easy = curl_easy_init();
        m_Multi = curl_multi_init();
        SetPolicy();
        SetRequest();
        SetCallbacks();
        curl_multi_add_handle(m_Multi, m_Easy);
        return true;
    }

    template <class T> void Set(CURLoption option, T value) { curl_easy_setopt(m_Easy, option, value); }

    /// Escapes blanks, which libcurl refuses, and characters beyond ASCII, which some servers refuse.
    void SetURL(std::string_view text) {
        constexpr char kDigits[] = "0123456789ABCDEF";
        std::string url;
        for (const char c : text) {
            const auto byte = uint8_t(c);
            if (c == ' ' || byte >= 0x80)
                url += {'%', kDigits[byte / 16], kDigits[byte % 16]};
            else
                url += c;
        }
        Set(CURLOPT_URL, url.c_str());
    }

    void SetRequest() {
        SetURL(m_Request.url);
        bool hasOwnCookies = false;
        for (const auto& [name, value] : m_Request.headers) {
            hasOwnCookies |= curl_strequal(name.c_str(), "Cookie") != 0;
            if (curl_strequal(name.c_str(), "Content-Length")) continue; // set by libcurl: a redirect may drop the body
            m_Headers = curl_slist_append(m_Headers, (value.empty() ? name + ";" : name + ": " + value).c_str());
        }
        m_Headers = curl_slist_append(m_Headers, "Expect:"); // sends a large body without waiting for "100 Continue"
        Set(CURLOPT_HTTPHEADER, m_Headers);
        if (!hasOwnCookies) Set(CURLOPT_SHARE, GetCookieJar()); // else the server would get two lines of cookies
        if (!m_Request.body.empty()) {
            Set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(m_Request.body.size()));
            Set(CURLOPT_POSTFIELDS, m_Request.body.data());
            // A permanent redirect, most often to HTTPS, gets the POST again: a GET would look like success. Other
            // redirects lead to a page that shows the outcome of the POST.
            Set(CURLOPT_POSTREDIR, CURL_REDIR_POST_301);
            if (URL::Parse(m_Request.url).scheme == "https") Set(CURLOPT_REDIR_PROTOCOLS_STR, "https");
        }
        if (m_Request.method != (m_Request.body.empty() ? "GET" : "POST"))
            Set(CURLOPT_CUSTOMREQUEST, m_Request.method.c_str());
    }

    void SetPolicy() {
        Set(CURLOPT_PROTOCOLS_STR, "http,https");
        Set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        // HTTP/2 has no advantage for a single transfer, and its uploads can hang if the server answers before it has
        // read them.
        Set(CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1);
        Set(CURLOPT_USERAGENT, "Ulmar"); // unless the request has its own: many sites refuse nameless clients
        Set(CURLOPT_FOLLOWLOCATION, 1L);
        Set(CURLOPT_MAXREDIRS, kMostRedirects);
        Set(CURLOPT_COOKIEFILE, ""); // keeps cookies: some servers redirect until they get theirs
        Set(CURLOPT_ACCEPT_ENCODING, "gzip");
        Set(CURLOPT_HTTP_CONTENT_DECODING, 0L); // libcurl would unpack everything in one step
        Set(CURLOPT_CONNECTTIMEOUT, kIdleTimeout);
        Set(CURLOPT_LOW_SPEED_LIMIT, 1L);
        Set(CURLOPT_LOW_SPEED_TIME, kIdleTimeout);
        Set(CURLOPT_BUFFERSIZE, kReceiveBufferSize);
        Set(CURLOPT_SUPPRESS_CONNECT_HEADERS, 1L);
        Set(CURLOPT_NOSIGNAL, 1L);
        Set(CURLOPT_QUICK_EXIT, 1L); // closing doesn't wait for a name lookup

        // Parsing the whole bundle of trusted certificates would cost each connection some 50 ms, all in one frame.
        // From the folder of the same certificates, only the issuer's is read.
        if (curl_version_info(CURLVERSION_NOW)->capath) Set(CURLOPT_CAINFO, static_cast<const char*>(nullptr));
    }

    void SetCallbacks() {
        Set(CURLOPT_HEADERDATA, this);
        Set(
            CURLOPT_HEADERFUNCTION, +[](char* line, size_t, size_t length, void* self) {
                return static_cast<HTTPConnection*>(self)->TakeHeaderLine({line, length}) ? length : 0;
            });
        Set(CURLOPT_WRITEDATA, this);
        Set(
            CURLOPT_WRITEFUNCTION, +[](char* data, size_t, size_t length, void* self) -> size_t {
                auto& connection = *static_cast<HTTPConnection*>(self);
                connection.m_IsPaused = !HasTimeLeft(); // the delegate may be slower than the network
                if (connection.m_IsPaused) return CURL_WRITEFUNC_PAUSE;
                return connection.TakeData({reinterpret_cast<uint8_t*>(data), length}) ? length : 0;
            });
    }

    void Close() {
        if (!m_Easy) return;
        curl_multi_remove_handle(m_Multi, m_Easy);
        curl_easy_cleanup(std::exchange(m_Easy, nullptr));
        curl_multi_cleanup(m_Multi);
        curl_slist_free_all(m_Headers);
        m_Request = {};
        if (--s_TransfersByHost[m_Host] == 0) s_TransfersByHost.erase(m_Host);
    }

    bool Advance() override {
        m_HasMoved = false;
        if (!IsOver() && (m_Easy || Begin())) Step();
        if (IsOver()) Close();
        return m_HasMoved;
    }

    void Step() {
        if (!m_HasMoreToUnpack && !m_Result) Transfer();
        if (!IsOver() && m_Unpacker) Unpack();
        if (!IsOver() && !m_HasMoreToUnpack && m_Result) End(*std::exchange(m_Result, std::nullopt));
    }

    void Transfer() {
        if (std::exchange(m_IsPaused, false)) {
            const CURLcode result = curl_easy_pause(m_Easy, CURLPAUSE_CONT); // passes on what had to wait
            if (result != CURLE_OK) {
                m_Result = result;
                return;
            }
        }
        int running = 0, queued = 0;
        if (const CURLMcode error = curl_multi_perform(m_Multi, &running)) return Fail(curl_multi_strerror(error));
        ReportSentBody();
        const CURLMsg* end = curl_multi_info_read(m_Multi, &queued);
        if (end) m_Result = end->data.result;
    }

    void Unpack() {
        do {
            const std::span<const uint8_t> piece = m_Unpacker->Unpack();
            m_HasMoreToUnpack = !piece.empty();
            if (m_Unpacker->HasFailed()) return Fail("The answer is packed in a way that can't be unpacked.");
            if (piece.empty()) return;
            m_UnpackedBytes += piece.size();
            if (m_UnpackedBytes > kMostUnpackedBytes) return Fail("The answer is too large when it is unpacked.");
            m_HasMoved = true;
            m_Delegate.DidReceiveData(piece);
        } while (!IsOver() && HasTimeLeft());
    }

    void ReportSentBody() {
        if (m_HasResponded || IsOver()) return;
        curl_off_t sent = 0;
        curl_easy_getinfo(m_Easy, CURLINFO_SIZE_UPLOAD_T, &sent);
        if (sent <= m_SentBytes) return;
        m_SentBytes = sent;
        m_HasMoved = true;
        m_Delegate.DidSendBodyData(uint64_t(sent), m_Request.body.size());
    }

    // libcurl passes on the headers of all responses, but only the body of the last one. So headers are known to be the
    // last if the status is a success, if data follows, or if the transfer ends.
    bool TakeHeaderLine(std::string_view line) {
        constexpr size_t kMostHeaderBytes = 1 << 20;
        m_HeaderBytes += line.size();
        if (m_HeaderBytes > kMostHeaderBytes) return false;
        if (m_HasResponded) return !IsOver(); // trailing headers are ignored

        line = line.substr(0, line.find_last_not_of(" \t\r\n") + 1);
        if (line.starts_with("HTTP/")) {
            m_Response = {};
        } else if (line.empty()) {
            EndHead();
        } else if (const size_t colon = line.find(':'); colon != line.npos) {
            const size_t value = std::min(line.find_first_not_of(" \t", colon + 1), line.size());
            m_Response.headers.emplace_back(line.substr(0, colon), line.substr(value));
        }
        return !IsOver();
    }

    void EndHead() {
        long status = 0;
        curl_off_t length = -1;
        curl_easy_getinfo(m_Easy, CURLINFO_RESPONSE_CODE, &status);
        curl_easy_getinfo(m_Easy, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
        m_Response.isHTTP = true;
        m_Response.status = int(status);
        m_Response.expectedLength = IsPacked() ? -1 : length;
        if (status / 100 == 2) Respond();
    }

    std::string_view FindHeader(const char* wanted) const {
        for (const auto& [name, value] : m_Response.headers)
            if (curl_strequal(name.c_str(), wanted)) return value;
        return {};
    }
    bool IsPacked() const {
        const std::string_view encoding = FindHeader("Content-Encoding");
        return !encoding.empty() && encoding != "identity";
    }
    bool AsksForPassword() const {
        return m_Response.status == kUnauthorized && !FindHeader("WWW-Authenticate").empty();
    }

    void Respond() {
        if (m_HasResponded) return;
        ReportSentBody();
        m_HasResponded = true;
        if (IsPacked()) m_Unpacker.emplace();
        if (!IsOver()) m_Delegate.DidReceiveResponse(m_Response);
    }

    bool TakeData(std::span<const uint8_t> data) {
        if (AsksForPassword()) return false;
        Respond();
        m_HasMoved = true;
        if (m_Unpacker)
            m_Unpacker->Add(data);
        else if (!IsOver() && !data.empty())
            m_Delegate.DidReceiveData(data);
        return !IsOver();
    }

    void End(CURLcode result) {
        if (AsksForPassword()) return AskForPassword();
        if (result == CURLE_PEER_FAILED_VERIFICATION && !m_TrustsAnyServer) return AskForTrust();
        if (result != CURLE_OK) return Fail(curl_easy_strerror(result));
        Respond();
        if (IsOver()) return;
        if (m_Unpacker && !m_Unpacker->IsWhole()) return Fail(curl_easy_strerror(CURLE_PARTIAL_FILE));
        Finish();
    }

    std::string GetText(CURLINFO what) const {
        const char* text = nullptr;
        curl_easy_getinfo(m_Easy, what, &text);
        return text ? text : "";
    }
    URL GetLastURL() const { return URL::Parse(GetText(CURLINFO_EFFECTIVE_URL)); } // where redirects have led

    ChallengeAnswer Challenge(AuthenticationChallenge::Method method) {
        return m_Delegate.AnswerChallenge({method, GetLastURL().host});
    }

    void AskForPassword() {
        const URL asker = GetLastURL();
        const bool isDowngrade = URL::Parse(m_Request.url).scheme == "https" && asker.scheme != "https";
        const ChallengeAnswer answer = isDowngrade ? ChallengeAnswer() : Challenge(AuthenticationChallenge::kPassword);
        if (answer.action != ChallengeAnswer::kUseCredential)
            return Fail("The server's authentication was not passed.");

        Set(CURLOPT_HTTPAUTH, CURLAUTH_BASIC | CURLAUTH_DIGEST);
        Set(CURLOPT_USERNAME, answer.user.c_str());
        Set(CURLOPT_PASSWORD, answer.password.c_str());
        RepeatLastRequest();
    }

    void AskForTrust() {
        if (Challenge(AuthenticationChallenge::kServerTrust).action != ChallengeAnswer::kUseCredential)
            return Fail("The certificate for this server is invalid.");
        m_TrustsAnyServer = true;
        Set(CURLOPT_SSL_VERIFYPEER, 0L);
        Set(CURLOPT_SSL_VERIFYHOST, 0L);
        RepeatLastRequest();
    }

    /// Repeats only the request that was challenged: a POST before a redirect has had its effect.
    void RepeatLastRequest() {
        if (GetText(CURLINFO_EFFECTIVE_METHOD) == "GET") Set(CURLOPT_HTTPGET, 1L);
        SetURL(GetLastURL().text);
        m_Response = {};
        curl_multi_remove_handle(m_Multi, m_Easy);
        curl_multi_add_handle(m_Multi, m_Easy);
    }

    URLRequest m_Request;
    const std::string m_Host;
    CURL* m_Easy = nullptr; // null before and after the transfer
    CURLM* m_Multi = nullptr;
    curl_slist* m_Headers = nullptr;

    URLResponse m_Response;
    size_t m_HeaderBytes = 0;
    curl_off_t m_SentBytes = 0;
    bool m_HasResponded = false, m_HasMoved = false, m_TrustsAnyServer = false;
    bool m_IsPaused = false; // until the next poll

    std::optional<Unpacker> m_Unpacker;
    size_t m_UnpackedBytes = 0;
    bool m_HasMoreToUnpack = false;   // reading pauses while this is true
    std::optional<CURLcode> m_Result; // of the transfer, which may end before all is unpacked
};
} // namespace

std::unique_ptr<URLConnection> OpenHTTPConnection(URLRequest request, URLConnectionDelegate& delegate) {
    return std::make_unique<HTTPConnection>(std::move(request), delegate);
}
} // namespace Web
