#pragma once
#include "ScriptCore/Type.h"

/// As to.IsAssignableFrom(from), without the walk over all bases and interfaces for pairs met lately: searches ask for
/// the same few types of thousands of components. Main thread only.
inline bool IsAssignable(const Script::Type& to, const Script::Type& from) {
    struct Answer {
        const Script::Type *to, *from;
        bool isAssignable;
    };
    static constinit Answer answers[256] = {};
    if (&to == &from) return true;
    const size_t place = reinterpret_cast<uintptr_t>(&to) / 64 * 7 + reinterpret_cast<uintptr_t>(&from) / 64;
    Answer& answer = answers[place % std::size(answers)];
    if (answer.to != &to || answer.from != &from) answer = {&to, &from, to.IsAssignableFrom(from)};
    return answer.isAssignable;
}
