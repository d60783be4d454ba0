#include "Runtime/Network/NetworkLog.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/Text/Format.h"
#include "Runtime/Network/NetworkManager.h"

enum { kErrorLevel, kInfoLevel, kFullLevel };

static int GetDebugLevel() { return GetNetworkManagerPtr() ? GetNetworkManager().GetDebugLevel() : kErrorLevel; }
bool IsNetworkLogOn() { return GetDebugLevel() >= kFullLevel; }

#define REPORT_IF(condition, mode, context)                                                                            \
    if (!(condition)) return;                                                                                          \
    const Object* about = context;                                                                                     \
    va_list arguments;                                                                                                 \
    va_start(arguments, format);                                                                                       \
    LogDiagnostic(FormatStringV(format, arguments).c_str(), 0, "", 0, mode, about ? about->GetInstanceID() : 0);       \
    va_end(arguments)

void NetworkError(const Object* context, const char* format, ...) {
    REPORT_IF(GetDebugLevel() >= kErrorLevel, kReportError, context);
}
void NetworkInfo(const Object* context, const char* format, ...) {
    REPORT_IF(GetDebugLevel() >= kInfoLevel, kReportLog, context);
}
void NetworkLog(const Object* context, const char* format, ...) { REPORT_IF(IsNetworkLogOn(), kReportLog, context); }
void NetworkNotice(const char* format, ...) { REPORT_IF(true, kReportLog, nullptr); }
