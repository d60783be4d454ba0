#pragma once
#include "Runtime/Objects/GameObject.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include <vector>

/// All objects that a game stores, from every level: what one of them needs may live on from another level.
class GameContents {
public:
    explicit GameContents(std::vector<Object*> objects) : m_Objects(std::move(objects)) {
        for (ScriptBehaviour* behaviour : Find<ScriptBehaviour>())
            if (UlmarEngine::Object* script = GetManagedWrapperForObject(behaviour);
                script && behaviour->GetGameObject())
                m_Scripts.push_back({*script, *behaviour->GetGameObject()});
    }

    /// The objects of an engine class, or of one derived from it.
    template <class T> std::vector<T*> Find() const {
        std::vector<T*> found;
        for (Object* object : m_Objects)
            if (T* match = DynamicCast<T>(object)) found.push_back(match);
        return found;
    }

    template <class T> struct PlacedScript {
        T& script;
        const GameObject& owner;
    };
    /// The components that are of a script class, or have an interface.
    template <class T> std::vector<PlacedScript<T>> FindScripts() const {
        std::vector<PlacedScript<T>> found;
        for (const auto& [script, owner] : m_Scripts)
            if (T* match = dynamic_cast<T*>(&script)) found.push_back({*match, owner});
        return found;
    }

private:
    std::vector<Object*> m_Objects;
    std::vector<PlacedScript<UlmarEngine::Object>> m_Scripts;
};

/// Whether it has a component of that class on itself or below, as a body may have its colliders.
template <class T> bool HasBelow(const GameObject& gameObject) {
    Vector<Component*> found;
    gameObject.CollectComponentsInHierarchy(true, T::kClassID, found);
    return !found.empty();
}
