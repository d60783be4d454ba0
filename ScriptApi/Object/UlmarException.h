#pragma once
#include "ScriptCore/Exception.h"

namespace UlmarEngine {

/// What the engine throws when it can't do what a script asks.
struct UlmarException : Script::Exception {
    explicit UlmarException(Script::String text = "A script asked the engine for something it can't do.",
                            std::exception_ptr innerException = nullptr)
        : Exception(std::move(text), std::move(innerException)) {}
    static constexpr int32_t kResult = int32_t(0x80004003);
};

} // namespace UlmarEngine
