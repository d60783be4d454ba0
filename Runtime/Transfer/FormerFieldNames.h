#pragma once
#include <set>
#include <string_view>

/// Notes what a field was called in older data, for tools that convert it: the player's files hold no field names.
/// Called when a class is registered, with texts that stay valid until the process ends.
void RegisterFormerFieldName(const char* className, const char* formerName, const char* currentName);
std::set<std::string_view> GetFormerFieldNames(std::string_view className, std::string_view currentName);
