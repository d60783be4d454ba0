#pragma once
#include "Runtime/Math/Geometry/Rect.h"
#include <cstdint>
#include <span>
#include <vector>

struct GUIControlIDEntry {
    int32_t hint, id;
    bool keyboardFocusable;
    Rectf rect = {-1, -1, -1, -1};
};

/// The control IDs of one behaviour or window. Controls have no objects, so a control is known by its place in the
/// order of calls and by a hint, which tells its kind. Asked in the same order, the list gives the same IDs in every
/// event.
class GUIControlIDList {
public:
    static constexpr int32_t kNone = -1;

    void BeginPass();
    /// Returns the next entry with that hint, or adds one that takes nextControlID and increments it.
    GUIControlIDEntry& GetNext(int32_t hint, bool isFocusable, int32_t& nextControlID);

    void NoteFocusable(int32_t id, int32_t keyboardControl); // called during a KeyDown, to find the Tab order
    /// Returns the control that Tab leads to, cycling through all lists, or 0 if nothing can have the focus.
    static int32_t FocusNextControl(std::span<const GUIControlIDList* const> lists, bool forward);

private:
    std::vector<GUIControlIDEntry> m_Entries;
    size_t m_Cursor = 0;
    int32_t m_FirstFocusable = kNone, m_LastFocusable = kNone, m_BeforeFocused = kNone, m_AfterFocused = kNone;
    bool m_FocusedSeen = false;
};
