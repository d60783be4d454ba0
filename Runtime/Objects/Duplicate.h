#pragma once
#include "Runtime/Objects/GameObject.h"
/// A copy of the game object with everything below it: references inside the hierarchy point to the copies, those to
/// the outside stay. It has no parent; its name ends in "(Clone)". Awake when this returns.
GameObject* DuplicateObject(GameObject& source);
std::vector<Object*> CollectHierarchy(GameObject& root); // game objects and components, parents before children
