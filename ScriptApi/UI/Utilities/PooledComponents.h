#pragma once
#include "ScriptApi/UI/Utilities/ListPool.h"

namespace UlmarEngine::UI {

/// Lists the components of one game object that derive from a class or implement an interface, in component order.
class PooledComponents : public PooledList<Ref<Component>> {
public:
    PooledComponents(const Component& sibling, const Type& type) { sibling.GetComponents(&type, **this); }

    /// Calls visit(T&) for each component, and skips those that an earlier call has destroyed.
    template <class T, class F> void ForEach(F visit) const {
        for (const Ref<Component>& component : *this)
            if (component) visit(*Ref<T>(AnyRef(component)));
    }
};

template <class T, class F> void ForEachComponent(const Component& sibling, F visit) {
    PooledComponents(sibling, TypeOf<T>()).ForEach<T>(visit);
}

/// Removes disabled and inactive behaviours from the list. Components that are no behaviours stay.
void StripDisabledBehavioursFromList(List<Ref<Component>>& components);

} // namespace UlmarEngine::UI
