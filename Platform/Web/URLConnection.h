#pragma once
#include "Platform/Web/URL.h"
#include <cstdint>
#include <map>
#include <memory>
#include <span>
#include <vector>

// Loads HTTP, HTTPS and file URLs without blocking. Everything happens on the main thread: PollConnections, which the
// main loop calls between frames, advances all connections and calls their delegates.

namespace Web {
using Headers = std::map<std::string, std::string>;

struct URLRequest {
    std::string url, method;
    Headers headers; // one with a line break fails the request
    std::vector<uint8_t> body;
};

/// The last response, after all redirects. These are followed to HTTP and HTTPS only.
struct URLResponse {
    bool isHTTP = false;
    int status = 0;
    std::vector<std::pair<std::string, std::string>> headers; // in the order of the response
    int64_t expectedLength = -1;                              // in bytes; -1 if unknown
};

/// A server asks for a password, or has a certificate that this machine doesn't trust.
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

/// Is told, in this order: that the body is being sent, the response, its data, and then the end or a failure. It may
/// cancel the connection in any of these calls, but not destroy it.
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
    /// Starts a connection; the delegate must outlive it. Even a request that can't be made fails only in a later poll.
    static std::unique_ptr<URLConnection> Open(URLRequest request, URLConnectionDelegate& delegate);
    virtual ~URLConnection();
    URLConnection(const URLConnection&) = delete;

    void Cancel() { m_IsOver = true; } // the delegate isn't called any more
    bool IsOver() const { return m_IsOver; }
    void GiveWay() { m_GivesWay = true; } // the request is still made, but others to its host come first

protected:
    explicit URLConnection(URLConnectionDelegate& delegate);
    void Finish();
    void Fail(const std::string& description);
    bool GivesWay() const { return m_GivesWay; }
    static bool HasTimeLeft(); // in this poll; what arrives later waits for the next one

    URLConnectionDelegate& m_Delegate;

private:
    friend void PollConnections();
    virtual bool Advance() = 0; // true if data moved, so that another step is worthwhile

    bool m_IsOver = false, m_GivesWay = false;
};

/// Advances all connections. Takes a few milliseconds at most.
void PollConnections();

const char* GetStatusText(int status); // for instance "not found" for 404
} // namespace Web
