#pragma once
#include "ScriptApi/Services/Debug.h"

namespace UlmarEngine::Brix {

/// Visits an atlas or a font and the chain of its replacements, and returns the last one. If a file stored the chain as
/// a loop, the walk ends before it repeats.
template <class T, class Visit> T& WalkReplacements(T& first, Visit visit) {
    T* link = &first;
    for (int length = 1;; ++length) {
        visit(*link);
        if (!link->replacement()) return *link;
        T* next = &*link->replacement();
        T* earlier = &first;
        for (int i = 0; i < length; ++i, earlier = &*earlier->replacement())
            if (earlier == next) return *link;
        link = next;
    }
}

/// Whether `wanted` is the first one or one of its replacements.
template <class T> bool LeadsTo(T& first, const Ref<T>& wanted) {
    bool isOnChain = false;
    if (wanted) WalkReplacements(first, [&](const T& link) { isOnChain |= &link == &*wanted; });
    return isOnChain;
}

/// Decides about a new replacement. Nothing replaces itself, and a loop of two is opened. Returns false if nothing
/// changes, and reports a longer loop.
template <class T> bool AcceptsReplacement(T& replaced, Ref<T>& next) {
    const Ref<T> self = &replaced;
    if (next == self) next = nullptr;
    if (next == replaced.replacement()) return false;
    if (next && next->replacement() == self) next->SetReplacement(nullptr);
    if (!next || !LeadsTo(*next, self)) return true;
    Debug::LogError("'" + replaced.name() + "' can't be replaced by '" + next->name() +
                        "', whose own replacements lead back to it.",
                    self);
    return false;
}

} // namespace UlmarEngine::Brix
