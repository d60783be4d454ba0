#pragma once
#include "Runtime/Objects/GameObject.h"

/// The transform of the first active game object that the text names: a name, or a path of names from an object down,
/// separated by "/". A path that begins with "/" starts at a root.
Transform* GameObjectFindByPath(std::string_view path);

TempVector<GameObject*> FindGameObjectsWithTag(int tag); // only active ones

/// The active game objects, in the order in which they became active: those with a tag in one list, the rest in
/// another.
class ActiveGameObjects {
public:
    static void Update(GameObject& gameObject); // to be called after its activity or tag changed
    static GameObject* GetFirst(bool tagged) { return s_First[tagged]; }
    static GameObject* GetNext(const GameObject& gameObject) { return gameObject.m_NextActive; }

private:
    static void Remove(GameObject& gameObject);
    static inline GameObject *s_First[2], *s_Last[2];
};
