#pragma once
#include "Runtime/Core/Report.h"

/// Checks a contract between parts of the shell, in release builds too. A broken one is reported, and the caller goes
/// on as well as it can.
#define SHELL_ASSERT(condition, text)                                                                                  \
    ((condition) ? void() : ReportFormatted(__FILE__, __LINE__, kReportAssert, 0, "%s", text))
