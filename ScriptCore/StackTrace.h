#pragma once
#include <string>
#include <vector>

namespace Script {

/// Surrounds every call of script code by the engine. Stack traces end before the function that holds the scope.
class ScriptCallScope {
public:
    [[gnu::always_inline]] ScriptCallScope() : m_Outer(s_CallerFrame) { s_CallerFrame = __builtin_dwarf_cfa(); }
    ~ScriptCallScope() { s_CallerFrame = m_Outer; }
    ScriptCallScope(const ScriptCallScope&) = delete;
    ScriptCallScope& operator=(const ScriptCallScope&) = delete;
    static bool IsInside() { return s_CallerFrame; }

private:
    friend class StackTrace;
    /// The canonical frame address of the function that holds the innermost scope.
    static inline constinit thread_local void* s_CallerFrame = nullptr;
    void* const m_Outer;
};

/// The script functions that were running when it was made: from the one that called a native, if any, to the one that
/// the engine called. Making one takes about a microsecond. Function names cost more and are looked up only in Frames.
class StackTrace {
public:
    StackTrace();

    struct Frame {
        std::string function; ///< with its parameter types
        std::string file;     ///< empty in a build without debug information
        int line = 0;
    };
    std::vector<Frame> Frames() const; ///< innermost first
    std::string ToString() const;      ///< "Door::Hit(int) (at Door.cpp:12)", one a line

private:
    void* m_Addresses[32];
    int m_Depth = 0;
};

std::string Demangled(const char* symbol); ///< the C++ name of a linker symbol

} // namespace Script
