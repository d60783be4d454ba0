#include "Runtime/Transfer/FormerFieldNames.h"
#include <map>

using FormerFieldNameRegistry =
    std::map<std::pair<std::string_view, std::string_view>, std::set<std::string_view>>; // by class and current name
static FormerFieldNameRegistry s_FormerNames;

void RegisterFormerFieldName(const char* className, const char* formerName, const char* currentName) {
    s_FormerNames[{className, currentName}].insert(formerName);
}
std::set<std::string_view> GetFormerFieldNames(std::string_view className, std::string_view currentName) {
    auto found = s_FormerNames.find({className, currentName});
    return found == s_FormerNames.end() ? std::set<std::string_view>() : found->second;
}
