// A stored call finds its method by name, and does nothing when the class doesn't describe it. C++ can't list the
// methods of a class, so this reads the headers of ScriptApi, as clang-format lays them out.
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Player/Player.h"
#include "ScriptApi/Object/Object.h"
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <map>
#include <regex>
#include <strings.h>

namespace {
constexpr size_t kMostArguments = 4;       // an event passes up to four
constexpr size_t kMostStoredArguments = 1; // a stored call can hold one

struct DeclaredClass {
    std::string fullName, base;
    std::map<std::pair<std::string, size_t>, int> overloads; // by name and number of parameters
};

void AddDeclaration(DeclaredClass& declared, const std::string& name, std::string parameters) {
    static const std::regex templateArguments("<[^<>]*>"), constReference(R"(const [\w:]+&)");
    if (name == "MadeByScript") return;                          // only New calls it
    if (parameters.find("Callback&") != parameters.npos) return; // a scene can't store a delegate
    while (std::regex_search(parameters, templateArguments))
        parameters = std::regex_replace(parameters, templateArguments, "");
    const bool hasOutput = std::regex_replace(parameters, constReference, "").find('&') != std::string::npos;
    if (hasOutput) return;
    const size_t count = parameters.empty() ? 0 : size_t(std::ranges::count(parameters, ',')) + 1;
    const size_t required = count - size_t(std::ranges::count(parameters, '='));
    if (count <= kMostArguments) ++declared.overloads[{name, count}];
    for (size_t given = required; given < count && given <= kMostStoredArguments; ++given)
        ++declared.overloads[{name, given}];
}

void ReadHeader(const std::filesystem::path& path, std::map<std::string, DeclaredClass>& classes) {
    static const std::regex classHead(R"(^class (\w+)(?: final)? : public (?:\w+::)*(\w+))");
    static const std::regex namespaceHead(R"(^namespace UlmarEngine(?:::(\w+))? \{)");
    static const std::regex voidMethod(
        R"(^    (?:virtual )?void (\w+)\((.*?)\)(?: const)?(?: override)?(?:;| \{| = 0))");
    std::ifstream file(path);
    DeclaredClass* current = nullptr;
    bool isPublic = false;
    std::string prefix;
    for (std::string line, more; std::getline(file, line);) {
        std::smatch match;
        if (std::regex_search(line, match, namespaceHead))
            prefix = match[1].matched ? "UlmarEngine." + match[1].str() + "." : "UlmarEngine.";
        else if (std::regex_search(line, match, classHead)) {
            current = &classes[match[1]];
            current->fullName = prefix + match[1].str();
            current->base = match[2];
            isPublic = false;
        } else if (line.starts_with("};"))
            current = nullptr;
        else if (line == "public:" || line == "protected:" || line == "private:")
            isPublic = line == "public:";
        if (!current || !isPublic) continue;
        while (line.ends_with(',') && line.find("//") == line.npos && std::getline(file, more)) line += more;
        if (line.find(" override") != line.npos) continue; // its base describes it, unless it isn't for events
        if (std::regex_search(line, match, voidMethod)) AddDeclaration(*current, match[1], match[2]);
    }
}

int CountDescribed(const Script::Type& type, const std::string& name, size_t parameterCount) {
    int count = 0;
    for (const Script::Method& method : type.methods)
        count += method.name == name && method.parameters.size() == parameterCount;
    if (parameterCount != 1) return count;
    for (const Script::Property& property : type.properties)
        for (std::string verb : {"Set", "Assign"})
            count += property.CanWrite() && !strcasecmp(name.c_str(), verb.append(property.name).c_str());
    return count;
}
} // namespace

TEST(StoredCalls, CanNameEveryMethodAndSetterOfTheEnginesClasses) {
    std::map<std::string, DeclaredClass> classes;
    for (const auto& entry : std::filesystem::recursive_directory_iterator("ScriptApi"))
        if (entry.path().extension() == ".h") ReadHeader(entry.path(), classes);
    ASSERT_EQ((classes["Transform"].overloads[{"SetParent", 2}]), 1) << "ReadHeader no longer understands the headers";

    const ObjectModel model(GetPlayerAreas(), ObjectModel::kWithoutInitCallbacks);
    for (const auto& [name, declared] : classes) {
        std::string root = name;
        while (root != "Object" && classes.contains(root)) root = classes[root].base;
        if (root != "Object") continue; // it can't be the target of a stored call
        const Script::Type* type = Script::Type::Find(declared.fullName);
        if (!type) {
            ADD_FAILURE() << "No area of the player registers the script class " << name;
            continue;
        }
        for (const auto& [method, count] : declared.overloads)
            if (CountDescribed(*type, method.first, method.second) < count)
                ADD_FAILURE() << name << "::Describe lacks " << method.first << " with " << method.second
                              << " parameter(s). If the method has a default argument, write an overload instead.";
    }
}
