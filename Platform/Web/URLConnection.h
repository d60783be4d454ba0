#pragma once
#include "Platform/Web/URL.h"
#include <cstdint>
#include <map>
#include <memory>
#include <span>
#include <vector>

// Loads HTTP, HTTPS and file URLs without ever blocking. Everything happens on the main thread: connections advance,
// and their delegates hear of it, in PollConnections, which runs between frames by itself.

namespace Web {
using Headers = std::map<std::string, std::string>;

struct URLRequest {
    std::string url, method;
    Headers headers; // one with a line break fails the request
    std::vector<uint8_t> body;
};

/// The last response: redirects are followed, to HTTP and HTTPS only.
struct URLResponse {
    bool isHTTP = false;
    int status = 0;
    std::vector<std::pair<std::string, std::string>> headers; // as they came
    int64_t expectedLength = -1;                              // -1 when it is not announced
};

/// A server asks who is there, or shows a certificate that this machine doesn't trust.
struct AuthenticationChallenge {
    enum Method { kServerTrust, kPassword };
    Method method;
    std::string host;
};
struct ChallengeAnswer {
    enum Action { kDefaultHandling, kUseCredential, kCancel }; // by default, both kinds of challenge fail
    Action action = kDefaultHandling;
    std::string user = {}, password = {};
};

/// Hears, in this order: of the body being sent, the response, its data, and then the end or a failure. It may cancel
/// the connection from any of these, but not destroy it.
class URLConnectionDelegate {
public:
    virtual ~URLConnectionDelegate() = default;
    virtual ChallengeAnswer AnswerChallenge(const AuthenticationChallenge& challenge) = 0;
    virtual void DidSendBodyData(uint64_t totalWritten, uint64_t totalExpected) = 0;
    virtual void DidReceiveResponse(const URLResponse& response) = 0;
    virtual void DidReceiveData(std::span<const uint8_t> data) = 0;
    virtual void DidFinishLoading() = 0;
    virtual void DidFail(const std::string& description) = 0;
};

class URLConnection {
public:
    /// Starts at once. Even a request that can't be made fails only in a later poll.
    static std::unique_ptr<URLConnection> Open(URLRequest request, URLConnectionDelegate& delegate);
    virtual ~URLConnection();
    URLConnection(const URLConnection&) = delete;

    void Cancel() { m_IsOver = true; } // the delegate hears nothing more
    bool IsOver() const { return m_IsOver; }

protected:
    explicit URLConnection(URLConnectionDelegate& delegate);
    void Finish();
    void Fail(const std::string& description);

    URLConnectionDelegate& m_Delegate;

private:
    friend void PollConnections();
    virtual bool Advance() = 0; // true when data moved, so that there may be more at once

    bool m_IsOver = false;
};

/// Takes a few milliseconds at most.
void PollConnections();

const char* GetStatusText(int status); // "not found"
} // namespace Web
