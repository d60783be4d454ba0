#pragma once
#include <exception>

#include "ScriptCore/StackTrace.h"
#include "ScriptCore/String.h"

namespace Script {

/// What script code throws. One that leaves a message method is logged, and the frame goes on.
struct Exception : std::exception {
    explicit Exception(String message = "", std::exception_ptr inner = nullptr)
        : message(std::move(message)),
          inner(std::move(inner)),
          text(this->message.Utf8()) {}
    const char* what() const noexcept override { return text.c_str(); }
    std::string Name() const;       ///< the class's name without its namespace
    std::string StackTrace() const; ///< starts with the function that threw it

    String message;
    std::exception_ptr inner; ///< what caused it
    std::string text;         ///< the message as what() returns it
    Script::StackTrace trace;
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
struct KeyNotFoundException : Exception {
    using Exception::Exception;
};
struct FormatException : Exception {
    using Exception::Exception;
};
struct OverflowException : Exception {
    using Exception::Exception;
};
struct InvalidOperationException : Exception {
    using Exception::Exception;
};
struct NotSupportedException : Exception {
    using Exception::Exception;
};
struct NotImplementedException : Exception {
    using Exception::Exception;
};
struct MissingMethodException : Exception {
    using Exception::Exception;
};

struct ArgumentException : Exception {
    using Exception::Exception;
};
struct ArgumentNullException : ArgumentException {
    using ArgumentException::ArgumentException;
};
struct ArgumentOutOfRangeException : ArgumentException {
    using ArgumentException::ArgumentException;
};

struct IOException : Exception {
    using Exception::Exception;
};
struct EndOfStreamException : IOException {
    using IOException::IOException;
};
struct FileNotFoundException : IOException {
    using IOException::IOException;
};
struct DirectoryNotFoundException : IOException {
    using IOException::IOException;
};

} // namespace Script
