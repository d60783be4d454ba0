#pragma once
#include "Runtime/Objects/ScriptingInterface.h"

/// Which components go together on one game object. An area says it for its classes when it registers them; derived
/// classes follow the rules of their bases.
namespace ComponentRules {
void Require(ClassID component, ClassID required); // added before it, and not removed while it is there
void AllowOnlyOne(ClassID component);              // one of this class or of those derived from it
void KeepApart(ClassID one, ClassID other);

/// Why the component can't be added, or "". Then toAdd lists what has to be added, in this order: what it requires and
/// lacks, and at the end the component itself.
std::string FindObjection(const GameObject& gameObject, ComponentType type, std::vector<ComponentType>& toAdd);
/// Why it can't be removed, or "".
std::string FindDependent(const Component& component);
void Clear();
} // namespace ComponentRules
