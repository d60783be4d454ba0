#include "Runtime/Scripting/RegisterScripting.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Scripting/ScriptRuntime.h"
#include "Runtime/Scripting/ScriptingManager.h"
#include <map>
#include <optional>
#include <sstream>
#include <utility>

static std::optional<Script::NativeBinder> s_Binder;
static std::optional<ScriptRuntime> s_Runtime;

void BindNatives(BindFunction bind) {
    if (s_Binder) bind(*s_Binder);
}

/// Once all areas have bound theirs. What the engine lacks also says so when a script calls it: here the classes and
/// how many methods each will do. NativeBinder::Report names every one.
static void ReportNatives() {
    static bool s_WasSaid; // an engine that starts again has nothing new to say
    if (std::exchange(s_WasSaid, true)) return;
    std::map<std::string, int> missing;
    std::istringstream report(s_Binder->Report());
    for (std::string line; std::getline(report, line);) {
        if (line.ends_with(": the engine has none"))
            ++missing[line.substr(line.find('.') + 1, line.find("::") - line.find('.') - 1)];
        else
            ReportError("%s", line.c_str());
    }
    if (missing.empty()) return;
    std::string classes;
    for (const auto& [name, count] : missing)
        classes += (classes.empty() ? "" : ", ") + name + " " + std::to_string(count);
    PrintToConsole("Methods that scripts may call and the engine lacks: %s\n", classes.c_str());
}

void RegisterScripting() {
    ClassRegistry::AddClass<ScriptAsset>();
    ClassRegistry::AddClass<ScriptingManager>();
    AddClassRegistrationCallbacks(ScriptBehaviour::kClassID, ClassRegistry::AddClass<ScriptBehaviour>, ReportNatives,
                                  nullptr, [] {
                                      Script::ResetAllStatics();
                                      s_Runtime.reset();
                                      ForgetScriptClasses();
                                  });
    MessageDispatchTables::AddForScripts(ScriptBehaviour::kClassID, &ScriptBehaviour::HandleMessage,
                                         &ScriptBehaviour::HearsMessage);
    s_Runtime.emplace();
    s_Binder.emplace();
}
