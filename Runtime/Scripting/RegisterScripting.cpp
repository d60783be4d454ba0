#include "Runtime/Scripting/RegisterScripting.h"
#include "Runtime/Core/Report.h"
#include "Runtime/IMGUI/GUIStyle.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Scripting/ScriptMapper.h"
#include "Runtime/Scripting/ScriptRuntime.h"
#include "Runtime/Scripting/ScriptingManager.h"
#include "Runtime/Serialize/Script/EngineValue.h"
#include "ScriptApi/Math/RegisterMathTypes.h"
#include "ScriptApi/Object/RegisterObjectTypes.h"
#include "ScriptApi/Services/Application.h"
#include "ScriptApi/Services/RegisterServiceTypes.h"
#include <optional>

static std::optional<Script::NativeBinder> s_Binder;
static std::optional<ScriptRuntime> s_Runtime;

void BindNatives(BindFunction bind) {
    if (s_Binder) bind(*s_Binder);
}

/// Once all areas have bound theirs: all that is wrong in one line.
static void ReportNatives() {
    std::string names, report = s_Binder->Report();
    for (size_t at = 0, end; (end = report.find('\n', at)) != std::string::npos; at = end + 1) {
        std::string_view line(report.data() + at, end - at);
        constexpr std::string_view kMissing = ": the engine has none";
        if (line.ends_with(kMissing)) line.remove_suffix(kMissing.size());
        names.append(names.empty() ? "" : ", ").append(line);
    }
    static std::string s_Reported; // an engine that starts again has nothing new to say
    if (names.empty() || s_Reported == names) return;
    s_Reported = names;
    ReportFormatted(__FILE__, __LINE__, kReportLog, 0, "The engine lacks what these script methods call: %s",
                    names.c_str());
}

void RegisterScripting() {
    UlmarEngine::RegisterMathTypes();
    UlmarEngine::RegisterObjectTypes();
    UlmarEngine::RegisterServiceTypes();
    ClassRegistry::AddClass<TextAsset>();
    ClassRegistry::AddClass<ScriptAsset>();
    ClassRegistry::AddClass<ScriptingManager>();
    ClassRegistry::AddClass<ScriptMapper>();
    AddClassRegistrationCallbacks(ScriptBehaviour::kClassID, ClassRegistry::AddClass<ScriptBehaviour>, ReportNatives,
                                  nullptr, [] {
                                      UlmarEngine::Application::RegisterLogCallback(nullptr);
                                      s_Runtime.reset();
                                      ForgetScriptClasses();
                                  });
    MessageDispatchTables::AddForScripts(ScriptBehaviour::kClassID, &ScriptBehaviour::HandleMessage,
                                         &ScriptBehaviour::HearsMessage);
    RegisterEngineValue("UlmarEngine.RectOffset", kEngineValue<RectOffset>);
    RegisterEngineValue("UlmarEngine.GUIStyle", kEngineValue<GUIStyle, EngineValue::kHoldsReferences>);
    s_Runtime.emplace();
    s_Binder.emplace();
    for (BindFunction bind :
         {BindObjectNatives, BindGameObjectNatives, BindScriptBehaviourNatives, BindAsyncOperationNatives,
          BindTransformNatives, BindMathNatives, BindDebugNatives, BindApplicationNatives, BindSystemInfoNatives})
        BindNatives(bind);
}
