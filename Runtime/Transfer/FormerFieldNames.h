#pragma once
#include <set>
#include <string_view>

/// Notes what a field was called in older data, for tools that convert it: what the player reads holds no names.
/// Classes say it when they register. The texts must last.
void RegisterFormerFieldName(const char* className, const char* formerName, const char* currentName);
std::set<std::string_view> GetFormerFieldNames(std::string_view className, std::string_view currentName);
