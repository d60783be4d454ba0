/*
 * Carries the engine's web requests over a platform connection. Opening one creates a delegate
 * through gWWWClasses, lets the provider build the request, and starts a connection that the
 * delegate owns. Its events then add the body to one growing buffer and are passed on to the
 * engine. The engine reads that buffer under dataLock, since new data may move it, and destroys
 * the delegate when done.
 */
#include "Classes/Ulmar/WWWConnection.h"
#include "Classes/ShellAssert.h"
#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <strings.h>

using Web::AuthenticationChallenge;
using Web::ChallengeAnswer;

// ---- the delegate

UlmarWWWConnectionDelegate::UlmarWWWConnectionDelegate(const char* url, iPhoneWWW& udata)
    : url(Web::URL::Parse(url)),
      m_UData(udata) {}

UlmarWWWConnectionDelegate::~UlmarWWWConnectionDelegate() { std::free(m_Data); }

ChallengeAnswer UlmarWWWConnectionDelegate::AnswerChallenge(const AuthenticationChallenge& challenge) {
    // A subclass's answer ends the matter here, and does not use up the single password attempt
    // below.
    if (const auto answer = HandleAuthenticationChallenge(challenge)) return *answer;
    if (challenge.method == AuthenticationChallenge::kServerTrust) return {ChallengeAnswer::kDefaultHandling};

    // A second challenge means that the password was refused. Cancelling then avoids sending it
    // again and again.
    const bool isFirst = m_RetryCount++ == 0;
    // A host that a redirect led to gets no password.
    const bool isOwnHost = strcasecmp(challenge.host.c_str(), url.host.c_str()) == 0;
    if (!isFirst || !isOwnHost || url.user.empty() || url.password.empty()) return {ChallengeAnswer::kCancel};
    return {ChallengeAnswer::kUseCredential, url.user, url.password};
}

std::optional<ChallengeAnswer>
UlmarWWWConnectionSelfSignedCertDelegate::HandleAuthenticationChallenge(const AuthenticationChallenge& challenge) {
    if (challenge.method != AuthenticationChallenge::kServerTrust) return std::nullopt;
    return ChallengeAnswer{ChallengeAnswer::kUseCredential};
}

void UlmarWWWConnectionDelegate::DidSendBodyData(uint64_t totalWritten, uint64_t totalExpected) {
    UlmarWWWBodySent(m_UData, uint32_t(totalWritten), uint32_t(totalExpected));
}

void UlmarWWWConnectionDelegate::DidReceiveResponse(const Web::URLResponse& response) {
    constexpr int kOK = 200;
    // A response that is not HTTP has no status or headers, so it is reported as a success of
    // unknown length.
    if (!response.isHTTP) return UlmarWWWResponseReceived(m_UData, kOK, 0, nullptr);

    std::string headers;
    for (const auto& [name, value] : response.headers) headers += name + ": " + value + "\n";
    // A negative length means unknown and becomes 0, for which Append picks its own first
    // capacity.
    m_EstimatedLength = uint64_t(std::max<int64_t>(response.expectedLength, 0));
    // Compares the hundreds: 204 / 100 is 2 and passes, 404 / 100 is 4 and is refused. The engine
    // still gets the status and headers of a refused response.
    if (response.status / 100 != kOK / 100) {
        UlmarWWWStatusRefused(m_UData, response.status, Web::GetStatusText(response.status));
        connection->Cancel();
    }
    UlmarWWWResponseReceived(m_UData, response.status, uint32_t(m_EstimatedLength), headers.c_str());
}

bool UlmarWWWConnectionDelegate::Append(std::span<const uint8_t> data) {
    constexpr uint64_t kUnknownCapacity = 1024;
    constexpr uint64_t kMostFirstCapacity = 16 << 20; // a server may announce any length
    constexpr size_t kMostLength = INT32_MAX;         // the most that a script's array holds

    // The engine may be reading the buffer, and realloc may move it.
    const std::lock_guard lock(dataLock);
    const size_t length = m_Length + data.size();
    if (length > kMostLength) return false;
    if (length > m_Capacity) {
        const size_t first = m_EstimatedLength ? std::min(m_EstimatedLength, kMostFirstCapacity) : kUnknownCapacity;
        // With an unknown length and chunks of 1000 bytes, the capacity goes from 1024 to 2048 and
        // then, for 3000 bytes, to 4096. An announced length of 5 MB is reserved at once, one of
        // 100 MB starts at 16 MB. The larger of the two values is taken, so a chunk bigger than
        // the doubled capacity still fits.
        const size_t capacity = std::max(length, m_Data ? 2 * m_Capacity : first);
        void* grown = std::realloc(m_Data, capacity);
        // A failed realloc leaves the old block as it was. m_Data still points to it, and the
        // destructor frees it.
        if (!grown) return false;
        m_Data = static_cast<uint8_t*>(grown);
        m_Capacity = capacity;
    }
    std::memcpy(m_Data + m_Length, data.data(), data.size());
    m_Length = length;
    return true;
}

void UlmarWWWConnectionDelegate::DidReceiveData(std::span<const uint8_t> data) {
    if (!Append(data)) {
        connection->Cancel();
        return DidFail("The download is too large to be held in memory.");
    }
    UlmarWWWDataReceived(m_UData, uint32_t(m_Length), uint32_t(m_EstimatedLength));
    // UlmarWWWConnectionAbort just sets the flag. It takes effect here, once a chunk has been
    // stored and reported.
    if (shouldAbort) connection->Cancel();
}

void UlmarWWWConnectionDelegate::DidFinishLoading() { UlmarWWWFinished(m_UData); }
void UlmarWWWConnectionDelegate::DidFail(const std::string& description) {
    UlmarWWWFailed(m_UData, description.c_str());
}

// ---- what the engine calls

Web::URLRequest UlmarWWWRequestDefaultProvider(const char* method, const std::string& url, const WWWHeaders& headers) {
    return {url, method, headers, {}};
}

static UlmarWWWConnectionDelegate* Open(iPhoneWWW& udata, const char* method, const WWWHeaders& headers,
                                        const char* url, std::span<const uint8_t> body) {
    SHELL_ASSERT(gWWWClasses.newDelegate, "You MUST subclass UlmarWWWConnectionDelegate");
    SHELL_ASSERT(gWWWClasses.requestProvider, "You MUST implement UlmarWWWRequestProvider protocol");
    // If either entry is null, both defaults are used, even where the application has set the
    // other.
    const WWWClasses classes = gWWWClasses.newDelegate && gWWWClasses.requestProvider ? gWWWClasses : WWWClasses();
    UlmarWWWConnectionDelegate* delegate = classes.newDelegate(url, udata);
    Web::URLRequest request = classes.requestProvider(method, delegate->url.text, headers);
    if (!body.empty()) {
        // The body is copied, so the caller's buffer need not outlive this call. The length set
        // here replaces one that came with the headers.
        request.body.assign(body.begin(), body.end());
        request.headers["Content-Length"] = std::to_string(body.size());
    }
    delegate->connection = Web::URLConnection::Open(std::move(request), *delegate);
    return delegate;
}

UlmarWWWConnectionDelegate* UlmarWWWConnectionOpenGet(iPhoneWWW& request, const WWWHeaders& headers, const char* url) {
    return Open(request, "GET", headers, url, {});
}

UlmarWWWConnectionDelegate* UlmarWWWConnectionOpenPost(iPhoneWWW& request, const WWWHeaders& headers, const char* url,
                                                       std::span<const uint8_t> body) {
    return Open(request, "POST", headers, url, body);
}

// Ends the caller's ownership of what an open call returned. The connection and the collected data
// go with it, so no pointer to the data may be used afterwards.
void UlmarWWWConnectionDestroy(UlmarWWWConnectionDelegate* delegate) { delete delegate; }
const char* UlmarWWWConnectionURL(const UlmarWWWConnectionDelegate* delegate) { return delegate->url.text.c_str(); }
void UlmarWWWConnectionAbort(UlmarWWWConnectionDelegate* delegate) { delegate->shouldAbort = true; }
void UlmarWWWConnectionGiveWay(UlmarWWWConnectionDelegate* delegate) { delegate->connection->GiveWay(); }
bool UlmarWWWConnectionIsOver(const UlmarWWWConnectionDelegate* delegate) { return delegate->connection->IsOver(); }
// Hold this around reading the data and its length, and while using the pointer. New data waits in
// Append meanwhile, so keep it short, and unlock on the same thread.
void UlmarWWWConnectionLock(UlmarWWWConnectionDelegate* delegate) { delegate->dataLock.lock(); }
void UlmarWWWConnectionUnlock(UlmarWWWConnectionDelegate* delegate) { delegate->dataLock.unlock(); }
const uint8_t* UlmarWWWConnectionData(const UlmarWWWConnectionDelegate* delegate) { return delegate->GetData().data(); }
size_t UlmarWWWConnectionDataLength(const UlmarWWWConnectionDelegate* delegate) { return delegate->GetData().size(); }
