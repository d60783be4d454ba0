#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine::Brix {

class SnapshotStack {
public:
    static void Release() { s_Entries = {}; } ///< when the engine ends

protected:
    static inline std::vector<AnyRef> s_Entries;
};

/// For a walk whose callbacks may change the list: it visits what was in the list when it began, once each, and passes
/// over what has been destroyed since. Snapshots nest on one shared stack, so a steady frame allocates nothing.
///     for (Ref<UIRoot> root : Snapshot(UIRoot::list)) ...
template <class T> class Snapshot : SnapshotStack {
public:
    template <class Entries> explicit Snapshot(const Entries& entries) : m_Begin(s_Entries.size()) {
        for (const Ref<T>& entry : entries) s_Entries.push_back(entry);
        m_End = s_Entries.size();
    }
    Snapshot(const Snapshot&) = delete;
    ~Snapshot() { s_Entries.resize(m_Begin); }

    struct Iterator {
        Ref<T> operator*() const { return Ref<T>(s_Entries[index]); }
        Iterator& operator++() { return ++index, *this; }
        bool operator!=(size_t end) {
            while (index < end && !s_Entries[index]) ++index;
            return index < end;
        }
        size_t index;
    };
    Iterator begin() const { return {m_Begin}; }
    size_t end() const { return m_End; }

private:
    size_t m_Begin, m_End = 0;
};

template <class Entries> Snapshot(const Entries& entries)
    -> Snapshot<typename std::remove_cvref_t<decltype(*entries.begin())>::Class>;

} // namespace UlmarEngine::Brix
