#pragma once
#include <vector>

namespace Script {
struct Type;

/// All types that have been described so far, by RegisterTypes or by their first use.
std::vector<const Type*> GetAllTypes();
} // namespace Script
