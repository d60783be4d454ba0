#include "Platform/Web/URLConnection.h"
#include "Platform/App/MainLoop.h"
#include "Platform/Web/FileConnection.h"
#include "Platform/Web/HTTPConnection.h"
#include <algorithm>
#include <chrono>
#include <optional>

namespace Web {
namespace {
using Clock = std::chrono::steady_clock;

std::vector<URLConnection*> s_Connections;
size_t s_Next = 0;                        // whose turn it is, since a frame may have no time for all
std::optional<App::DisplayLink> s_Ticker; // polls while there are connections
Clock::time_point s_Deadline;             // of the current poll

/// For a request that can't be made: fails in the first poll.
class ImpossibleConnection final : public URLConnection {
public:
    ImpossibleConnection(std::string reason, URLConnectionDelegate& delegate)
        : URLConnection(delegate),
          m_Reason(std::move(reason)) {}

private:
    bool Advance() override {
        if (!IsOver()) Fail(m_Reason);
        return false;
    }
    const std::string m_Reason;
};

/// Rejects line breaks, with which a header could inject other headers or a body.
bool IsWellFormed(const Headers::value_type& header) {
    constexpr std::string_view kLineEnds("\r\n\0", 3);
    const auto& [name, value] = header;
    return !name.empty() && name.find(':') == name.npos && (name + value).find_first_of(kLineEnds) == name.npos;
}
} // namespace

std::unique_ptr<URLConnection> URLConnection::Open(URLRequest request, URLConnectionDelegate& delegate) {
    const URL url = URL::Parse(request.url);
    if (url.scheme == "file") return OpenFileConnection(url.path, delegate);
    if (url.scheme != "http" && url.scheme != "https")
        return std::make_unique<ImpossibleConnection>(url.scheme.empty() ? "bad URL" : "unsupported URL", delegate);
    if (const auto bad = std::ranges::find_if_not(request.headers, IsWellFormed); bad != request.headers.end())
        return std::make_unique<ImpossibleConnection>(
            "The header '" + bad->first + "' has a line break, or no proper name.", delegate);
    return OpenHTTPConnection(std::move(request), delegate);
}

URLConnection::URLConnection(URLConnectionDelegate& delegate) : m_Delegate(delegate) {
    s_Connections.push_back(this);
    if (!s_Ticker) s_Ticker.emplace(PollConnections);
}

URLConnection::~URLConnection() {
    std::erase(s_Connections, this);
    if (s_Connections.empty()) s_Ticker.reset();
}

void URLConnection::Finish() {
    m_IsOver = true;
    m_Delegate.DidFinishLoading();
}

void URLConnection::Fail(const std::string& description) {
    if (m_IsOver) return; // the delegate has cancelled instead of answering a challenge
    m_IsOver = true;
    m_Delegate.DidFail(description);
}

bool URLConnection::HasTimeLeft() { return Clock::now() < s_Deadline; }

void PollConnections() {
    constexpr std::chrono::milliseconds kBudget(3); // per frame, even if more data has arrived
    s_Deadline = Clock::now() + kBudget;
    size_t idleInARow = 0;
    do {
        if (idleInARow >= s_Connections.size()) return;
        if (s_Next >= s_Connections.size()) s_Next = 0;
        idleInARow = s_Connections[s_Next++]->Advance() ? 0 : idleInARow + 1;
    } while (URLConnection::HasTimeLeft());
}

const char* GetStatusText(int status) {
    static constexpr std::pair<int, const char*> kTexts[] = {
        {304, "not modified"},      {400, "bad request"},       {401, "unauthorized"},
        {403, "forbidden"},         {404, "not found"},         {405, "method not allowed"},
        {408, "request timed out"}, {409, "conflict"},          {410, "no longer exists"},
        {413, "request too large"}, {429, "too many requests"}, {500, "internal server error"},
        {501, "unimplemented"},     {502, "bad gateway"},       {503, "service unavailable"},
        {504, "gateway timed out"},
    };
    for (const auto& [number, text] : kTexts)
        if (number == status) return text;
    return status >= 500   ? "server error"
           : status >= 400 ? "client error"
           : status >= 300 ? "redirected"
                           : "informational";
}
} // namespace Web
