#include "Runtime/Scripting/RegisterScripting.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Scripting/ScriptRuntime.h"
#include "Runtime/Scripting/ScriptingManager.h"
#include "Runtime/Transfer/FormerFieldNames.h"
#include <optional>
#include <sstream>

static std::optional<Script::NativeBinder> s_Binder;
static std::optional<ScriptRuntime> s_Runtime;

void BindNatives(BindFunction bind) {
    if (s_Binder) bind(*s_Binder);
}

/// Reports natives whose signatures differ between script and engine, once all areas have bound theirs. A native that
/// the engine lacks is no error here: it throws when a script calls it.
static void ReportNatives() {
    std::istringstream report(s_Binder->Report());
    for (std::string line; std::getline(report, line);)
        if (!line.ends_with(": the engine has none")) ReportError("%s", line.c_str());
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
    RegisterFormerFieldName("ScriptBehaviour", "m_EditorClassIdentifier", "m_ScriptingClassIdentifier");
    MessageDispatchTables::AddForScripts(ScriptBehaviour::kClassID, &ScriptBehaviour::HandleMessage,
                                         &ScriptBehaviour::HearsMessage);
    AddClassMessageHandler<ScriptBehaviour, &ScriptBehaviour::ComponentAdded>(kOnDidAddComponent);
    s_Runtime.emplace();
    s_Binder.emplace();
}
