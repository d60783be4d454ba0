#include "Runtime/Scripting/RegisterScripting.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Scripting/ScriptRuntime.h"
#include "Runtime/Scripting/ScriptingManager.h"
#include "ScriptApi/Object/RegisterObjectTypes.h"
#include <optional>

static std::optional<Script::NativeBinder> s_Binder;
static std::optional<ScriptRuntime> s_Runtime;

void BindNatives(BindFunction bind) { bind(*s_Binder); }

/// Once all areas have bound theirs: all that is wrong in one line.
static void ReportNatives() {
    std::string report = s_Binder->Report();
    for (size_t at; (at = report.find('\n')) != std::string::npos;)
        report.replace(at, 1, at + 1 < report.size() ? ", " : "");
    if (!report.empty())
        ReportFormatted(__FILE__, __LINE__, kReportLog, 0, "Natives that scripts can't call: %s", report.c_str());
}

void RegisterScripting() {
    UlmarEngine::RegisterObjectTypes();
    ClassRegistry::AddClass<TextAsset>();
    ClassRegistry::AddClass<ScriptAsset>();
    ClassRegistry::AddClass<ScriptingManager>();
    AddClassRegistrationCallbacks(ScriptBehaviour::kClassID, ClassRegistry::AddClass<ScriptBehaviour>, ReportNatives,
                                  nullptr, [] {
                                      s_Runtime.reset();
                                      ForgetScriptClasses();
                                  });
    MessageDispatchTables::AddForScripts(ScriptBehaviour::kClassID, &ScriptBehaviour::HandleMessage,
                                         &ScriptBehaviour::HearsMessage);
    s_Runtime.emplace();
    s_Binder.emplace();
    for (BindFunction bind : {BindObjectNatives, BindGameObjectNatives, BindScriptBehaviourNatives,
                              BindAsyncOperationNatives, BindTransformNatives})
        BindNatives(bind);
}
