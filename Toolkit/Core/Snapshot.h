#pragma once
#include "ScriptApi/Script.h"
#include <cassert>

namespace UlmarEngine::Brix {

class SnapshotStack {
public:
    static void Release() { s_Entries = {}; } ///< frees the memory when the engine ends

protected:
    static inline std::vector<AnyRef> s_Entries;
};

/// A copy of a list of objects, for loops whose body may change the list. The loop visits each object that was in the
/// list when it began, and skips those that have been destroyed since. Snapshots nest on one shared stack, so a steady
/// frame allocates nothing.
///     for (Ref<UIRoot> root : Snapshot(UIRoot::list)) ...
template <class T> class Snapshot : SnapshotStack {
public:
    template <class Entries> explicit Snapshot(Entries&& entries) : m_Begin(s_Entries.size()) {
        for (const Ref<T>& entry : entries) s_Entries.push_back(entry);
        m_End = s_Entries.size();
    }
    Snapshot(const Snapshot&) = delete;
    ~Snapshot() {
        assert(s_Entries.size() == m_End && "Snapshots must end in the reverse order of their beginning.");
        s_Entries.resize(m_Begin);
    }

    struct Iterator {
        Ref<T> operator*() const { return Ref<T>(s_Entries[index]); }
        Iterator& operator++() {
            ++index;
            return *this;
        }
        bool operator!=(size_t end) {
            while (index < end && !s_Entries[index]) ++index; // the loop's body may have destroyed any entry
            return index < end;
        }
        size_t index;
    };
    Iterator begin() const { return {m_Begin}; }
    size_t end() const { return m_End; }

private:
    size_t m_Begin, m_End = 0;
};

template <class Entries> Snapshot(Entries&& entries)
    -> Snapshot<typename std::remove_cvref_t<decltype(*entries.begin())>::Class>;

} // namespace UlmarEngine::Brix
