/*
 * Builds readable stack traces and cleans up ones that arrive as text. Live frames go through
 * ExtractFormattedStackTrace, which writes one line for each; text goes through
 * PostprocessStacktrace, which splits it into trimmed lines, strips system functions on request
 * and tidies the rest. For an exception, Extract follows the chain of inner exceptions and joins
 * their traces, and the current stack stands in if that gives none. Both paths shorten file names
 * by the shared s_ProjectFolder, so it has to be set before traces are made.
 */
#include "ScriptApi/Services/StackTraceUtility.h"

#include <algorithm>

namespace UlmarEngine {
namespace {
constexpr std::string_view kLocation = " (at ";
// Cut from paths exactly as given, so it needs its closing slash: "/game/" turns "/game/src/a.cpp"
// into "src/a.cpp", while "/game" leaves "/src/a.cpp".
std::string s_ProjectFolder;

std::string_view Trimmed(std::string_view text) {
    constexpr std::string_view kSpace = " \t\r\n";
    const size_t start = text.find_first_not_of(kSpace);
    return start == text.npos ? "" : text.substr(start, text.find_last_not_of(kSpace) + 1 - start);
}
void RemoveAll(std::string& text, std::string_view what) {
    // An empty text is found at every position, so the loop would never end. s_ProjectFolder is
    // empty until it is set.
    if (what.empty()) return;
    size_t at = text.find(what);
    while (at != text.npos) {
        text.erase(at, what.size());
        at = text.find(what, at);
    }
}
bool StartsWithAny(std::string_view text, std::initializer_list<std::string_view> starts) {
    return std::ranges::any_of(starts, [&](std::string_view start) { return text.starts_with(start); });
}
bool ContainsAny(std::string_view text, std::initializer_list<std::string_view> parts) {
    return std::ranges::any_of(parts, [&](std::string_view part) { return text.find(part) != text.npos; });
}
// Looks only at the start of the line. The separators in the prefixes matter: "UlmarEngine::Debug"
// is a system function, "UlmarEngineer::Run" isn't.
bool IsSystemFunction(std::string_view line) {
    return StartsWithAny(line,
                         {"UlmarEngine::", "UlmarEngine.", "UlmarEngineInternal::", "Script::", "System.", "std::"});
}

// The lines are views into text, which must outlive them. An empty text gives one empty line.
std::vector<std::string_view> TrimmedLinesOf(std::string_view text) {
    std::vector<std::string_view> lines;
    for (size_t at = 0; at <= text.size();) { // a line break at the very end yields an empty last line
        const size_t end = std::min(text.find('\n', at), text.size());
        lines.push_back(Trimmed(text.substr(at, end - at)));
        at = end + 1;
    }
    return lines;
}

/// Such as "ArgumentException: no key".
std::string TitleOf(const std::exception& exception) {
    const auto* script = dynamic_cast<const Exception*>(&exception);
    std::string title = script ? script->Name() : Demangled(typeid(exception).name());
    if (!Trimmed(exception.what()).empty()) title.append(": ").append(exception.what());
    return title;
}

/// Takes the message from the innermost exception, and the traces of all, the innermost first.
void Extract(const std::exception& exception, std::string& message, std::string& trace) {
    const auto* script = dynamic_cast<const Exception*>(&exception);
    if (script && script->inner) {
        // An exception_ptr shows its type only when it is rethrown. The inner call appends first,
        // so B wrapped in A yields B's trace, the line "Rethrown as A" and then A's trace, while
        // the message stays B's.
        try {
            std::rethrow_exception(script->inner);
        } catch (const std::exception& inner) { Extract(inner, message, trace); } catch (...) {
            message = "an exception of an unknown class";
        }
        trace += "Rethrown as " + TitleOf(exception) + "\n";
    } else
        message = TitleOf(exception);
    if (script) trace += StackTraceUtility::PostprocessStacktrace(script->StackTrace(), false).Utf8();
}

/// Where the game calls into the system, only the function that it called is left, without a file and line. Returns
/// nothing for what that function called in turn.
std::string_view StripSystemFunction(std::string_view line, std::string_view callersLine) {
    if (!IsSystemFunction(line)) return line;
    // For the lines "UlmarEngine::F", "UlmarEngine::G (at g.cpp:3)", "Game::Run (at run.cpp:7)", F
    // is dropped because G called it, G stays as "UlmarEngine::G" because the game called it, and
    // Game::Run is returned unchanged.
    if (IsSystemFunction(callersLine)) return {};
    return line.substr(0, line.find(kLocation));
}

/// Returns the readable part of a trace line, or nothing if the line holds no information.
std::string Tidied(std::string_view from) {
    if (ContainsAny(from, {"std::__invoke", "std::_Function_handler", "(wrapper "})) return {};
    std::string line(from);
    if (line.starts_with("at ")) line.erase(0, 3);
    // Must come before the searches for "  in ": removing the offset from "Shop.Buy () [0x0001c]
    // in Shop.cs:12" leaves the two spaces that they look for. The result is "Shop.Buy () (at
    // Shop.cs:12)".
    if (const size_t offset = line.find("[0x"); offset != line.npos) // such as "[0x0001c]"
        if (const size_t end = line.find(']', offset); end != line.npos) line.erase(offset, end + 1 - offset);
    RemoveAll(line, "  in <unknown>:0");
    RemoveAll(line, s_ProjectFolder);
    std::ranges::replace(line, '\\', '/');
    constexpr std::string_view kIn = "  in ";
    if (const size_t in = line.rfind(kIn); in != line.npos) {
        line.replace(in, kIn.size(), kLocation);
        line += ')';
    }
    return line;
}
} // namespace

void StackTraceUtility::SetProjectFolder(const String& folder) { s_ProjectFolder = folder.Utf8(); }

String StackTraceUtility::ExtractStackTrace() {
    const std::string trace = ExtractFormattedStackTrace(StackTrace()).Utf8();
    // Inner frames come first, so everything up to the end of this function's own line is cut. If
    // its name isn't in the trace, the whole trace is returned.
    const size_t own = trace.rfind("StackTraceUtility::ExtractStackTrace");
    return own == trace.npos ? trace : trace.substr(trace.find('\n', own) + 1);
}
String StackTraceUtility::ExtractFormattedStackTrace(const StackTrace& stackTrace) {
    std::string text;
    for (const StackTrace::Frame& frame : stackTrace.Frames()) {
        text += frame.function;
        // Frames of Debug are written without a file and line, even when these are known.
        if (!frame.file.empty() && !frame.function.starts_with("UlmarEngine::Debug::")) {
            std::string_view file = frame.file;
            if (file.starts_with(s_ProjectFolder)) file.remove_prefix(s_ProjectFolder.size());
            text.append(kLocation).append(file).append(":" + std::to_string(frame.line) + ")");
        }
        text += '\n';
    }
    return text;
}

String StackTraceUtility::ExtractStringFromException(const std::exception& exception) {
    String message, stackTrace;
    ExtractStringFromExceptionInternal(exception, message, stackTrace);
    return message + "\n" + stackTrace;
}
void StackTraceUtility::ExtractStringFromExceptionInternal(const std::exception& exception, String& message,
                                                           String& stackTrace) {
    std::string text, trace;
    Extract(exception, text, trace);
    // An exception's trace runs from the throw to the start of the process, so it includes this function's callers.
    message = text;
    stackTrace = trace.empty() ? ExtractStackTrace() : trace;
}

bool StackTraceUtility::IsSystemStacktraceType(const String& name) {
    if (name == nullptr) throw NullReferenceException();
    return IsSystemFunction(name.Utf8());
}

String StackTraceUtility::PostprocessStacktrace(const String& oldString, bool stripEngineInternalInformation) {
    // Has to live as long as lines, which point into it.
    const std::string old = oldString.Utf8();
    const std::vector<std::string_view> lines = TrimmedLinesOf(old);
    std::string text;
    for (size_t i = 0; i < lines.size(); ++i) {
        std::string_view line = lines[i];
        if (line.starts_with("---")) continue; // separates the traces of two exceptions
        if (stripEngineInternalInformation) {
            if (line.starts_with("UlmarMain(")) break; // start of the process
            // The next line is the caller, as the innermost function comes first. The last line
            // has none and is left as it is. A stripped line becomes empty, and Tidied then yields
            // nothing to append.
            if (i + 1 < lines.size()) line = StripSystemFunction(line, lines[i + 1]);
            if (line.starts_with('(') && line.ends_with(']')) continue;
        }
        if (const std::string tidied = Tidied(line); !tidied.empty()) text += tidied + '\n';
    }
    return text;
}

} // namespace UlmarEngine
