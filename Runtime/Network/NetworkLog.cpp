#include "Runtime/Network/NetworkLog.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/Text/Format.h"
#include "Runtime/Network/NetworkManager.h"

enum { kErrorLevel, kInfoLevel, kFullLevel };

static int GetDebugLevel() { return GetNetworkManagerPtr() ? GetNetworkManager().GetDebugLevel() : kErrorLevel; }
bool IsNetworkLogOn() { return GetDebugLevel() >= kFullLevel; }

static void Report(int mode, const Object* context, const std::string& text) {
    LogDiagnostic(text.c_str(), 0, "", 0, mode, context ? context->GetInstanceID() : 0);
}

static bool IsPowerOfTen(uint32_t number) {
    while (number % 10 == 0) number /= 10;
    return number == 1;
}

/// No peer can fill the log: of the lines that its messages cause, the first are written, and then each power of ten.
static void ReportOfPeer(int mode, const Object* context, const char* format, va_list arguments) {
    constexpr uint32_t kFirstLines = 20;
    const PeerAddress peer = GetNetworkManagerPtr() ? GetNetworkManager().GetMessageSender() : PeerAddress();
    const uint32_t count = peer.IsAssigned() ? GetNetworkManager().CountReportOf(peer) : 0;
    if (count > kFirstLines && !IsPowerOfTen(count)) return;
    const std::string sum = FormatString(" (Line %u about messages from %s. Most that follow are only counted.)", count,
                                         peer.GetIPText().c_str());
    Report(mode, context, FormatStringV(format, arguments) + (count < kFirstLines ? "" : sum));
}

#define REPORT_IF(condition, report)                                                                                   \
    if (!(condition)) return;                                                                                          \
    va_list arguments;                                                                                                 \
    va_start(arguments, format);                                                                                       \
    report;                                                                                                            \
    va_end(arguments)

void NetworkError(const Object* context, const char* format, ...) {
    REPORT_IF(GetDebugLevel() >= kErrorLevel, ReportOfPeer(kReportError, context, format, arguments));
}
void NetworkInfo(const Object* context, const char* format, ...) {
    REPORT_IF(GetDebugLevel() >= kInfoLevel, Report(kReportLog, context, FormatStringV(format, arguments)));
}
void NetworkLog(const Object* context, const char* format, ...) {
    REPORT_IF(IsNetworkLogOn(), Report(kReportLog, context, FormatStringV(format, arguments)));
}
void NetworkNotice(const Object* context, const char* format, ...) {
    REPORT_IF(true, ReportOfPeer(kReportLog, context, format, arguments));
}
