#pragma once
#include "Runtime/Objects/ScriptingInterface.h"

/// Which components go together on one game object. An area adds the rules of its classes when it registers them;
/// derived classes inherit the rules of their bases.
namespace ComponentRules {
void Require(ClassID component, ClassID required); // it is added first, and can't be removed before the other
void AllowOnlyOne(ClassID component);              // counts derived classes too

/// Returns why the component can't be added, or "" if it can. toAdd then lists what has to be added, in order: required
/// components that are missing, and the component itself last.
std::string FindObjection(const GameObject& gameObject, ComponentType type, std::vector<ComponentType>& toAdd);
/// Returns why the component can't be removed, or "".
std::string FindDependent(const Component& component);
void Clear();
} // namespace ComponentRules
