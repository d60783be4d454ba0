#pragma once
#include "Runtime/Web/WWW.h"

/// A request that a connection of the shell carries.
class iPhoneWWW final : public WWW {
public:
    iPhoneWWW(const char* url, std::span<const uint8_t> body, const WWWHeaders& headers, Caching caching, uint32_t crc);

    const char* GetUrl() const override { return UlmarWWWConnectionURL(m_Connection); }
    RequestKind GetRequestKind() const override { return kPlain; }

    bool IsDownloadDone() const override { return m_Done; }
    bool IsAbandoned() const override { return !m_Done && UlmarWWWConnectionIsOver(m_Connection); }
    bool IsAnswered() const override { return m_ResponseReceived; }
    float GetProgress() const override; // above 1 if the server sends more than it announced
    float GetUploadProgress() const override { return m_ResponseReceived ? 1 : m_UploadProgress; }
    double GetTimeLeft() const override { return m_Done ? 0 : m_TimeLeft; }
    uint32_t GetExpectedSize() const; // in bytes; 0 while unknown
    void Cancel() override;
    void GiveWay() override { UlmarWWWConnectionGiveWay(m_Connection); }

    void LockPartialData() override { UlmarWWWConnectionLock(m_Connection); }
    void UnlockPartialData() override { UlmarWWWConnectionUnlock(m_Connection); }
    const uint8_t* GetPartialData() const override { return UlmarWWWConnectionData(m_Connection); }
    size_t GetPartialSize() const override { return UlmarWWWConnectionDataLength(m_Connection); }
    std::string GetResponseHeaders() const override { return m_ResponseHeaders; }

private:
    friend void UlmarWWWBodySent(iPhoneWWW&, uint32_t, uint32_t);
    friend void UlmarWWWStatusRefused(iPhoneWWW&, int, const char*);
    friend void UlmarWWWResponseReceived(iPhoneWWW&, int, uint32_t, const char*);
    friend void UlmarWWWDataReceived(iPhoneWWW&, uint32_t, uint32_t);
    friend void UlmarWWWFinished(iPhoneWWW&);
    friend void UlmarWWWFailed(iPhoneWWW&, const char*);
    ~iPhoneWWW() override { UlmarWWWConnectionDestroy(m_Connection); }

    UlmarWWWConnectionDelegate* m_Connection;
    std::string m_ResponseHeaders;
    const double m_StartTime;
    double m_TimeLeft = 0;
    float m_UploadProgress = 0;
    bool m_ResponseReceived = false;
    std::atomic<uint32_t> m_ExpectedLength = 0;
    std::atomic<bool> m_Done = false;
};
