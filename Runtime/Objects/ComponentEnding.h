#pragma once
#include "Runtime/Core/ThreadID.h"
#include <cassert>

class Component;

/// Marks a component while it is destroyed without its game object. That stays active and scripts run meanwhile: the
/// mark keeps them from waking, enabling or destroying the component once more. May be nested.
class ComponentEnding {
public:
    explicit ComponentEnding(const Component& component) : m_Component(component) {
        assert(IsMainThread());
        s_Innermost = this;
    }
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
