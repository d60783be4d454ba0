#pragma once

class Component;

/// Lives while one component is destroyed by itself. Its game object stays active and scripts run meanwhile, so this
/// is what keeps them from waking it, enabling it or destroying it once more. Main thread only.
class ComponentEnding {
public:
    explicit ComponentEnding(const Component& component) : m_Component(component) { s_Innermost = this; }
    ~ComponentEnding() { s_Innermost = m_Outer; }
    ComponentEnding(const ComponentEnding&) = delete;

    static bool IsUnderWay(const Component& component) {
        for (const ComponentEnding* each = s_Innermost; each; each = each->m_Outer)
            if (&each->m_Component == &component) return true;
        return false;
    }

private:
    static inline const ComponentEnding* s_Innermost = nullptr;
    const ComponentEnding* const m_Outer = s_Innermost;
    const Component& m_Component;
};
