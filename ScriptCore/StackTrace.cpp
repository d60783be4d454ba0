#include "ScriptCore/StackTrace.h"

#include <backtrace.h>
#include <cstdlib>
#include <cstring>
#include <cxxabi.h>
#include <execinfo.h>

#include "ScriptCore/Exception.h"

namespace Script {

std::string Demangled(const char* symbol) {
    int status = 0;
    char* name = abi::__cxa_demangle(symbol, nullptr, nullptr, &status);
    std::string text = name ? name : symbol;
    std::free(name);
    return text;
}

/// As a script would write it.
static std::string FunctionName(const char* symbol) {
    std::string name = symbol[0] == '_' ? Demangled(symbol) : symbol;
    for (const char* hidden : {"(anonymous namespace)::", "Script::"})
        for (size_t at; (at = name.find(hidden)) != name.npos;) name.erase(at, std::strlen(hidden));
    return name.substr(0, name.find(" [clone"));
}

std::string Exception::Name() const {
    std::string name = Demangled(typeid(*this).name());
    return name.substr(name.rfind(':') + 1);
}

std::string Exception::StackTrace() const {
    std::string text = trace.ToString(), name = Name();
    while (text.find(name) < text.find('\n')) text.erase(0, text.find('\n') + 1); // its constructors
    return text;
}

StackTrace::StackTrace() : m_Depth(backtrace(m_Addresses, std::size(m_Addresses))) {}

/// How a trace is taken, how scripts call each other and how the process starts says nothing.
static bool IsInternal(std::string_view symbol) {
    if (!symbol.starts_with("_Z")) return symbol.starts_with('_');
    symbol.remove_prefix(symbol.starts_with("_ZZ") ? 3 : 2); // a lambda names its function first
    return symbol.starts_with("N6Script") || symbol.starts_with("NK6Script");
}

std::vector<StackTrace::Frame> StackTrace::Frames() const {
    static const auto ignoreError = [](void*, const char*, int) {};
    static backtrace_state* const state = backtrace_create_state(nullptr, /*threaded*/ 1, ignoreError, nullptr);
    std::vector<Frame> frames;
    for (int i = 0; state && i < m_Depth; ++i) {
        auto address = reinterpret_cast<uintptr_t>(m_Addresses[i]) - 1; // inside the call, not behind it
        const char* symbol = nullptr;
        backtrace_syminfo(
            state, address,
            [](void* to, uintptr_t, const char* name, uintptr_t, uintptr_t) { *static_cast<const char**>(to) = name; },
            ignoreError, &symbol);
        if (!symbol || IsInternal(symbol)) continue;
        // Debug information adds lines and the functions that were inlined, the outermost last: that one is the symbol.
        size_t first = frames.size();
        backtrace_pcinfo(
            state, address,
            [](void* to, uintptr_t, const char* file, int line, const char* function) {
                if (function && !IsInternal(function))
                    static_cast<std::vector<Frame>*>(to)->push_back({FunctionName(function), file ? file : "", line});
                return 0;
            },
            ignoreError, &frames);
        if (frames.size() == first) frames.emplace_back();
        frames.back().function = FunctionName(symbol);
    }
    return frames;
}

std::string StackTrace::ToString() const {
    std::string text;
    for (const Frame& frame : Frames()) {
        text += frame.function;
        if (!frame.file.empty()) text += " (at " + frame.file + ":" + std::to_string(frame.line) + ")";
        text += "\n";
    }
    return text;
}

} // namespace Script
