#include "ScriptCore/StackTrace.h"

#include <algorithm>
#include <backtrace.h>
#include <cctype>
#include <cstdlib>
#include <cstring>
#include <cxxabi.h>
#include <unwind.h>

#include "ScriptCore/Exception.h"
#include "ScriptCore/Inside/AnyNative.h"

namespace Script {

std::string Demangled(const char* symbol) {
    int status = 0;
    char* name = abi::__cxa_demangle(symbol, nullptr, nullptr, &status);
    std::string text = name ? name : symbol;
    std::free(name);
    return text;
}

/// Drops ".cold", ".isra.0", ".resume" and the like, which compilers add when they split or clone a function.
static std::string_view WithoutSuffix(std::string_view symbol) { return symbol.substr(0, symbol.find('.')); }

/// GCC names the body of a coroutine after its frame type, whose name holds the coroutine's own symbol:
///     _ZN4Lamp5BlinkEPZNS_5BlinkEvE20_ZN4Lamp5BlinkEv.Frame.actor
static std::string_view SymbolOfSource(std::string_view symbol) {
    if (const size_t frame = symbol.find(".Frame"); frame != symbol.npos)
        for (size_t start = 0; (start = symbol.find("_Z", start + 1)) < frame;)
            if (symbol.substr(0, start).ends_with(std::to_string(frame + std::strlen(".Frame") - start)))
                return symbol.substr(start, frame - start);
    return WithoutSuffix(symbol);
}

/// Removes the namespace Script, but not the end of a class name such as "DoorScript::".
static void RemoveScriptNamespace(std::string& name) {
    constexpr std::string_view kNamespace = "Script::";
    size_t at = 0;
    while ((at = name.find(kNamespace, at)) != name.npos) {
        const bool isEndOfName = at > 0 && (std::isalnum(uint8_t(name[at - 1])) || name[at - 1] == '_');
        if (isEndOfName)
            at += kNamespace.size();
        else
            name.erase(at, kNamespace.size());
    }
}

/// The name as a script author knows it.
static std::string FunctionName(const char* symbol) {
    std::string name(SymbolOfSource(symbol));
    if (name.starts_with("_Z")) name = Demangled(name.c_str());
    for (const char* hidden : {"(anonymous namespace)::", "[abi:cxx11]"})
        for (size_t at; (at = name.find(hidden)) != name.npos;) name.erase(at, std::strlen(hidden));
    RemoveScriptNamespace(name);
    return name;
}

std::string Exception::Name() const {
    std::string name = Demangled(typeid(*this).name());
    return name.substr(name.rfind(':') + 1);
}

std::string Exception::StackTrace() const {
    std::string text = trace.ToString(), name = Name();
    while (text.find(name) < text.find('\n')) text.erase(0, text.find('\n') + 1); // the exception's constructors
    return text;
}

StackTrace::StackTrace() {
    auto addFrame = [](_Unwind_Context* context, void* self) {
        auto& trace = *static_cast<StackTrace*>(self);
        const auto boundary = reinterpret_cast<uintptr_t>(ScriptCallScope::s_CallerFrame);
        // The unwinder gives a frame's stack pointer here, which is the canonical frame address of the frame before.
        if (boundary && _Unwind_GetCFA(context) >= boundary) {
            trace.m_Depth = std::max(trace.m_Depth - 1, 0); // the last frame added is the function that holds the scope
            return _URC_END_OF_STACK;
        }
        if (trace.m_Depth == int(std::size(trace.m_Addresses)) || !_Unwind_GetIP(context)) return _URC_END_OF_STACK;
        trace.m_Addresses[trace.m_Depth++] = reinterpret_cast<void*>(_Unwind_GetIP(context));
        return _URC_NO_REASON;
    };
    _Unwind_Backtrace(addFrame, this);
}

/// Whether a frame belongs to ScriptCore or to the start of the process, which tells a script's author nothing.
static bool IsInternal(std::string_view symbol) {
    if (!symbol.starts_with("_Z")) return symbol.starts_with('_');
    symbol.remove_prefix(symbol.starts_with("_ZZ") ? 3 : 2); // a lambda's symbol starts with that of its function
    return symbol.starts_with("N6Script") || symbol.starts_with("NK6Script");
}

static void IgnoreError(void*, const char*, int) {}
static backtrace_state* GetBacktraceState() {
    static backtrace_state* const state = backtrace_create_state(nullptr, /*threaded*/ 1, IgnoreError, nullptr);
    return state;
}
static const char* FindSymbol(uintptr_t address) {
    const char* symbol = nullptr;
    backtrace_syminfo(
        GetBacktraceState(), address,
        [](void* to, uintptr_t, const char* name, uintptr_t, uintptr_t) { *static_cast<const char**>(to) = name; },
        IgnoreError, &symbol);
    return symbol;
}

/// The symbols of all bound natives. Addresses would not do: compilers move the throwing part of a function elsewhere.
static std::vector<std::string_view> GetSymbolsOfNatives() {
    std::vector<std::string_view> symbols;
    for (const AnyNative* native = AnyNative::first; native; native = native->next)
        if (const char* symbol = native->function ? FindSymbol(uintptr_t(native->function)) : nullptr)
            symbols.push_back(WithoutSuffix(symbol));
    return symbols;
}

std::vector<StackTrace::Frame> StackTrace::Frames() const {
    backtrace_state* const state = GetBacktraceState();
    if (!state) return {};
    const std::vector<std::string_view> natives = GetSymbolsOfNatives();
    std::vector<Frame> frames;
    for (int i = 0; i < m_Depth; ++i) {
        auto address = reinterpret_cast<uintptr_t>(m_Addresses[i]) - 1; // return addresses point behind the call
        const char* symbol = FindSymbol(address);
        if (!symbol || IsInternal(symbol)) continue;
        if (std::ranges::find(natives, WithoutSuffix(symbol)) != natives.end()) {
            frames.clear(); // everything further in is engine code
            continue;
        }
        // Debug information adds lines and inlined functions, innermost first: the last one is the symbol's function.
        size_t first = frames.size();
        backtrace_pcinfo(
            state, address,
            [](void* to, uintptr_t, const char* file, int line, const char* function) {
                if (function && !IsInternal(function))
                    static_cast<std::vector<Frame>*>(to)->push_back({FunctionName(function), file ? file : "", line});
                return 0;
            },
            IgnoreError, &frames);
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
