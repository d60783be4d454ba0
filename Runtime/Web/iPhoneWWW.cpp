#include "Runtime/Web/iPhoneWWW.h"
#include "Platform/App/Clock.h"
#include "Runtime/WebContainer/WebContainerLoader.h"
#include <algorithm>

iPhoneWWW::iPhoneWWW(const char* url, std::span<const uint8_t> body, const WWWHeaders& headers, Caching caching,
                     uint32_t crc)
    : WWW(caching, crc),
      m_Connection(body.empty() ? UlmarWWWConnectionOpenGet(*this, headers, url)
                                : UlmarWWWConnectionOpenPost(*this, headers, url, body)),
      m_StartTime(App::GetTime()) {}

float iPhoneWWW::GetProgress() const {
    if (m_Done) return 1;
    return m_ExpectedLength ? float(GetPartialSize()) / float(m_ExpectedLength) : 0;
}

uint32_t iPhoneWWW::GetExpectedSize() const {
    if (m_ExpectedLength) return m_ExpectedLength;
    const WebContainerHeader* header = GetWebStream() ? GetWebStream()->GetHeader() : nullptr;
    return header ? header->completeFileSize : 0;
}

void iPhoneWWW::Cancel() {
    if (!m_Done) UlmarWWWConnectionAbort(m_Connection);
}

// ---- the connection's events

static double ComputeTimeLeft(double received, double expected, double startTime) {
    constexpr double kLeastElapsed = 0.1; // seconds; avoids a wild estimate from the first data
    const double speed = received / std::max(App::GetTime() - startTime, kLeastElapsed);
    return std::max(expected - received, 0.0) / speed;
}

void UlmarWWWBodySent(iPhoneWWW& request, uint32_t totalWritten, uint32_t totalExpected) {
    request.m_UploadProgress = float(totalWritten) / float(totalExpected);
}

void UlmarWWWStatusRefused(iPhoneWWW& request, int status, const char* reason) {
    request.m_Done = true;
    request.SetError(std::to_string(status) + ": " + reason);
}

void UlmarWWWResponseReceived(iPhoneWWW& request, int, uint32_t expectedLength, const char* headers) {
    request.m_ResponseReceived = true;
    request.m_ExpectedLength = expectedLength;
    if (headers) request.m_ResponseHeaders = headers;
}

void UlmarWWWDataReceived(iPhoneWWW& request, uint32_t receivedLength, uint32_t expectedLength) {
    request.m_TimeLeft = ComputeTimeLeft(receivedLength, expectedLength, request.m_StartTime);
    request.FeedWebStream(false);
}

void UlmarWWWFinished(iPhoneWWW& request) {
    request.m_Done = true;
    request.FeedWebStream(true);
}

void UlmarWWWFailed(iPhoneWWW& request, const char* description) {
    request.SetError(description);
    UlmarWWWFinished(request);
}
