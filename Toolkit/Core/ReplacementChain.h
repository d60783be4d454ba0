#pragma once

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

} // namespace UlmarEngine::Brix
