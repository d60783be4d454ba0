#pragma once
#include "Runtime/Core/ThreadID.h"
#include "ScriptCore/Type.h"
#include <cassert>

/// Slow path of IsAssignable, kept out of line so that searches by exact type stay small. Searches ask for the same few
/// types of thousands of components, so the latest answers are cached instead of walking all bases and interfaces
/// again.
[[gnu::noinline]] inline bool IsDerivedOrImplements(const Script::Type& to, const Script::Type& from) {
    struct Answer {
        const Script::Type *to, *from;
        bool isAssignable;
    };
    static constinit Answer answers[256] = {};
    assert(IsMainThread());
    // Types lie at least 64 bytes apart. The factor gives (a, b) another place than (b, a).
    const size_t place = reinterpret_cast<uintptr_t>(&to) / 64 * 7 + reinterpret_cast<uintptr_t>(&from) / 64;
    Answer& answer = answers[place % std::size(answers)];
    if (answer.to != &to || answer.from != &from) answer = {&to, &from, to.IsAssignableFrom(from)};
    return answer.isAssignable;
}

/// A cached to.IsAssignableFrom(from). Main thread only.
inline bool IsAssignable(const Script::Type& to, const Script::Type& from) {
    return &to == &from || IsDerivedOrImplements(to, from);
}
