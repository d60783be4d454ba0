#include "Runtime/IMGUI/GUIControlIDList.h"
#include <algorithm>

void GUIControlIDList::BeginPass() {
    m_Cursor = 0;
    m_FirstFocusable = m_LastFocusable = m_BeforeFocused = m_AfterFocused = kNone;
    m_FocusedSeen = false;
}

GUIControlIDEntry& GUIControlIDList::GetNext(int32_t hint, bool isFocusable, int32_t& nextControlID) {
    while (m_Cursor < m_Entries.size() && m_Entries[m_Cursor].hint != hint) ++m_Cursor;
    if (m_Cursor == m_Entries.size()) m_Entries.push_back({hint, nextControlID++, isFocusable});
    return m_Entries[m_Cursor++];
}

void GUIControlIDList::NoteFocusable(int32_t id, int32_t keyboardControl) {
    if (m_FirstFocusable == kNone) m_FirstFocusable = id;
    m_LastFocusable = id;
    if (m_FocusedSeen) {
        if (m_AfterFocused == kNone) m_AfterFocused = id;
    } else if (id == keyboardControl) {
        m_FocusedSeen = true;
    } else {
        m_BeforeFocused = id;
    }
}

int32_t GUIControlIDList::FocusNextControl(std::span<const GUIControlIDList* const> lists, bool forward) {
    const int count = int(lists.size());
    int index = int(std::ranges::find_if(lists, &GUIControlIDList::m_FocusedSeen) - lists.begin());
    if (index < count) {
        const int32_t neighbour =
            forward ? lists[size_t(index)]->m_AfterFocused : lists[size_t(index)]->m_BeforeFocused;
        if (neighbour != kNone) return neighbour;
    } else {
        index = forward ? count - 1 : 0; // nothing has the focus: the search starts at the first or last list
    }
    for (int step = 1; step <= count; ++step) {
        const GUIControlIDList& list = *lists[size_t((index + (forward ? step : count - step)) % count)];
        const int32_t id = forward ? list.m_FirstFocusable : list.m_LastFocusable;
        if (id != kNone) return id;
    }
    return 0;
}
