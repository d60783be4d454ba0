#pragma once
#include <exception>

#include "ScriptCore/String.h"

namespace Script {

/// What script code throws. One that leaves a message method is logged, and the frame goes on.
struct Exception : std::exception {
    explicit Exception(String message = "", std::exception_ptr inner = nullptr);
    const char* what() const noexcept override { return text.c_str(); }
    std::string StackTrace() const; ///< the functions that were running, innermost first

    String message;
    std::exception_ptr inner;
    std::string text;

private:
    void* m_Frames[32];
    int m_Depth;
};
struct NullReferenceException : Exception {
    using Exception::Exception;
};
struct InvalidCastException : Exception {
    using Exception::Exception;
};
struct IndexOutOfRangeException : Exception {
    using Exception::Exception;
};
struct ArgumentException : Exception {
    using Exception::Exception;
};

} // namespace Script
