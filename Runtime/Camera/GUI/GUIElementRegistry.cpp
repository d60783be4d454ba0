#include "Runtime/Camera/GUI/GUIElementRegistry.h"
#include <algorithm>
#include <utility>

static constinit GUIElementRegistry* s_Registry;

GUIElementRegistry& GetGUIElementRegistry() {
    if (!s_Registry) s_Registry = new GUIElementRegistry;
    return *s_Registry;
}
void DestroyGUIElementRegistry() { delete std::exchange(s_Registry, nullptr); }

void GUIElementRegistry::ApplyRequests() {
    for (const auto& [element, isAdded] : m_Pending) {
        const auto place = std::ranges::lower_bound(m_Elements, element);
        const bool isThere = place != m_Elements.end() && *place == element;
        if (isAdded && !isThere) m_Elements.insert(place, element);
        if (!isAdded && isThere) m_Elements.erase(place);
    }
    m_Pending.clear();
}
