#pragma once

namespace UlmarEngine::Brix {

/// Visits an atlas or a font and each replacement() after it, and returns the last one. A chain that was stored as a
/// loop ends before it repeats.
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
