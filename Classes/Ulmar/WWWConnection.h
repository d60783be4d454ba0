#pragma once
#include "Platform/Web/URLConnection.h"
#include "Runtime/Web/ShellConnection.h"
#include <mutex>
#include <optional>

/// Carries one web request of the engine: collects the response, answers challenges, and reports each event.
class UlmarWWWConnectionDelegate : public Web::URLConnectionDelegate {
public:
    UlmarWWWConnectionDelegate(const char* url, iPhoneWWW& udata);
    ~UlmarWWWConnectionDelegate() override;

    const Web::URL url;
    std::unique_ptr<Web::URLConnection> connection;
    bool shouldAbort = false;

    std::mutex dataLock;
    std::span<const uint8_t> GetData() const { return {m_Data, m_Length}; } // valid while dataLock is held

    Web::ChallengeAnswer AnswerChallenge(const Web::AuthenticationChallenge& challenge) override;
    void DidSendBodyData(uint64_t totalWritten, uint64_t totalExpected) override;
    void DidReceiveResponse(const Web::URLResponse& response) override;
    void DidReceiveData(std::span<const uint8_t> data) override;
    void DidFinishLoading() override;
    void DidFail(const std::string& description) override;

protected:
    /// A subclass's own answer, which comes before the usual one.
    virtual std::optional<Web::ChallengeAnswer> HandleAuthenticationChallenge(const Web::AuthenticationChallenge&) {
        return std::nullopt;
    }

private:
    bool Append(std::span<const uint8_t> data);

    iPhoneWWW& m_UData;
    uint64_t m_EstimatedLength = 0;
    int m_RetryCount = 0;
    uint8_t* m_Data = nullptr; // from realloc, which can grow a large block without copying it
    size_t m_Length = 0, m_Capacity = 0;
};

/// Accepts every certificate, and so anyone who intercepts the connection. Only for a developer's own test server.
class UlmarWWWConnectionSelfSignedCertDelegate : public UlmarWWWConnectionDelegate {
public:
    using UlmarWWWConnectionDelegate::UlmarWWWConnectionDelegate;

protected:
    std::optional<Web::ChallengeAnswer> HandleAuthenticationChallenge(const Web::AuthenticationChallenge&) override;
};

using UlmarWWWRequestProvider = Web::URLRequest (*)(const char* method, const std::string& url, const WWWHeaders&);
Web::URLRequest UlmarWWWRequestDefaultProvider(const char* method, const std::string& url, const WWWHeaders& headers);

template <std::derived_from<UlmarWWWConnectionDelegate> T>
UlmarWWWConnectionDelegate* NewWWWDelegate(const char* url, iPhoneWWW& udata) {
    return new T(url, udata);
}

/// An application puts classes of its own here, before UlmarMain:
///     gWWWClasses.newDelegate = NewWWWDelegate<UlmarWWWConnectionSelfSignedCertDelegate>;
struct WWWClasses {
    UlmarWWWConnectionDelegate* (*newDelegate)(const char*, iPhoneWWW&) = NewWWWDelegate<UlmarWWWConnectionDelegate>;
    UlmarWWWRequestProvider requestProvider = UlmarWWWRequestDefaultProvider;
};
inline constinit WWWClasses gWWWClasses;
