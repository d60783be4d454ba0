#pragma once
#include "ScriptApi/Services/Debug.h"
#include <memory>

namespace UlmarEngine::UI {

/// Recycles objects, so that work that is done every frame allocates nothing. The pool owns its objects.
template <class T> class ObjectPool {
public:
    using Action = void (*)(T& element); ///< may be null
    ObjectPool(Action actionOnGet, Action actionOnRelease)
        : m_ActionOnGet(actionOnGet),
          m_ActionOnRelease(actionOnRelease) {}

    T& Get() {
        if (m_Stack.empty()) m_Stack.push_back(m_All.emplace_back(std::make_unique<T>()).get());
        T& element = *m_Stack.back();
        m_Stack.pop_back();
        if (m_ActionOnGet) m_ActionOnGet(element);
        return element;
    }
    void Release(T& element) {
        for (const T* inactive : m_Stack)
            if (inactive == &element) return Debug::LogError("This object was already released to its pool.");
        if (m_ActionOnRelease) m_ActionOnRelease(element);
        m_Stack.push_back(&element);
    }

    int countAll() const { return int(m_All.size()); }
    int countInactive() const { return int(m_Stack.size()); }
    int countActive() const { return countAll() - countInactive(); }

private:
    std::vector<std::unique_ptr<T>> m_All;
    std::vector<T*> m_Stack; // objects that are not in use
    Action m_ActionOnGet, m_ActionOnRelease;
};

} // namespace UlmarEngine::UI
