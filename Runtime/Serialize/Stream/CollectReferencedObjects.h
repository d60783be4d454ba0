#pragma once
#include "Runtime/Objects/Object.h"
#include <set>

/// Adds the object and everything that it reaches through strong references, loading what isn't in memory.
void CollectReferencedObjects(Object& object, std::set<InstanceID>& objects);
