#pragma once
#include <source_location>

namespace PhysicsKit {

/// Reports to the Sdk's output stream, from any thread.
void ReportRefusal(const char* message, const std::source_location& where = std::source_location::current());

/// Returns `isValid`, and reports the message if it is false.
inline bool Require(bool isValid, const char* message,
                    const std::source_location& where = std::source_location::current()) {
    if (!isValid) ReportRefusal(message, where);
    return isValid;
}

} // namespace PhysicsKit
