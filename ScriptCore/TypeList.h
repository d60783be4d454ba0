#pragma once
#include <vector>

namespace Script {
struct Type;

/// All that have been described until now: by RegisterTypes, or because code has used them.
std::vector<const Type*> GetAllTypes();
} // namespace Script
